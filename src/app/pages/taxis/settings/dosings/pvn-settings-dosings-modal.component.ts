import { Component, inject, input, output, signal } from '@angular/core';
import { setDosingLevel, type TaxiAddress } from '../../../../areas/taxis/taxi-settings-commands';
import { DialogButtonsComponent } from '../../../../controls/dialog/dialog-buttons.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../../core/window/dialogs';
import { injectDraft } from '../../../../core/editing/draft';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { DosingAmountComponent } from './dosing-amount.component';

declare module '../../../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives the ml of the new level once the taxi has it. */
    'settings-dosings-modal': Dialog<{ taxi: TaxiAddress }, number>;
  }
}

/** The dialog "settings-dosings-modal": a new dosing level. What the taxi refuses stays in it. */
@Component({
  selector: 'app-pvn-settings-dosings-modal',
  imports: [DialogButtonsComponent, DosingAmountComponent, LabelPipe, SaveFailureComponent],
  template: `
    <h2>{{ 'add_dosing' | label }}</h2>
    <div class="fields">
      <app-dosing-amount
        [label]="'dosing_level' | label"
        [level]="draft.value().level"
        (changed)="draft.change({ level: $event })"
        (confirmed)="saveModal()"
      />
      <app-save-failure [saving]="saving" />
    </div>
    <app-dialog-buttons
      ok="save"
      wait="saving"
      [blocked]="saving.fault() ?? false"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class PvnSettingsDosingsModalComponent implements ModalBody<'settings-dosings-modal'> {
  readonly settings = input.required<ModalRequest<'settings-dosings-modal'>>();
  readonly close = output<number | undefined>();

  private readonly converters = inject(Converters);
  private readonly dosing = signal<{ level?: number }>({});
  protected readonly draft = injectDraft(this.dosing);
  protected readonly saving = injectSaving(
    this.draft,
    async ({ level }, ask) => level && ask(setDosingLevel(this.settings().taxi, { level })),
    {
      fault: () =>
        this.draft.value().level ? undefined : this.converters.getLabel('dosing_missing'),
    },
  );

  protected async saveModal(): Promise<void> {
    const { level } = this.draft.value();
    await this.saving.save();
    if (this.saving.outcome()?.state === 'done') this.close.emit(level);
  }
}
