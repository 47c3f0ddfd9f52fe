import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { Config } from '../../core/app/config';
import type { ModalRequest, SelectItem } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { Converters } from '../../core/format/converters';
import { isEntry, SelectButtonComponent } from './select-button.component';

type Entry = Pick<SelectItem, 'key' | 'value'>;

function entryOf<E>(item: E): Entry | Exclude<E, string | number> {
  return typeof item === 'string' || typeof item === 'number'
    ? { key: item, value: String(item) }
    : (item as Exclude<E, string | number>);
}

/** Shows the current choice and offers the others in a dialog. Entries are records, texts or numbers. */
@Component({
  selector: 'app-ov-select-pp',
  imports: [SelectButtonComponent],
  template: `
    <app-select-button
      [class.full-width]="full_width()"
      [class.mini]="mini()"
      [label]="label()"
      [headline]="headline()"
      [items]="entries()"
      [selected]="shown()"
      [allow_one_value]="allow_one_value() || is_normal_array()"
      (press)="openSelect()"
    />
  `,
})
export class OvSelectPpComponent<T extends Entry | string | number> {
  /** Text above the select. */
  readonly label = input<string>();
  /** Label key of the dialog's title. */
  readonly headline = input<LabelKey>();
  readonly obj_array = input<readonly T[] | null>();
  readonly selected_object = input<T | Partial<Entry> | null>();
  readonly allow_one_value = input(false);
  readonly is_normal_array = input(false);
  readonly full_width = input(false);
  readonly mini = input(false);
  readonly selected_item_output = output<T>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly choice = linkedSignal(() => this.selected_object());

  protected readonly shown = computed(() => entryOf(this.choice()));
  protected readonly entries = computed(() => this.obj_array()?.map(entryOf));

  protected openSelect(): void {
    const request = {
      header: this.headline(),
      callback: (picked?: SelectItem | string | number) => this.take(picked as T | undefined),
    };
    // Entries are of one kind: records or texts.
    const content = { obj_array: this.obj_array(), selected_object: this.choice() };
    if (this.is_normal_array()) {
      const texts = content as ModalRequest<'select_mobile_array'>['content'];
      const type = 'select_mobile_array';
      this.config.openModal({ ...request, type, content: texts, max_screen_size: true });
    } else {
      const records = content as ModalRequest<'select_mobile'>['content'];
      this.config.openModal({ ...request, type: 'select_mobile', content: records });
    }
  }

  private take(picked?: T): void {
    if (picked === undefined || !isEntry(entryOf(picked))) return;
    this.choice.set(picked);
    this.selected_item_output.emit(this.converters.copy(picked));
  }
}
