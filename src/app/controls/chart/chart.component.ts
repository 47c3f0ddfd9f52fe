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
  untracked,
  viewChild,
} from '@angular/core';
import type { ECharts } from 'echarts/core';
import { Config } from '../../core/app/config';
import { MissingCode } from '../../core/app/missing-code';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { sameJson } from '../../core/store/tables';
import type { init } from './drawing';
import { looksAlike, partOf, type Chart, type ChartFact, type ChartPart } from './chart';
import { chartOptions, type ChartFace } from './chart-options';
import { ChartTableComponent } from './chart-table.component';

interface Library {
  init: typeof init;
}

/** In px: where place 0 and value 0 lie, and how far apart the next ones are. */
export interface Plot {
  left: number;
  top: number;
  placeWidth: number;
  valueHeight: number;
}

/** Draws a chart, and offers the same figures as a table for those who do not see it or want numbers. */
@Component({
  selector: 'app-chart',
  imports: [ChartTableComponent, LabelPipe],
  template: `
    <div class="drawing" [style.height.px]="height()">
      <div #picture class="picture" role="img" [attr.aria-label]="chart().name"></div>
      <ng-content />
    </div>
    @if (hasTable()) {
      <details (toggle)="isTableOpen.set(table.open)" #table>
        <summary>{{ 'chart_as_table' | label }}</summary>
        @if (isTableOpen()) {
          <app-chart-table [chart]="chart()" />
        }
      </details>
    }
  `,
  styleUrl: './chart.component.css',
})
export class ChartComponent {
  readonly chart = input.required<Chart>();
  readonly height = input(400);
  /** Where the page has its own. */
  readonly hasTable = input(true);

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly picture = viewChild.required<ElementRef<HTMLElement>>('picture');
  private readonly missing = inject(MissingCode);
  private readonly library = resource({
    loader: () => import('./drawing').catch(() => void this.missing.tell()),
  });
  private drawing?: ECharts;
  private part: ChartPart = {};
  /** How many lines and columns are drawn. */
  private drawn = 0;

  protected readonly isTableOpen = signal(false);

  /** Where places and values of the first axis lie, for what others draw over the chart. */
  readonly plot = signal<Plot | undefined>(undefined, { equal: sameJson });

  constructor() {
    // Events of the farm make the same chart again and again.
    const shown = computed(() => this.chart(), { equal: looksAlike });
    const decimals = computed(() => this.converters.writeDecimals(0.5));
    afterRenderEffect(() => {
      const library = this.library.value();
      shown();
      decimals();
      if (library) untracked(() => this.draw(library));
    });
    const observer = new ResizeObserver(() => this.resize());
    afterRenderEffect(() => observer.observe(this.picture().nativeElement));
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      this.drawing?.dispose();
    });
  }

  private draw({ init }: Library): void {
    if (!this.drawing) {
      this.drawing = init(this.picture().nativeElement, null, this.size());
      this.drawing.on('datazoom', (event) => this.magnify(event as { start: number; end: number }));
    }
    const options = chartOptions(() => untracked(this.chart), this.face(), this.part);
    // A finger leaves the tip open, and the library fails to renew one that tells of lines that are gone.
    if (options.series.length < this.drawn) this.drawing.dispatchAction({ type: 'hideTip' });
    this.drawn = options.series.length;
    // What the legend hides stays hidden.
    this.drawing.setOption(options, { replaceMerge: ['xAxis', 'yAxis', 'dataZoom', 'series'] });
    this.measure();
  }

  private magnify({ start, end }: { start: number; end: number }): void {
    this.part = partOf(this.chart(), start, end);
    this.measure();
  }

  private resize(): void {
    const size = this.size();
    if (
      !this.drawing ||
      (this.drawing.getWidth() === size.width && this.drawing.getHeight() === size.height)
    )
      return;
    this.drawing.resize(size);
    this.measure();
  }

  private size(): { width: number; height: number } {
    return { width: this.picture().nativeElement.offsetWidth, height: this.height() };
  }

  private measure(): void {
    const pixelOf = (place: number, value: number) =>
      this.drawing?.convertToPixel({ xAxisIndex: 0, yAxisIndex: 0 }, [place, value]) ?? [];
    const [[left = 0, top = 0], [right = 0, bottom = 0]] = [pixelOf(0, 0), pixelOf(1, 1)];
    this.plot.set({ left, top, placeWidth: right - left, valueHeight: top - bottom });
  }

  private face(): ChartFace {
    const { config } = this;
    const style = getComputedStyle(this.picture().nativeElement);
    return {
      font: style.fontFamily,
      size: config.standard_chart_font_size,
      color: config.standard_chart_font_color,
      ink: style.getPropertyValue('--text'),
      line: style.getPropertyValue('--line'),
      ground: style.getPropertyValue('--card'),
      isAnimated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
      write: (value) => this.converters.writeDecimals(value),
      tip: tipOf,
    };
  }
}

/** Built of texts: what the farm has named is no markup. */
function tipOf(title: string, facts: readonly ChartFact[]): HTMLElement {
  const [tip, heading] = [document.createElement('div'), document.createElement('strong')];
  heading.append(title);
  tip.append(heading, ...facts.map(([name, value]) => `\n${name}: ${value}`));
  return tip;
}
