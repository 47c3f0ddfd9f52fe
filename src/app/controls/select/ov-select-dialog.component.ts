import { Component, computed, inject, input, output, signal } from '@angular/core';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import type { InputResult } from '../input/input-rules';
import { InputComponent } from '../input/input.component';
import { SelectListComponent } from './select-list.component';

/** A long list of texts to search, such as all time zones: the dialog "ov_select_dialog". */
@Component({
  selector: 'app-ov-select-dialog',
  imports: [DialogButtonsComponent, InputComponent, SelectListComponent],
  template: `
    <app-input
      [show_search]="true"
      [placeholder]="converters.getLabel('search')"
      (output)="find($event)"
    />
    <app-select-list class="scroll" [items]="shown()" [isMarked]="isMarked" (pick)="end($event)" />
    <app-dialog-buttons (cancelled)="close.emit(undefined)" />
  `,
  styles: 'app-input { margin: var(--space-16); }',
  host: { class: 'dialog' },
})
export class OvSelectDialogComponent implements ModalBody {
  /** Its `values` are listed; `selected_value` is the current one. */
  readonly settings = input.required<ModalRequest>();
  readonly close = output<ModalRequest | undefined>();

  protected readonly converters = inject(Converters);
  private readonly search = signal('');
  protected readonly shown = computed(() =>
    ((this.settings()['values'] ?? []) as string[])
      .filter((value) => value.toLowerCase().includes(this.search()))
      .map((value) => ({ key: value, value })),
  );

  protected readonly isMarked = ({ key }: SelectItem) => key === this.settings()['selected_value'];

  protected find({ value }: InputResult): void {
    this.search.set(String(value).trim().toLowerCase());
  }

  protected end({ key }: SelectItem): void {
    this.close.emit(Object.assign(this.settings(), { selected_value: key }));
  }
}
