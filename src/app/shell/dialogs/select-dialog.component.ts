import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem, Words } from '../../core/window/dialogs';

type Lists = 'select_mobile' | 'select_mobile_array';

function itemOf(choice: SelectItem | string | number): SelectItem {
  return typeof choice === 'object' ? choice : { key: choice, value: String(choice) };
}

interface Choices<Item, Choice> extends Omit<Words, 'content'> {
  header_no_label?: string;
  content: {
    obj_array?: readonly Item[] | null;
    selected_object?: Choice | null;
    /** The list can be searched by typing. */
    input_search?: boolean;
  };
  /** A pick only marks; a button ends the dialog. */
  select_with_ok_button?: boolean;
}

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    select_mobile: Dialog<Choices<SelectItem, Partial<SelectItem>>, SelectItem>;
    select_mobile_array: Dialog<Choices<string | number, string | number>, string | number>;
  }
}

/** A list to pick from: "select_mobile" has entries, "select_mobile_array" plain texts or numbers. */
@Component({
  selector: 'app-select-dialog',
  imports: [DialogButtonsComponent, LabelPipe, SelectListComponent],
  templateUrl: './select-dialog.component.html',
  host: { class: 'dialog' },
})
export class SelectDialogComponent implements ModalBody<Lists> {
  readonly settings = input.required<ModalRequest<Lists>>();
  readonly close = output<SelectItem | string | number | undefined>();

  protected readonly content = computed(() => this.settings().content);
  protected readonly items = computed(() => (this.content().obj_array ?? []).map(itemOf));
  /** A pick only marks; a button ends the dialog. */
  protected readonly isPatient = computed(() => Boolean(this.settings().select_with_ok_button));
  protected readonly marked = linkedSignal(() => {
    const { selected_object } = this.content();
    if (selected_object === undefined || selected_object === null) return undefined;
    return typeof selected_object === 'object' ? selected_object : itemOf(selected_object);
  });

  protected readonly isMarked = ({ key }: SelectItem) => key === this.marked()?.key;

  protected pick(item: SelectItem): void {
    if (this.isPatient()) this.marked.set(item);
    else this.end(item);
  }

  protected end(item?: Partial<SelectItem>): void {
    const arePlain = this.settings().type === 'select_mobile_array';
    this.close.emit(arePlain ? item?.key : (item as SelectItem | undefined));
  }
}
