import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectRowSave } from '../../../widgets/table/row-dialog';
import { DataHandler } from '../../../core/store/data-handler';
import { injectEntryFault, injectObstacle, type CalfDraft } from './calf-draft';
import { CalfFieldComponent, calfFields } from './calf-field.component';
import type { EditCalf } from './edit-calf';

const leastAge = 1;

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Stays open until `save` gives that everything is saved. */
    'app-edit-calf-modal': Dialog<{ draft: CalfDraft; save: () => Promise<boolean> }, EditCalf>;
  }
}

/** The dialog "app-edit-calf-modal": what can be changed of one calf, for phones. */
@Component({
  selector: 'app-edit-calf-modal',
  imports: [CalfFieldComponent, DialogButtonsComponent, LabelPipe],
  template: `
    <h2>{{ 'edit_calf' | label: number() }}</h2>
    <div class="fields">
      @for (field of fields; track field) {
        <app-calf-field
          [field]="field"
          [hasLabel]="true"
          [leastAge]="leastAge"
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
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class EditCalfModalComponent implements ModalBody<'app-edit-calf-modal'> {
  readonly settings = input.required<ModalRequest<'app-edit-calf-modal'>>();
  readonly close = output<EditCalf | undefined>();

  private readonly dataHandler = inject(DataHandler);

  protected readonly fields = calfFields;
  protected readonly leastAge = leastAge;
  protected readonly draft = computed(() => this.settings().draft);
  /** That by which people know the calf until the new one is saved. */
  protected readonly number = computed(() => {
    const { CALF_iso = '', CALF_number } = this.draft().value() ?? {};
    return this.dataHandler.getCalvesListIso()[CALF_iso]?.CALF_number ?? CALF_number ?? '';
  });
  private readonly obstacle = injectObstacle(this.draft);
  private readonly entryFault = injectEntryFault(this.draft, leastAge);
  protected readonly fault = computed(() => this.obstacle() ?? this.entryFault());

  protected readonly saveModal = injectRowSave(this.settings, this.fault, (row) =>
    this.close.emit(row),
  );
}
