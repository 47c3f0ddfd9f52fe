import { Component, computed, inject, input } from '@angular/core';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { ColumnButtonsComponent } from '../table-header/column-buttons.component';
import type { ListTable } from './list-table';

/**
 * Which columns, pages and rows a table shows now. It stands alone, so that a step of the list draws
 * these numbers and not the whole table. On small windows it has the buttons that turn the columns, and
 * between them what the page adds.
 */
@Component({
  selector: 'app-table-counters',
  imports: [ColumnButtonsComponent],
  template: `
    @if (page(); as page) {
      @if (config.isMobileSize()) {
        <app-column-buttons side="left" [settings]="settings()" />
      }
      <small>
        <span>
          {{
            converters.getExtLabel(
              'columns_from_to',
              page.column_start,
              page.column_end,
              page.column_length
            )
          }}
        </span>
        <span>
          {{ converters.getExtLabel('pages_from_to', settings().current_page() + 1, pages()) }}
        </span>
      </small>
      <div class="middle">
        <small>{{ range() }}</small>
        <ng-content />
      </div>
      @if (config.isMobileSize()) {
        <app-column-buttons side="right" [settings]="settings()" />
      }
    }
  `,
  host: {
    '[class.small]': 'config.isMobileSize()',
    '[class.narrow]': 'config.window_size() === "xs"',
  },
  styles: `
    /* The numbers change with every step of the list, and nothing around them is painted anew. */
    :host {
      contain: content;
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-8);
      padding: var(--space-4) 0;
    }
    :host(:not(.small)) {
      justify-content: center;
    }
    :host(.narrow) {
      flex-wrap: wrap;
    }
    :host(.narrow) > small {
      flex: 1 0 100%;
      order: -1;
    }
    small {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: 0 var(--space-16);
      text-align: center;
    }
    .middle {
      min-width: 0;
    }
    :host(.narrow) .middle {
      flex: 1;
    }
    :host(.small:not(.narrow)) .middle {
      display: flex;
      align-items: center;
      gap: var(--space-8);
    }
  `,
})
export class TableCountersComponent<Row extends object> {
  readonly table = input.required<ListTable<Row>>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  protected readonly settings = computed(() => this.table().tableHeaderSettings);
  protected readonly page = computed(() => this.settings().page());
  protected readonly pages = computed(() => this.settings().pages().length);
  protected readonly range = computed(() => {
    const { scrollSettings: scroll, rows } = this.table();
    const shown = `${scroll.currentScrollMinIndex()} - ${scroll.currentScrollMaxIndex()}`;
    return `${shown} ${this.converters.getLabel('from_range')} ${rows().length}`;
  });
}
