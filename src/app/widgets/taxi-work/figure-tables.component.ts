import { Component, input } from '@angular/core';

export interface FigureTable {
  title: string;
  /** What it is, and how much; a dash where nobody knows. */
  rows: readonly (readonly [name: string, value: string])[];
}

/** Figures in short tables side by side, as far as there is room. */
@Component({
  selector: 'app-figure-tables',
  template: `
    @for (table of tables(); track table.title) {
      <section>
        <h3>{{ table.title }}</h3>
        <dl class="facts">
          @for (row of table.rows; track $index) {
            <div>
              <dt>{{ row[0] }}</dt>
              <dd>{{ row[1] || '-' }}</dd>
            </div>
          }
        </dl>
      </section>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 320px), 1fr));
      gap: var(--space-24) var(--space-32);
    }
    dd {
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class FigureTablesComponent {
  readonly tables = input.required<readonly FigureTable[]>();
}
