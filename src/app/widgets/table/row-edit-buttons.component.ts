import { Component, input } from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import type { RowEdit } from './row-edit';

/** What begins the edit of a row, and what ends it. */
@Component({
  selector: 'app-row-edit-buttons',
  imports: [IconButtonComponent],
  template: `
    @if (edit().hasFields(row())) {
      <button
        type="button"
        class="button primary"
        [disabled]="edit().fault() !== undefined"
        appIconButton="save"
        label="save"
        [why]="edit().fault()"
        (click)="edit().save(row())"
        (keydown.escape)="edit().escape($event, row())"
      ></button>
      <button
        type="button"
        class="button"
        appIconButton="close"
        label="cancel"
        (click)="edit().end(row())"
        (keydown.escape)="edit().escape($event, row())"
      ></button>
    } @else {
      <button
        type="button"
        class="button"
        appIconButton="edit"
        label="edit"
        (click)="edit().begin(row())"
      ></button>
    }
  `,
  styles: `
    :host {
      display: flex;
      justify-content: center;
      gap: var(--space-8);
    }
    .button {
      padding: 0;
    }
  `,
  host: { class: 'actions', '[attr.data-row]': 'edit().keyOf(row())' },
})
export class RowEditButtonsComponent<Row> {
  readonly edit = input.required<RowEdit<Row>>();
  readonly row = input.required<Row>();
}
