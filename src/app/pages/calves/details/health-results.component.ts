import { Component, computed, inject, input, signal } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import type { HealthCheck } from '../../../areas/health/health-checks';
import { LabelPipe } from '../../../core/format/label.pipe';

const fewest = 4;

/** The health checks of a calf: how it did as a whole, and question by question. */
@Component({
  selector: 'app-health-results',
  imports: [LabelPipe],
  template: `
    <ul>
      @for (check of shown(); track check.time) {
        <li>
          <span>{{ converters.calcDateTime(check.time, 'shortdateshorttime_comma') }}</span>
          <strong class="mark level-{{ check.level }}">
            {{ check.percent }}&nbsp;{{ 'percent' | label }}
            <small>{{ check.points }}</small>
          </strong>
          <span class="questions">
            @for (question of check.questions; track question.label) {
              <span class="mark level-{{ question.level }}">
                {{ question.label | label }}
                @if (question.level; as level) {
                  <small>{{ level }}</small>
                }
              </span>
            }
          </span>
        </li>
      } @empty {
        <li>{{ 'no_data_available' | label }}</li>
      }
    </ul>
    @if (checks().length > fewest) {
      <button type="button" class="button" (click)="showsAll.set(!showsAll())">
        {{ (showsAll() ? 'show_less' : 'show_all') | label }}
      </button>
    }
  `,
  styleUrls: ['../../health/scorer/levels.css', './health-results.component.css'],
})
export class HealthResultsComponent {
  readonly checks = input.required<readonly HealthCheck[]>();

  protected readonly converters = inject(Converters);
  protected readonly fewest = fewest;
  protected readonly showsAll = signal(false);
  protected readonly shown = computed(() => {
    const newestFirst = [...this.checks()].sort((a, b) => b.time - a.time);
    return this.showsAll() ? newestFirst : newestFirst.slice(0, fewest);
  });
}
