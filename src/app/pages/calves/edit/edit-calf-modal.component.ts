import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { Config } from '../../../core/app/config';
import type { ModalBody, ModalRequest } from '../../../core/app/dialogs';
import { Converters } from '../../../core/format/converters';
import { CalfFieldComponent, calfFields } from './calf-field.component';
import { editCalfIsValid, type EditCalf } from './edit-calf';

const leastAge = 1;

declare module '../../../core/app/dialogs' {
  interface DialogTypes {
    /** Gives the calf with what was entered, and sends nothing. */
    'app-edit-calf-modal': Dialog<{ calf: EditCalf }, EditCalf>;
  }
}

/** The dialog "app-edit-calf-modal": what can be changed of one calf, for phones. */
@Component({
  selector: 'app-edit-calf-modal',
  imports: [CalfFieldComponent, DialogButtonsComponent],
  template: `
    <h2>{{ converters.getLabel('edit') }}</h2>
    <div class="scroll">
      @for (field of fields; track field) {
        <app-calf-field
          [field]="field"
          [hasLabel]="true"
          [leastAge]="leastAge"
          [(calf)]="calf"
          (confirmed)="saveModal()"
        />
      }
    </div>
    <app-dialog-buttons
      ok="save"
      [blocked]="fault()"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  styles: `
    .scroll {
      display: grid;
      gap: var(--space-16);
      padding: 0 var(--space-16) var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class EditCalfModalComponent implements ModalBody<'app-edit-calf-modal'> {
  readonly settings = input.required<ModalRequest<'app-edit-calf-modal'>>();
  readonly close = output<EditCalf | undefined>();

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);

  protected readonly fields = calfFields;
  protected readonly leastAge = leastAge;
  protected readonly calf = linkedSignal(() => this.settings().calf);
  protected readonly fault = computed(() => {
    if (this.config.is_demo_version()) return this.converters.getLabel('demo_saves_nothing');
    const isValid = editCalfIsValid(this.calf(), leastAge);
    return !isValid && this.converters.getLabel('calf_incomplete');
  });

  protected saveModal(): void {
    if (!this.fault()) this.close.emit(this.calf());
  }
}
