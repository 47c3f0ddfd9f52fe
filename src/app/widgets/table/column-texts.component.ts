import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChildren,
  type TemplateRef,
} from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import { textOf, type ListColumn } from '../table-header/columns';
import type { MeasuredText } from '../table-header/fit-columns';
import type { CellContext } from './cell.directive';
import { longestOf } from './figures';
import type { ListTable } from './list-table';

/** The titles of a column, which stand beside one another, or one of its longest cells. */
interface Sample<Row extends object> {
  key: string;
  column: ListColumn<Row>;
  titles?: readonly string[];
  row?: Row;
}

/** What the widths of texts depend on. */
interface Source<Row extends object> {
  rows: readonly Row[];
  columns: readonly ListColumn<Row>[];
  form: string;
}

function newRowsOf<Row extends object>(
  { rows, columns, form }: Source<Row>,
  done?: Source<Row>,
): readonly Row[] {
  if (done?.columns !== columns || done.form !== form) return rows;
  const changed = rows.filter((row, at) => row !== done.rows[at]);
  const known = new Set(changed.length > 1 ? done.rows : []);
  return changed.filter((row) => !known.has(row));
}

/** Px of a text. */
const usualSize = 16;

@Directive({ selector: '[appSample]' })
class SampleDirective<Row extends object> {
  readonly sample = input.required<Sample<Row>>({ alias: 'appSample' });
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
}

/**
 * Draws the titles and the longest cells of a table's columns before anybody sees them, each once,
 * and tells the table how wide they are.
 */
@Component({
  selector: 'app-column-texts',
  imports: [IconComponent, NgTemplateOutlet, SampleDirective],
  template: `
    @for (sample of unmeasured(); track sample.key) {
      @let column = sample.column;
      @if (sample.row; as row) {
        <div
          [appSample]="sample"
          [class.bordered]="column.border_left"
          [class.stays]="column.always_visible"
        >
          @if (templates().get(column.name); as cell) {
            <ng-container
              [ngTemplateOutlet]="cell"
              [ngTemplateOutletContext]="{ $implicit: row, index: 0 }"
            />
          } @else {
            {{ textOf(row, column) }}
          }
        </div>
      } @else {
        <div
          class="titles"
          [appSample]="sample"
          [class.bordered]="column.icons && column.border_left"
          [style.grid-template-columns]="sharesOf(column)"
        >
          @for (title of sample.titles; track $index) {
            <span [class.title]="column.icon">{{ title }}</span>
          } @empty {
            <app-icon [name]="column.icon ?? 'info'" />
          }
        </div>
      }
    }
  `,
  styleUrls: ['./table-row.css'],
  styles: `
    /* As wide as so many digits, it tells when another text size or font is chosen. */
    :host {
      position: absolute;
      width: 20ch;
      contain: strict;
      visibility: hidden;
      --sign-room: calc(1.25em + var(--space-4));
    }
    :host > * {
      width: max-content;
    }
    :host(.narrow) > :not(.titles) {
      width: min-content;
    }
    .stays {
      font-weight: 600;
    }
    :host > .titles {
      display: grid;
    }
    .titles > span {
      white-space: nowrap;
    }
    /* One of several keeps clear of the next, … */
    .title {
      margin-inline-end: var(--space-4);
    }
    /* … and one alone reaches into the room between the columns, beside its border as well. */
    .title:only-child {
      margin-inline: -1px;
    }
    /* Of more than three lines it shows less than it has. */
    :host(.narrow) .title {
      width: min-content;
      max-height: 3.4em;
      overflow: hidden;
      white-space: normal;
    }
  `,
  host: { inert: '', 'aria-hidden': 'true' },
})
export class ColumnTextsComponent<Row extends object> {
  readonly table = input.required<ListTable<Row>>();
  readonly templates = input.required<ReadonlyMap<string, TemplateRef<CellContext<Row>>>>();

  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private readonly settings = computed(() => this.table().tableHeaderSettings);
  /** A page may hide its table behind what somebody has opened of it: nothing has a width there. */
  private readonly isSeen = signal(false);
  /** Px of twenty digits. */
  private readonly digits = signal(0);
  /** The language, the units, the size and the font: in others all texts are measured anew. */
  private readonly form = computed(() => {
    const units = Object.values(this.converters.measures).map(({ unit }) => unit);
    return [
      this.converters.getLabel(this.table().options.name),
      ...units,
      this.settings().size(),
      this.digits(),
    ].join();
  });
  private readonly measured = linkedSignal<string, ReadonlyMap<string, MeasuredText>>({
    source: this.form,
    computation: () => new Map(),
  });

