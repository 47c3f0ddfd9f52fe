import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, DestroyRef, effect, inject, input, untracked } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { ColumnButtonsComponent } from './column-buttons.component';
import type { Column } from './columns';
import type { TableHeaderSettings } from './table-header-settings';

/** A "MAX" column is drawn at its full width once the table's own has rested for so many ms. */
const settleTime = 100;

/**
 * The heads of a table's columns, and at their sides the buttons that turn in the others. What it
 * draws, and what a press changes, stands in its settings.
 */
@Component({
  selector: 'app-table-header',
  imports: [ColumnButtonsComponent, IconComponent, NgTemplateOutlet],
  templateUrl: './table-header.component.html',
  styleUrls: ['../table/table-row.css', './table-header.component.css'],
  host: { role: 'rowgroup' },
})
export class TableHeaderComponent<Row extends object> {
  readonly settings = input.required<TableHeaderSettings<Row>>();
  /** Id of the element whose width the columns share. */
  readonly document_id = input.required<string>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);

  private readonly weightUnit = computed(() => {
    const { weight } = this.dataHandler.getSettings();
    return weight === undefined ? '' : this.converters.getUnits(weight);
  });

  /** Px between two columns, into which their titles may reach. */
  protected readonly between = computed(() => {
    const { page, element_width } = this.settings();
    const { shown = [], table_offset_left = 0, table_offset_right = 0 } = page() ?? {};
    const widths = [
      table_offset_left,
      ...shown.map((entry) => entry.calc_width),
      table_offset_right,
    ];
    const drawn = widths.filter((width) => width > 0);
    const free = element_width() - drawn.reduce((sum, width) => sum + width, 0);
    return Math.max(free / Math.max(drawn.length - 1, 1), 0);
  });

  constructor() {
    let settling: ReturnType<typeof setTimeout> | undefined;
    const take = (width: number) => {
      const { element_width, isChanging } = this.settings();
      if (width === element_width()) return;
      element_width.set(width);
      isChanging.set(true);
      clearTimeout(settling);
      settling = setTimeout(() => isChanging.set(false), settleTime);
    };
    effect((onCleanup) => {
      const id = this.document_id();
      if (!id) return;
      const listener = this.converters.registerContainerWidthListener(take, document, id);
      const measure = () => this.converters.calcWidthForSingleIdentifier(listener);
      untracked(measure);
      const again = setTimeout(measure, 250);
      onCleanup(() => {
        clearTimeout(again);
        this.converters.unregisterContainerWidthListener(listener);
      });
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(settling));
  }

  protected sortStateOf({ sort, icons = [] }: Column): 'ascending' | 'descending' | 'none' | null {
    const keys = [sort, ...icons.map((icon) => icon.sort)].filter(Boolean);
    const mark = keys.map((key) => this.settings().markOf(key)).find(Boolean);
    if (!mark) return keys.length > 0 ? 'none' : null;
    return mark.isAscending ? 'ascending' : 'descending';
  }

  /** The bounds of a weight cluster, or the day of a control. */
  protected factsOf({ cluster_0, cluster_1, control_day }: Column): string {
    const bounds = [cluster_0, cluster_1].filter((bound) => bound !== undefined);
    const weights = bounds.map((bound) => `${bound} ${this.weightUnit()}`);
    return weights.join(' - ') || `${control_day ?? ''}`;
  }

  /** Holds what stands under the icon: some people say to their device what they see. */
  protected nameOf(column: Column, title = ''): string {
    const facts = this.factsOf(column);
    return facts ? `${title.replace(/ \(.*\)$/, '')}, ${facts}` : title;
  }

  protected titleOf({ text, label }: Column): string {
    return text ?? (label ? this.converters.getLabel(label) : '');
  }
}
