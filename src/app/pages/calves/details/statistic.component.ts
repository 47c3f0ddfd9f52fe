import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import { summaryRows } from './summary-rows';

/** The sums over a calf's life. */
@Component({
  selector: 'app-statistic',
  template: `
    <dl class="facts">
      @for (row of rows(); track row.label) {
        <div>
          <dt>{{ row.label }}</dt>
          <dd>{{ row.value }}&nbsp;{{ row.unit }}</dd>
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      max-width: 800px;
    }
  `,
})
export class StatisticComponent {
  readonly summary = input.required<unknown>();

  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  protected readonly rows = computed(() =>
    summaryRows(this.summary(), this.dataHandler.getSettings(), this.converters),
  );
}
