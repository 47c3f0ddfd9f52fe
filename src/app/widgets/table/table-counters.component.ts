import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { ColumnButtonsComponent } from '../table-header/column-buttons.component';
import type { ListTable } from './list-table';

/**
 * Which columns, pages and rows a table shows now. It stands alone, so that a step of the list draws
 * these numbers and not the whole table. Where the table is narrow it has the buttons that turn the
 * columns, and between them what the page adds.
 */
@Component({
  selector: 'app-table-counters',
  imports: [ColumnButtonsComponent, LabelPipe],
  template: `
    @if (page(); as page) {
      @if (settings().isSmall()) {
        <app-column-buttons side="left" [settings]="settings()" />
      }
      <small>
        <span class="columns">
          {{ 'columns_from_to' | label: page.column_start : page.column_end : page.column_length }}
        </span>
        <span>
          {{ 'pages_from_to' | label: settings().current_page() + 1 : pages() }}
        </span>
        <span>{{ range() }}</span>
      </small>
      <ng-content />
      @if (settings().isSmall()) {
        <app-column-buttons side="right" [settings]="settings()" />
      }
    }
  `,
  host: { '[class.small]': 'settings().isSmall()' },
  styles: `
    /* The numbers change with every step of the list, and nothing around them is painted anew. */
    :host {
      contain: content;
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      gap: var(--space-8);
      min-height: 22px;
    }
    :host(.small) {
      flex-wrap: wrap;
      gap: 0;
      min-height: 48px;
    }
    /* The circles stand as far from the edge as the table, not the room around them. */
    :host(.small) {
      margin-inline: -12px;
    }
    app-column-buttons {
      min-width: 12px;
    }
    small {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: 0 var(--space-12);
      line-height: 1rem;
      text-align: center;
      white-space: nowrap;
      /* What the page adds has its room first. */
      flex-grow: 1;
      width: min-content;
      max-width: max-content;
    }
    :host(.small) small {
      /* Large text would be cut between the buttons. */
      font-size: min(var(--size-small), max(14px, 3.9vw));
      flex: 1 1 0;
      min-width: 0;
      max-width: none;
      max-height: 3rem;
      overflow: hidden;
    }
    /* Where buttons leave no room for the word before the columns' numbers, it gives way to them. */
    :host(.small) .columns {
      display: flex;
      align-items: end;
      max-width: 100%;
      height: 1rem;
      overflow: hidden;
      white-space: normal;
    }
  `,
})
export class TableCountersComponent<Row extends object> {
  readonly table = input.required<ListTable<Row>>();

  private readonly converters = inject(Converters);
  protected readonly settings = computed(() => this.table().tableHeaderSettings);
  protected readonly page = computed(() => this.settings().page());
  protected readonly pages = computed(() => this.settings().pages().length);
  protected readonly range = computed(() => {
    const { scrollSettings: scroll, rows } = this.table();
    const shown = `${scroll.currentScrollMinIndex()} - ${scroll.currentScrollMaxIndex()}`;
    return `${shown} ${this.converters.getLabel('from_range')} ${rows().length}`;
  });
}
