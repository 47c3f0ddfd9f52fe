import { Component, computed, input, linkedSignal, output } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { SelectListComponent } from './select-list.component';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    multi_select: Dialog<
      Omit<Words, 'content'> & {
        content: {
          multi_select_list: readonly SelectItem[];
          objs_are_labels?: boolean;
          max_selected_objects?: number;
        };
      },
      Pick<SelectItem, 'key' | 'value'>[]
    >;
  }
}

/**
 * A list in which several entries are ticked: the dialog "multi_select". The ticks are set on the
 * page's own records as they are made, whichever button ends the dialog.
 */
@Component({
  selector: 'app-multi-select',
  imports: [DialogButtonsComponent, LabelPipe, SelectListComponent],
  template: `
    <h2>
      @if (headline(); as key) {
        {{ key | label }}
      }
      <small>
        {{
          max_selected_objects()
            ? ('chosen_at_most' | label: ticked().length : max_selected_objects())
            : ('chosen_of' | label: ticked().length : items().length)
        }}
      </small>
    </h2>
    <app-select-list
      [items]="drawn()"
      [isMarked]="isActive"
      [isBlocked]="isBlocked"
      [labels]="objs_are_labels()"
      [boxes]="true"
      (pick)="flip($event)"
    />
    <app-dialog-buttons
      ok="ok"
      (cancelled)="selected_items_output.emit(undefined)"
      (confirmed)="confirm()"
    />
  `,
  host: { class: 'dialog' },
})
export class MultiSelectComponent {
  /** Label key. */
  readonly headline = input<LabelKey>();
  readonly obj_array = input.required<readonly SelectItem[]>();
  readonly objs_are_labels = input(false);
  readonly max_selected_objects = input<number>();
  readonly selected_items_output = output<Pick<SelectItem, 'key' | 'value'>[] | undefined>();

  /** A new list of the same records after each tick. */
  protected readonly items = linkedSignal(() => this.obj_array());
  protected readonly ticked = computed(() => this.items().filter(this.isActive));
  /** Entries without a key are not offered, but their ticks count. */
  protected readonly drawn = computed(() => this.items().filter(({ key }) => key));

  protected readonly isActive = (item: SelectItem) => Boolean(item.active);

  /** When enough entries are ticked, the others are blocked. */
  protected readonly isBlocked = (item: SelectItem) =>
    Boolean(item.disabled) ||
    (!item.active && this.ticked().length >= (this.max_selected_objects() || Infinity));

  protected flip(item: SelectItem): void {
    item.active = !item.active;
    this.items.update((items) => [...items]);
  }

  protected confirm(): void {
    this.selected_items_output.emit(this.ticked().map(({ key, value }) => ({ key, value })));
  }
}
