/** The named filters of the list pages, which the farm server keeps for its users. */
import { signal } from '@angular/core';
import type { Draft } from '../../core/editing/draft';
import { sendWhole } from '../../core/editing/send-whole';
import { copyOf } from '../../core/format/records';
import { askWith, type Ask, type AskOne } from '../../core/transport/ask';
import { recordOf, textOf } from '../../core/values';
import type { Services } from '../../services';
import type { Column } from '../table-header/columns';
import {
  getFilterSettings,
  readSavedFilters,
  setFilterSettings,
  type FilterLists,
} from '../../areas/filters/filter-commands';
import { minimizeFilterInstances, type FilterField, type SavedFilter } from './filters';
import { createDayFilter, createMonthFilter, filterTest } from './match-filter';

/** The filters of one list page, as they are edited. */
export interface FilterList {
  readonly filters: readonly SavedFilter[];
}

const noFilters: FilterLists = { calves_list_filter_settings: [], boxes_list_filter_settings: [] };

export class FilterService {
  private readonly filter_settings = signal(noFilters);
  private readonly filters_received = signal(false);
  private farm = 0;
  private ask!: Ask;

  initClasses(services: Pick<Services, 'config' | 'dataHandler' | 'wsHandler'>): void {
    this.ask = askWith(services);
    services.dataHandler.getMessage().subscribe(({ state, data }) => {
      if (state === 'SELECT_FARM' || state === 'EVENT_LOGOUT') this.forget();
      // Others may save some before the lists are here again: until then none can be saved.
      if (state === 'EVENT_OFFLINE') this.filters_received.set(false);
      if (state === 'SELECT_FARM' || state === 'EVENT_ONLINE') void this.getFilterSettings();
      if (state === 'EVENT_FILTER_SETTINGS') this.takeList(recordOf(data));
    });
    void this.getFilterSettings();
  }

  // What the server keeps

  /** Without the next farm's lists none can be saved: it would get those of the old one. */
  private forget(): void {
    this.farm += 1;
    this.filter_settings.set(noFilters);
    this.filters_received.set(false);
  }

  async getFilterSettings(): Promise<void> {
    const { farm } = this;
    const answer = await this.ask(getFilterSettings(), { loading: '' });
    if (answer.state !== 'done' || farm !== this.farm) return;
    this.filter_settings.set(answer.data);
    this.filters_received.set(true);
  }

  private takeList({ filter_type, filter }: Record<string, unknown>): void {
    const type = textOf(filter_type);
    if (!type) return;
    this.filter_settings.update((lists) => ({ ...lists, [type]: readSavedFilters(filter) }));
  }

  filtersReceived(): boolean {
    return this.filters_received();
  }

  /** A copy, like all that leaves the service. */
  getFilterSetting(filter_type: string, name: string): SavedFilter | undefined {
    const list = this.filter_settings()[filter_type];
    return copyOf(list?.find(({ filter_settings_name }) => filter_settings_name === name));
  }

  getFilterSettingsCopy(filter_type: string): SavedFilter[] | undefined {
    return copyOf(this.filter_settings()[filter_type] as SavedFilter[] | undefined);
  }

  /** Replaces the whole list on the server, which then tells every app of it, this one too. */
  async saveFilterSettings(
    filter_type: string,
    filters: readonly SavedFilter[],
    draft: Pick<Draft<FilterList>, 'withNews' | 'overwriting'> = {
      withNews: () => undefined,
      overwriting: () => undefined,
    },
  ): Promise<boolean> {
    if (!filter_type || !Array.isArray(filters)) return false;
    const send = ({ filters }: FilterList, ask: AskOne) =>
      ask(setFilterSettings(filter_type, filters));
    const answer = await this.ask.together((ask) => sendWhole(draft, { filters }, send, ask), {
      tellRefusal: true,
    });
    return answer.state === 'done';
  }

  // What the filter bars of all pages share

  /**
   * The fields of a filter bar: the page's own first one, the saved filters, and the columns at the
   * places that they ask for. A column that the page does not offer gives no field.
   */
  getFilter(
    filter_type: string,
    first: readonly FilterField[],
    columns_source: () => Readonly<Record<string, Column>>,
    field_by_name: (name: string) => FilterField | undefined,
  ): FilterField[] {
    const places: (FilterField | undefined)[] = [...first];
    for (const [name, { filter_order }] of Object.entries(columns_source())) {
      if (filter_order !== undefined) places[filter_order] = field_by_name(name);
    }
    const saved = (this.filter_settings()[filter_type] ?? []).map(({ filter_settings_name }) => {
      const text = `#${filter_settings_name}`;
      return { key: filter_settings_name, label: text, value: text, type: 'CUSTOM' as const };
    });
    const [start, ...others] = places;
    return [start, ...saved, ...others].filter((field) => field !== undefined);
  }

  readonly matchSelectedFilter = (rows: Parameters<typeof filterTest>[0], record: object) =>
    filterTest(rows)(record);
  readonly minimizeFilterInstances = minimizeFilterInstances;
  readonly createDayFilter = createDayFilter;
  readonly createMonthFilter = createMonthFilter;
}
