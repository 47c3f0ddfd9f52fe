import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { InputResult } from '../../controls/input/input-rules';
import { InputComponent } from '../../controls/input/input.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';

/** What the opener puts into `content`. */
interface Choices {
  obj_array?: (SelectItem | string)[];
  selected_object?: Partial<SelectItem> | string;
  input_search?: boolean;
}

function itemOf<T extends Partial<SelectItem>>(choice: T | string) {
  return typeof choice === 'string' ? { key: choice, value: choice } : choice;
}

const plain = (text: string | number) => String(text).trim().toLowerCase();

/** A list to pick from: "select_mobile" has entries, "select_mobile_array" plain texts. */
@Component({
  selector: 'app-select-dialog',
  imports: [DialogButtonsComponent, InputComponent, SelectListComponent],
  templateUrl: './select-dialog.component.html',
  styles: 'app-input { margin: 0 var(--space-16) var(--space-16); }',
  host: { class: 'dialog' },
})
export class SelectDialogComponent implements ModalBody {
  readonly settings = input.required<ModalRequest>();
  readonly close = output<unknown>();

  protected readonly converters = inject(Converters);
  protected readonly content = computed(() => (this.settings().content ?? {}) as Choices);
  /** A pick only marks; a button ends the dialog. */
  protected readonly isPatient = computed(() => Boolean(this.settings()['select_with_ok_button']));
  protected readonly marked = linkedSignal(() => {
    const { selected_object } = this.content();
    return selected_object === undefined ? undefined : itemOf(selected_object);
  });
  private readonly search = signal('');
  protected readonly shown = computed(() =>
    (this.content().obj_array ?? [])
      .map(itemOf)
      .filter(({ value }) => plain(value).includes(this.search())),
  );

  protected readonly isMarked = ({ key }: SelectItem) => key === this.marked()?.key;

  protected find({ value, error_length, error_validation }: InputResult): void {
    if (!error_length && !error_validation) this.search.set(plain(value));
  }

  protected pick(item: SelectItem): void {
    if (this.isPatient()) this.marked.set(item);
    else this.end(item);
  }

  protected end(item?: Partial<SelectItem>): void {
    this.close.emit(this.settings().type === 'select_mobile_array' ? item?.value : item);
  }
}
