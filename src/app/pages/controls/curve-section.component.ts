import { Component, computed, inject, signal } from '@angular/core';
import {
  findFree,
  mostDecimals,
  pushOn,
  type Curve,
  type CurveRules,
} from '../../controls/curve/curve';
import { CurveEditorComponent } from '../../controls/curve/curve-editor.component';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { Converters } from '../../core/format/converters';

const curveOf = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));

/** Two curves on one draft: a feeder's, and a taxi's with rules of its own. */
@Component({
  selector: 'app-curve-section',
  imports: [CurveEditorComponent],
  providers: [FieldFaults],
  template: `
    <h2>Curves to edit</h2>
    <app-curve-editor
      name="Daily quantity"
      [curve]="draft.value().feeder"
      [rules]="feeder()"
      (changed)="draft.change({ feeder: $event })"
    />
    <app-curve-editor
      name="Feeding curve 1"
      color="#307d62"
      [curve]="draft.value().taxi"
      [rules]="taxi()"
      [isReadonly]="!isEditing()"
      (changed)="draft.change({ taxi: $event })"
    />
    <div class="buttons">
      <button type="button" class="button" (click)="isEditing.set(!isEditing())">
        {{ isEditing() ? 'Only show the second one' : 'Edit the second one' }}
      </button>
      <button type="button" class="button" (click)="draft.drop()">Discard</button>
      <button
        type="button"
        class="button primary"
        [disabled]="!draft.hasChanges() || faults.first()"
        (click)="save()"
      >
        Save the curves
      </button>
    </div>
    <output>{{ faults.first() ?? saved() }}</output>
  `,
  styleUrl: './section.css',
  styles: 'app-curve-editor, .buttons, output { grid-column: 1 / -1 }',
})
export class CurveSectionComponent {
  protected readonly faults = inject(FieldFaults);
  private readonly converters = inject(Converters);
  protected readonly isEditing = signal(false);

  private readonly stored = signal({
    feeder: curveOf([0, 6250], [10, 8000], [35, 8000], [52, 4600], [70, 2000]),
    taxi: curveOf([0, 4000], [7, 6000], [21, 8000], [52, 6400], [70, 2000]),
  });
  protected readonly draft = injectDraft(this.stored);
  protected readonly saved = computed(() =>
    Object.values(this.stored())
      .map((curve) => curve.map(({ day, value }) => `${day}: ${value}`).join(', '))
      .join(' | '),
  );

  protected readonly feeder = computed((): CurveRules => ({
    measure: this.converters.measures.milk.upTo(mostDecimals),
    mostValue: 50,
    spread: pushOn,
    reach: (day, value) => [day + 10, 1.1 * value],
    words: { day: 'age_curve', action: 'edit_point' },
  }));
  protected readonly taxi = computed((): CurveRules => ({
    measure: this.converters.measures.milk.upTo(mostDecimals),
    mostValue: 50,
    spread: findFree,
    reach: (day, value) => [Math.max(30, day) + 20, Math.max(5, value) + 10],
    words: { day: 'days', action: 'action' },
    mostRows: 12,
    isFirstFixed: true,
    canMeet: true,
    removesAtOnce: true,
  }));

  protected async save(): Promise<void> {
    const curves = await this.draft.toSave();
    if (!curves) return;
    this.draft.saved(curves);
    this.stored.set(curves);
  }
}
