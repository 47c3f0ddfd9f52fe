import { Component, computed, inject, input, output } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectRowSave } from '../../../widgets/table/row-dialog';
import { injectBoxFault, type BoxDraft } from '../edit/box-draft';
import { BoxFieldComponent, boxFields } from '../edit/box-field.component';
import { injectBoxName } from '../rows/box-name';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Stays open until `save` gives that everything is saved. */
    'app-edit-box-modal': Dialog<{ draft: BoxDraft; save: () => Promise<boolean> }, Box>;
  }
}

/** The dialog "app-edit-box-modal": what can be changed of one box, for phones. */
@Component({
  selector: 'app-edit-box-modal',
  imports: [BoxFieldComponent, DialogButtonsComponent, LabelPipe],
  template: `
    <h2>
      {{ 'edit' | label }}
      @if (draft().value(); as box) {
        <small>{{ nameOf(box) }}</small>
      }
    </h2>
    <div class="fields">
      @for (field of fields; track field) {
        <app-box-field
          [class.wide]="field === 'birth' || field === 'earmarks'"
          [field]="field"
          [hasLabel]="true"
          [draft]="draft()"
          (confirmed)="saveModal()"
        />
      }
    </div>
    <app-dialog-buttons
      ok="save"
      wait="saving"
      [blocked]="fault() ?? false"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  styles: `
    .fields {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    .wide {
      grid-column: 1 / -1;
    }
  `,
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class EditBoxModalComponent implements ModalBody<'app-edit-box-modal'> {
  readonly settings = input.required<ModalRequest<'app-edit-box-modal'>>();
  readonly close = output<Box | undefined>();

  private readonly faults = inject(FieldFaults);

  protected readonly nameOf = injectBoxName();
  protected readonly fields = boxFields;
  protected readonly draft = computed(() => this.settings().draft);
  private readonly entryFault = injectBoxFault(this.draft);
  protected readonly fault = computed(() => this.entryFault() ?? this.faults.first());

  protected readonly saveModal = injectRowSave(this.settings, this.fault, (row) =>
    this.close.emit(row),
  );
}
