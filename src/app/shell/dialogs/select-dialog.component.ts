import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';

type Plain = string | number;

/** What the opener puts into `content`. */
interface Choices {
  obj_array?: (SelectItem | Plain)[];
  selected_object?: Partial<SelectItem> | Plain;
  input_search?: boolean;
}

function itemOf<T extends Partial<SelectItem>>(choice: T | Plain) {
  return typeof choice === 'object' ? choice : { key: choice, value: String(choice) };
}

/** A list to pick from: "select_mobile" has entries, "select_mobile_array" plain texts or numbers. */
@Component({
  selector: 'app-select-dialog',
  imports: [DialogButtonsComponent, SelectListComponent],
  templateUrl: './select-dialog.component.html',
  host: { class: 'dialog' },
})
export class SelectDialogComponent implements ModalBody {
  readonly settings = input.required<ModalRequest>();
  readonly close = output<unknown>();

  protected readonly converters = inject(Converters);
  protected readonly content = computed(() => (this.settings().content ?? {}) as Choices);
  protected readonly items = computed(() => (this.content().obj_array ?? []).map(itemOf));
  /** A pick only marks; a button ends the dialog. */
  protected readonly isPatient = computed(() => Boolean(this.settings()['select_with_ok_button']));
  protected readonly marked = linkedSignal(() => {
    const { selected_object } = this.content();
    return selected_object === undefined ? undefined : itemOf(selected_object);
  });

  protected readonly isMarked = ({ key }: SelectItem) => key === this.marked()?.key;

  protected pick(item: SelectItem): void {
    if (this.isPatient()) this.marked.set(item);
    else this.end(item);
  }

  protected end(item?: Partial<SelectItem>): void {
    this.close.emit(this.settings().type === 'select_mobile_array' ? item?.key : item);
  }
}
