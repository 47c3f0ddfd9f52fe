/** The named filters of the list pages, which the farm server keeps for its users. */
import { signal } from '@angular/core';
import { copyOf } from '../../core/format/records';
import { request } from '../../core/transport/request';
import { isRecord, recordOf, textOf } from '../../core/values';
import type { Services } from '../../services';
import type { ListColumn } from '../table-header/columns';
import { minimizeFilterInstances, type FilterField, type SavedFilter } from './filters';
import { createDayFilter, createMonthFilter, filterTest } from './match-filter';

type FilterLists = Readonly<Record<string, readonly SavedFilter[]>>;

/** Each list page has a type of its own. */
const noFilters: FilterLists = { calves_list_filter_settings: [], boxes_list_filter_settings: [] };

const isSavedFilter = (value: unknown): value is SavedFilter =>
  isRecord(value) &&
  typeof value['filter_settings_name'] === 'string' &&
  Array.isArray(value['filter_instances']);

const readList = (value: unknown) => (Array.isArray(value) ? value.filter(isSavedFilter) : []);

export class FilterService {
  private readonly filter_settings = signal(noFilters);
  private readonly filters_received = signal(false);
  private farm = 0;
  private services!: Pick<Services, 'config' | 'dataHandler' | 'wsHandler'>;

  initClasses(services: Pick<Services, 'config' | 'dataHandler' | 'wsHandler'>): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state, data }) => {
      if (state === 'SELECT_FARM') this.forget();
      if (state === 'SELECT_FARM' || state === 'EVENT_ONLINE') this.getFilterSettings();
      if (state === 'EVENT_FILTER_SETTINGS') this.takeList(recordOf(data));
    });
    this.getFilterSettings();
  }

  // What the server keeps

  /** Without the new farm's lists none can be saved: it would get those of the old one. */
  private forget(): void {
    this.farm += 1;
    this.filter_settings.set(noFilters);
    this.filters_received.set(false);
  }

  getFilterSettings(): void {
    const { farm } = this;
    this.services.wsHandler.sendWithResponse({ cmd: 'GET_FILTER_SETTINGS' }, (reply) => {
      if (!isRecord(reply?.data) || farm !== this.farm) return;
      const lists = Object.entries(reply.data).map(([type, list]) => [type, readList(list)]);
      this.filter_settings.set(Object.fromEntries(lists) as FilterLists);
      this.filters_received.set(true);
    });
  }

  private takeList({ filter_type, filter }: Record<string, unknown>): void {
    const type = textOf(filter_type);
    if (!type) return;
    this.filter_settings.update((lists) => ({ ...lists, [type]: readList(filter) }));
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
  async saveFilterSettings(filter_type: string, filter: readonly SavedFilter[]): Promise<boolean> {
    if (!filter_type || !Array.isArray(filter)) return false;
    const { config, wsHandler } = this.services;
    const outcome = await request(
      config,
      wsHandler,
      { cmd: 'SET_FILTER_SETTINGS', data: { filter_type, filter } },
      { isDone: ({ answer }) => answer === 'SUCCESS', tellRefusal: true },
    );
    return outcome.state === 'done';
  }

  // What the filter bars of all pages share

  /**
   * The fields of a filter bar: the page's own first one, the saved filters, and the columns at the
   * places that they ask for. A column that the page does not offer gives no field.
   */
  getFilter(
    filter_type: string,
    first: readonly FilterField[],
    columns_source: () => Readonly<Record<string, ListColumn>>,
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
