import { Component, computed, inject, input } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';

/** Names the days over the diagrams of visits, and marks their hours. */
@Component({
  selector: 'app-history-heads',
  template: `
    <div class="table-row" aria-hidden="true">
      <div class="days" [style.grid-column]="column()">
        @for (day of days(); track $index) {
          <div>
            <strong>{{ day.name }}</strong>
            <small>
              @if ($first) {
                <span class="first">0{{ h() }}</span>
              }
              @for (hour of day.times; track hour) {
                <span [style.left.%]="((hour || 24) / 24) * 100"> {{ hour }}{{ h() }} </span>
              }
            </small>
          </div>
        }
      </div>
    </div>
  `,
  styleUrls: ['../../../widgets/table/table-row.css', './history-heads.component.css'],
})
export class HistoryHeadsComponent {
  /** Place of the diagrams among the table's columns. */
  readonly column = input.required<number>();
  readonly count = input.required<number>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected readonly h = computed(() => this.converters.getLabel('h'));
  protected readonly days = computed(() => {
    this.config.minute();
    const { converters } = this;
    return converters
      .getDayObjects()
      .slice(0, this.count())
      .map(({ name, times }) => ({
        name: typeof name === 'number' ? converters.calcDateTime(name, 'date') : name,
        times,
      }));
  });
}