  private readonly source = computed((): Source<Row> => {
    const { options } = this.table();
    const [held, key] = [options.held?.(), options.key];
    const rows = options.rows();
    return {
      // The held one has fields.
      rows: held && key ? rows.filter((row) => row[key] !== held[key]) : rows,
      columns: this.settings().columns(),
      form: this.form(),
    };
  });
  /** Of this all texts are measured: of thousands of rows mostly one is new. */
  private done?: Source<Row>;

  private readonly samples = computed(() => {
    if (!this.isSeen()) return [];
    const source = this.source();
    const rows = newRowsOf(source, this.done);
    return source.columns.flatMap((column): Sample<Row>[] => {
      if (column.width === 'MAX') return [];
      const titles = this.titlesOf(column);
      const cells = longestOf(column, rows, this.converters);
      return [
        { key: `${column.name} title ${titles.join()}`, column, titles },
        ...cells.map(([text, row]) => ({ key: `${column.name} ${text}`, column, row })),
      ];
    });
  });
  private readonly drawn = viewChildren<SampleDirective<Row>>(SampleDirective);
  protected readonly unmeasured = computed(() =>
    this.samples().filter(({ key }) => !this.measured().has(key)),
  );

  constructor() {
    const look = () => {
      const { offsetWidth } = this.element;
      this.isSeen.set(offsetWidth > 0);
      if (offsetWidth > 0) this.digits.set(offsetWidth);
      const size = Number.parseFloat(getComputedStyle(this.element).fontSize);
      this.settings().scale.set(size / usualSize || 1);
    };
    const font = new ResizeObserver(look);
    afterNextRender({
      earlyRead: () => {
        look();
        font.observe(this.element);
      },
    });
    inject(DestroyRef).onDestroy(() => font.disconnect());
    afterRenderEffect({
      read: () => {
        const source = this.source();
        this.measure(this.drawn());
        if (untracked(this.unmeasured).length === 0 && this.isSeen()) this.done = source;
      },
    });
  }

  protected textOf(row: Row, column: ListColumn<Row>): string | number {
    return textOf(row, column, this.converters);
  }

  protected sharesOf({ icons = [{}] }: { icons?: readonly { share?: number }[] }): string {
    return icons.map(({ share = 1 }) => `${share}fr`).join(' ');
  }

  /** Narrow tables have icons alone. */
  private titlesOf({ icon, icons, text, label }: ListColumn<Row>): string[] {
    if (icon && this.settings().isSmall()) return [];
    if (icons) return icons.map(({ title = '' }) => title);
    return [text ?? (label ? this.converters.getLabel(label) : '')];
  }

  private measure(drawn: readonly SampleDirective<Row>[]): void {
    if (drawn.length === 0 || this.element.offsetWidth === 0) return;
    const widths = () => drawn.map(({ element }) => element.getBoundingClientRect().width);
    const whole = widths();
    this.element.classList.add('narrow');
    widenTitles([...this.element.querySelectorAll<HTMLElement>('.title')]);
    const least = widths();
    this.element.classList.remove('narrow');

    const found = drawn.map(({ sample }, at): [string, MeasuredText] => {
      const { key, column, titles } = untracked(sample);
      const part = titles ? 'title' : 'cells';
      return [key, { column: column.name, part, least: least[at] ?? 0, whole: whole[at] ?? 0 }];
    });
    this.measured.update((before) => new Map([...before, ...found]));
    this.settings().texts.set([...untracked(this.measured).values()]);
  }
}

/** Until none has more than three lines. */
function widenTitles(titles: readonly HTMLElement[]): void {
  const long = titles
    .filter((title) => title.scrollHeight > title.clientHeight + 1)
    .map((title) => ({ title, width: title.offsetWidth + 4 }));
  for (const { title, width } of long) title.style.width = `${width}px`;
  if (long.length > 0) widenTitles(long.map(({ title }) => title));
}
