import { Component, computed, inject, input, output } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf, questionLabel } from './question-texts';
import { levelOneLength, type Walk } from './walk';

/** All answers of a check, to look over before it is saved. */
@Component({
  selector: 'app-valuation-answers',
  imports: [IconComponent, LabelPipe],
  template: `
    <div class="answers">
      <h2 class="first" tabindex="-1">{{ 'result_health_scorer' | label }}</h2>
      @for (level of levels(); track level.heading) {
        <section>
          <h3>{{ level.heading }}</h3>
          <dl>
            @for (row of level.rows; track row.question) {
              <div [class.warn]="row.answer === '2'" [class.bad]="row.answer === '3'">
                <dt>{{ row.question }}</dt>
                <dd>{{ row.text ?? '–' }}</dd>
                @if (row.answer === '2') {
                  <app-icon name="warning" />
                } @else if (row.answer === '3') {
                  <app-icon name="error" />
                }
              </div>
            }
          </dl>
        </section>
      }
    </div>
    @if (isOpen()) {
      <p class="note warn"><app-icon name="warning" />{{ 'level_2_open' | label }}</p>
    }
    @if (!hasCalf()) {
      <p class="note warn"><app-icon name="warning" />{{ 'check_without_calf' | label }}</p>
    }
    <div class="buttons">
      <button type="button" class="button" (click)="cancelled.emit()">
        {{ 'cancel' | label }}
      </button>
      <button type="button" class="button primary" (click)="confirmed.emit()">
        {{ 'yes' | label }}
      </button>
    </div>
  `,
  styleUrl: './valuation-answers.component.css',
})
export class ValuationAnswersComponent {
  readonly questions = input.required<Walk>();
  /** Without one, nothing will be saved. */
  readonly hasCalf = input.required<boolean>();
  readonly cancelled = output();
  readonly confirmed = output();

  private readonly converters = inject(Converters);
  protected readonly isOpen = computed(() => this.questions().some(({ answer }) => !answer));
  protected readonly levels = computed(() => {
    const { converters } = this;
    const rows = this.questions().map((question, place) => ({
      question: converters.getLabel(questionLabel(question)),
      text: question.answer && answerOf(converters, question, question.answer),
      // Only the second level tells how bad it is.
      answer: place < levelOneLength ? undefined : question.answer,
    }));
    return [rows.slice(0, levelOneLength), rows.slice(levelOneLength)]
      .map((rows, index) => ({ heading: converters.getExtLabel('lvl', index + 1), rows }))
      .filter(({ rows }) => rows.length > 0);
  });
}
