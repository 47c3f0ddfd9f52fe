import { afterNextRender, Component, ElementRef, inject, input, output } from '@angular/core';
import {
  setDosingLevel,
  type DosingLevel,
  type TaxiAddress,
} from '../../../../areas/taxis/taxi-settings-commands';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { typeOver } from '../../../../controls/type-over';
import { injectDraft } from '../../../../core/editing/draft';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { DosingAmountComponent } from './dosing-amount.component';

/** The cells of a dosing level in edit. */
@Component({
  selector: 'tr[appEditDosingLevel]',
  imports: [DosingAmountComponent, IconButtonComponent, LabelPipe, SaveFailureComponent],
  template: `
    <td class="step" [attr.data-name]="'dosing_step' | label">{{ step() ?? '–' }}</td>
    <td class="amount" [attr.data-name]="'amount' | label">
      <app-dosing-amount
        [label]="'amount' | label"
        [hidesLabel]="true"
        [level]="draft.value()?.level"
        (changed)="draft.change({ level: $event })"
        (confirmed)="save()"
      />
      @if (!draft.isThere()) {
        <p role="status">{{ saving.fault() }}</p>
      }
      <app-save-failure [saving]="saving" />
    </td>
    <td class="action" [attr.data-name]="'action' | label">
      <span class="actions">
        <button
          type="button"
          class="button primary"
          appIconButton="save"
          label="save"
          [why]="saving.fault()"
          [disabled]="saving.fault() !== undefined"
          (click)="save()"
        ></button>
        <button
          type="button"
          class="button"
          appIconButton="close"
          label="cancel"
          (click)="cancel()"
        ></button>
      </span>
    </td>
  `,
  styleUrls: ['./dosing-cells.css', './edit-dosing-level.component.css'],
  providers: [FieldFaults],
})
export class EditDosingLevelComponent {
  readonly taxi = input.required<TaxiAddress>();
  /** Counted from 1. */
  readonly step = input.required<number | undefined>();
  /** Nothing once somebody else has deleted it. */
  readonly level = input.required<DosingLevel | undefined>();

  /** With what the taxi has taken, if it has. */
  readonly ended = output<DosingLevel | undefined>();
  /** Nobody knows whether the taxi has taken it. */
  readonly unsure = output();

  private readonly converters = inject(Converters);
  protected readonly draft = injectDraft(() => this.level(), {
    tell: ({ level }) => [['amount', this.converters.measures.taxiMilk.to(1).text(level)]],
  });
  protected readonly saving = injectSaving(
    this.draft,
    (level, ask) => ask(setDosingLevel(this.taxi(), level)),
    {
      fault: () =>
        this.draft.isThere() ? undefined : this.converters.getLabel('dosing_deleted_elsewhere'),
    },
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender({ read: () => typeOver(element.querySelector('input')) });
  }

  protected async save(): Promise<void> {
    const level = this.draft.value();
    await this.saving.save();
    const { state } = this.saving.outcome() ?? {};
    if (state === 'done') this.ended.emit(level);
    else if (state === 'timeout') this.unsure.emit();
  }

  protected cancel(): void {
    this.draft.drop();
    this.ended.emit(undefined);
  }
}
