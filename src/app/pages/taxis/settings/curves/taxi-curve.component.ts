import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import {
  setTaxiCurve,
  type TaxiAddress,
  type TaxiCurve,
} from '../../../../areas/taxis/taxi-settings-commands';
import type { Curve } from '../../../../controls/curve/curve';
import { CurveEditorComponent } from '../../../../controls/curve/curve-editor.component';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { Config } from '../../../../core/app/config';
import { injectDraft } from '../../../../core/editing/draft';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { injectFocus } from '../focus-row';
import { changedPoints, newCurve, taxiCurveRules } from './taxi-curve-rules';

/**
 * One curve of one taxi, to read or to edit. It ends with its taxi, so that no curve reaches another one
 * than that for which it was shown.
 */
@Component({
  selector: 'app-taxi-curve',
  imports: [CurveEditorComponent, IconComponent, LabelPipe, SaveFailureComponent],
  templateUrl: './taxi-curve.component.html',
  styleUrl: './taxi-curve.component.css',
  providers: [FieldFaults],
  host: { class: 'card' },
})
export class TaxiCurveComponent {
  readonly taxi = input.required<TaxiAddress>();
  readonly curve = input.required<TaxiCurve>();
  /** Number of the one curve of the page that is in edit. */
  readonly edited = input.required<number | undefined>();

  /** True when it is to be edited, false once that is over. */
  readonly edit = output<boolean>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly focus = injectFocus();
  private readonly editor = viewChild.required(CurveEditorComponent);

  protected readonly name = computed(
    () => `${this.converters.getLabel('ur_dv_curves')} ${this.curve().curve_number}`,
  );
  protected readonly isEdited = computed(() => this.edited() === this.curve().curve_number);
  protected readonly height = computed(() => (this.config.isMobileSize() ? 360 : 280));

  protected readonly draft = injectDraft(() => this.curve(), {
    tell: ({ curve }) => [['curve', this.wordsOf(curve)]],
  });
  protected readonly saving = injectSaving(this.draft, (curve, ask) =>
    ask(setTaxiCurve(this.taxi(), curve)),
  );
  protected readonly changes = computed(() =>
    changedPoints(this.curve().curve, this.draft.value().curve),
  );
  protected readonly rules = computed(() =>
    taxiCurveRules(this.converters.measures, this.draft.hasChanges()),
  );
  /** The point whose entry does not fit, by its day. */
  protected readonly wrongPoint = computed(() => {
    const point = this.draft.value().curve[(this.editor().wrongPoint() ?? 0) - 1];
    return point && `${this.converters.getLabel('day')} ${point.day}`;
  });

  private wordsOf(curve: Curve): string {
    const day = this.converters.getLabel('day');
    return curve
      .map((point) => `${day}\u00a0${point.day}:\u00a0${this.rules().measure.text(point.value)}`)
      .join(', ');
  }

  /** For those who cannot tap into the drawing. */
  protected addFirstPoint(): void {
    this.draft.change({ curve: newCurve });
  }

  protected async save(): Promise<void> {
    // Without points there is nothing that a taxi could dose.
    if (this.draft.value().curve.length === 0) return this.cancel();
    await this.saving.save();
    if (this.saving.outcome()?.state === 'done') this.end();
  }

  protected cancel(): void {
    this.draft.drop();
    this.end();
  }

  protected begin(): void {
    this.edit.emit(true);
    // From here the keyboard comes to the points.
    this.focus('.bar .primary');
  }

  private end(): void {
    this.edit.emit(false);
    this.focus('.bar button');
  }
}
