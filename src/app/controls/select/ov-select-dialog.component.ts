import { Component, computed, input, output } from '@angular/core';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/window/dialogs';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { SelectListComponent } from './select-list.component';

/** A long list of plain texts; the request itself comes back with the text picked. */
interface SearchedTexts {
  values: readonly string[];
  selected_value?: string | number;
}

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    ov_select_dialog: Dialog<SearchedTexts, SearchedTexts>;
  }
}

/** A long list of texts to search, such as all time zones: the dialog "ov_select_dialog". */
@Component({
  selector: 'app-ov-select-dialog',
  imports: [DialogButtonsComponent, SelectListComponent],
  template: `
    <app-select-list [items]="items()" [isMarked]="isMarked" [search]="true" (pick)="end($event)" />
    <app-dialog-buttons (cancelled)="close.emit(undefined)" />
  `,
  host: { class: 'dialog' },
})
export class OvSelectDialogComponent implements ModalBody<'ov_select_dialog'> {
  /** Its `values` are listed; `selected_value` is the current one. */
  readonly settings = input.required<ModalRequest<'ov_select_dialog'>>();
  readonly close = output<ModalRequest<'ov_select_dialog'> | undefined>();

  protected readonly items = computed(() =>
    ((this.settings()['values'] ?? []) as string[]).map((value) => ({ key: value, value })),
  );

  protected readonly isMarked = ({ key }: SelectItem) => key === this.settings().selected_value;

  protected end({ key }: SelectItem): void {
    this.close.emit(Object.assign(this.settings(), { selected_value: key }));
  }
}
