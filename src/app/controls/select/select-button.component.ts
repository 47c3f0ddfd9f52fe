import { Component, computed, input, output } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import { IconComponent } from '../icon/icon.component';

let count = 0;

type Entry = Pick<SelectItem, 'key' | 'value' | 'img'>;

const isGiven = (value: unknown) => value !== undefined && value !== null;

/** Whether an entry is one that can be chosen: an empty record stands for none. */
export function isEntry(entry: Partial<Entry> | null | undefined): entry is Entry {
  return isGiven(entry?.key) && isGiven(entry?.value);
}

/**
 * The face of the select buttons: the current choice, or the only one there is as plain text. Its
 * icon and how it stands are the content.
 */
@Component({
  selector: 'app-select-button',
  imports: [IconComponent, LabelPipe],
  templateUrl: './select-button.component.html',
  styleUrl: './select-button.component.css',
})
export class SelectButtonComponent {
  readonly label = input<string>();
  /** Label key of what there is to choose, for a button without a label. */
  readonly headline = input<LabelKey>();
  readonly items = input<readonly Entry[] | null>();
  readonly selected = input<Partial<Entry> | null>();
  readonly allow_one_value = input(false);
  readonly isOpen = input(false);
  readonly press = output();

  protected readonly id = `select-${++count}`;

  protected readonly only = computed(() => {
    const items = this.items() ?? [];
    return items.length === 1 && !this.allow_one_value() ? items[0] : undefined;
  });
  protected readonly text = computed(() => {
    const selected = this.selected();
    return isEntry(selected) ? selected.value : '...';
  });
}
