import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  resource,
  signal,
  viewChild,
} from '@angular/core';
import type { ECharts } from 'echarts/core';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { Chart } from './chart';
import { chartOptions, type ChartFace } from './chart-options';

/** Draws a chart, and offers the same figures as a table for those who do not see it or want numbers. */
@Component({
  selector: 'app-chart',
  template: `
    <div
      #canvas
      class="drawing"
      role="img"
      [attr.aria-label]="chart().name"
      [style.height.px]="height()"
    ></div>
    <details (toggle)="isTableOpen.set(table.open)" #table>
      <summary>{{ converters.getLabel('chart_as_table') }}</summary>
      @if (isTableOpen()) {
        <div class="scroll" tabindex="0">
          <table>
            <caption class="unseen">
              {{
                chart().name
              }}
            </caption>
            <thead>
              <tr>
                @for (name of columns(); track name) {
                  <th scope="col">{{ name }}</th>
                }
              </tr>
            </thead>
            <tbody>
              @for (row of rows(); track $index) {
                <tr>
                  @for (name of columns(); track name) {
                    <td>{{ row.get(name) }}</td>
                  }
                </tr>
              }
            </tbody>
          </table>
        </div>
      }
    </details>
  `,
  styleUrl: './chart.component.css',
})
export class ChartComponent {
  readonly chart = input.required<Chart>();
  readonly height = input(400);

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly canvas = viewChild.required<ElementRef<HTMLElement>>('canvas');
  private readonly library = resource({ loader: () => import('./drawing') });
  private drawing?: ECharts;

  protected readonly isTableOpen = signal(false);
  protected readonly rows = computed(() => {
    const { facts, places } = this.chart();
    return places.map((_, index) => new Map(facts(index)));
  });
  /** Not every place has every fact. */
  protected readonly columns = computed(() => {
    const all = this.rows().map((row) => [...row.keys()]);
    const longest = all.reduce(
      (longest, keys) => (keys.length > longest.length ? keys : longest),
      [],
    );
    return [...new Set([...longest, ...all.flat()])];
  });

  constructor() {
    afterRenderEffect(() => {
      const element = this.canvas().nativeElement;
      const { init } = this.library.value() ?? {};
      if (!init) return;
      this.drawing ??= init(element);
      // Wholly anew: series and axes of the last chart must not stay.
      this.drawing.setOption(chartOptions(this.chart(), this.face()), { notMerge: true });
    });
    const observer = new ResizeObserver(() => this.drawing?.resize());
    afterRenderEffect(() => observer.observe(this.canvas().nativeElement));
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      this.drawing?.dispose();
    });
  }

  private face(): ChartFace {
    const { config } = this;
    const style = getComputedStyle(this.canvas().nativeElement);
    return {
      font: style.fontFamily,
      size: config.standard_chart_font_size,
      color: config.standard_chart_font_color,
      line: style.getPropertyValue('--line'),
      isAnimated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
      write: (value) => this.converters.writeDecimals(value),
    };
  }
}
