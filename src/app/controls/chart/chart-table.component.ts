import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { Chart } from './chart';

/** Rows that are drawn at a time, several times as many as there is room for. */
const drawn = 100;
/** Rows by which they move on: each single one would cost the scrolling its pace. */
const step = 25;

/** The figures of a chart. A month of readings has thousands of rows: only those in view are drawn. */
@Component({
  selector: 'app-chart-table',
  template: `
    <div class="scroll" tabindex="0" (scroll)="look()" #room>
      <div [style.padding-block]="above() + 'px ' + below() + 'px'">
        <table [attr.aria-rowcount]="rows().length + 1">
          <caption class="unseen">
            {{
              chart().name
            }}
          </caption>
          <thead>
            <tr aria-rowindex="1">
              @for (column of columns(); track column.name) {
                <th scope="col" [attr.data-longest]="column.longest">{{ column.name }}</th>
              }
            </tr>
          </thead>
          <tbody #body>
            @for (row of shown(); track first() + $index) {
              <tr [attr.aria-rowindex]="first() + $index + 2">
                @for (column of columns(); track column.name) {
                  <td>{{ row.get(column.name) }}</td>
                }
              </tr>
            }
          </tbody>
        </table>
      </div>
    </div>
  `,
  styleUrl: './chart-table.component.css',
})
export class ChartTableComponent {
  readonly chart = input.required<Chart>();

  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');
  private readonly body = viewChild.required<ElementRef<HTMLTableSectionElement>>('body');

  protected readonly rows = computed(() => {
    const { facts, places } = this.chart();
    return places.map((_, index) => new Map(facts(index))).filter(({ size }) => size > 0);
  });
  /** Not every place has every fact. Columns are as wide as their longest one, also out of view. */
  protected readonly columns = computed(() => {
    const all = this.rows().map((row) => [...row.keys()]);
    const fullest = all.reduce((most, keys) => (keys.length > most.length ? keys : most), []);
    return Array.from(new Set([...fullest, ...all.flat()]), (name) => {
      const texts = this.rows().map((row) => row.get(name) ?? '');
      const longest = texts.reduce((long, text) => (text.length > long.length ? text : long), '');
      return { name, longest };
    });
  });

  /** Px; all rows have one line. */
  private readonly rowHeight = signal(0);
  private readonly top = signal(0);
  protected readonly first = computed(() => {
    const last = Math.max(0, this.rows().length - drawn);
    const seen = this.rowHeight() && this.top() / this.rowHeight();
    return Math.min(last, Math.max(0, (Math.floor(seen / step) - 1) * step));
  });
  protected readonly shown = computed(() => this.rows().slice(this.first(), this.first() + drawn));
  protected readonly above = computed(() => this.first() * this.rowHeight());
  protected readonly below = computed(
    () => (this.rows().length - this.first() - this.shown().length) * this.rowHeight(),
  );

  constructor() {
    afterRenderEffect(() => {
      this.rows();
      this.look();
    });
  }

  protected look(): void {
    const [row] = this.body().nativeElement.rows;
    if (row) this.rowHeight.set(row.getBoundingClientRect().height);
    this.top.set(this.room().nativeElement.scrollTop);
  }
}
