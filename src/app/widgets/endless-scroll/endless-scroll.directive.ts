import {
  DestroyRef,
  Directive,
  effect,
  inject,
  input,
  TemplateRef,
  untracked,
  ViewContainerRef,
  type OnInit,
  type Signal,
} from '@angular/core';
import { EndlessList } from './endless-list';
import { ListTouches } from './list-touches';
import { DataHandler } from '../../core/store/data-handler';
import type { RowContext } from './row-views';
import type { ScrollSettings } from './scroll-settings';

/**
 * Draws a long list inside the element around its row template, which needs a height of its own.
 * Only the rows in view exist, and a few more.
 *
 *     <div scrollBar [scrollSettings]="settings">
 *       <div *endlessScroll="let row of rows(); scrollSettings: settings; let index = index">…</div>
 *     </div>
 */
@Directive({ selector: '[endlessScroll]' })
export class EndlessScrollDirective<Row> implements OnInit {
  /** As a signal they are read here alone: a change of one row draws nothing but that row. */
  readonly endlessScrollOf = input<readonly Row[] | Signal<readonly Row[]>>([]);
  /** One record for the whole life of the list. */
  readonly endlessScrollScrollSettings = input.required<ScrollSettings<Row>>();

  private readonly template = inject<TemplateRef<RowContext<Row>>>(TemplateRef);
  private readonly container = inject(ViewContainerRef);
  private readonly dataHandler = inject(DataHandler);
  private readonly destroyed = inject(DestroyRef);
  private list?: EndlessList<Row>;

  constructor() {
    let lastOrder: unknown;
    effect(() => {
      const source = this.endlessScrollOf();
      const rows = typeof source === 'function' ? source() : source;
      const order = this.endlessScrollScrollSettings().order?.();
      untracked(() => this.list?.take(rows, order !== lastOrder));
      lastOrder = order;
    });
    let lastColumns: unknown;
    effect(() => {
      const columns = this.endlessScrollScrollSettings().columns?.();
      if (lastColumns !== undefined) untracked(() => this.list?.updateOnCurrentIndex());
      lastColumns = columns;
    });
  }

  /** Types the row in the template. */
  static ngTemplateContextGuard<Row>(
    _list: EndlessScrollDirective<Row>,
    context: unknown,
  ): context is RowContext<Row> {
    return Boolean(context);
  }

  ngOnInit(): void {
    const settings = this.endlessScrollScrollSettings();
    const list = new EndlessList(this.template, this.container, settings);
    const touches = new ListTouches(list, settings, this.dataHandler);
    this.destroyed.onDestroy(() => {
      touches.end();
      list.end();
    });
    this.list = list;
  }
}
