import { inject } from '@angular/core';
import { getCalvesList } from '../../../areas/feeders/feeder-commands';
import { LoginService } from '../../../core/session/login-service';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAwaited } from '../../../core/transport/asked';
import { ListTable, type RowState, type TableOptions } from '../../../widgets/table/list-table';
import { CalfListService } from '../columns/calf-list-service';
import type { CalfRow } from '../rows/calf-row';
import { CalfRows } from '../rows/calf-rows';
import { Stations } from './stations';

interface Own extends Pick<
  TableOptions<CalfRow>,
  'held' | 'name' | 'pages' | 'rowsInView' | 'ticked'
> {
  /** What somebody does with the calf goes before what the calf does. */
  ownState?: (calf: CalfRow) => RowState | undefined;
  /** It cannot be changed, while others can. */
  isLocked?: (calf: CalfRow) => boolean;
}

/**
 * What the list and its two kinds of editing have in common: the calves, their order, the filters.
 * Each brings its own column pages, and provides its `Stations`.
 */
export function injectCalfTable({ ownState, isLocked, ...own }: Own): ListTable<CalfRow> {
  const calves = inject(CalfRows);
  const columns = inject(CalfListService);
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  const stations = inject(Stations);
  const hasMachines = () => devices.areListed();
  const feeders = () => devices.getFeedersAsArray();
  const awaited = injectAwaited(
    () =>
      hasMachines() && (feeders().length === 0 || dataHandler.getLastListTimestamp() !== undefined),
    () => (hasMachines() ? feeders().map(getCalvesList) : undefined),
  );
  return new ListTable<CalfRow>({
    id: 'calves-list-table-container',
    rows: calves.rows,
    key: 'CALF_iso',
    rowName: ({ CALF_number = '' }) => String(CALF_number),
    rowState: (calf) => {
      const state = ownState?.(calf);
      if (state) return state;
      if (calf.feeder_state === 'OFFLINE' || login.getServerNotConnected()) return 'bad';
      if (isLocked?.(calf)) return 'locked';
      return stations.has(calf) ? 'good' : undefined;
    },
    awaited,
    sort: { key: 'CALF_number_sort', order: true },
    filterType: 'calves_list_filter_settings',
    catalogue: () => columns.getCalfListColumsAsArray(),
    firstField: { key: 'search', label: 'search_calf', type: 'ear_tag' },
    canSaveFilters: () => permissions.getUserAccess('manage', 'feeder', 'feeder_calf_list'),
    switches: [
      {
        name: 'filter_has_right',
        icon: 'bottle',
        label: 'credit_list',
        keeps: ({ has_right }) => has_right,
        sort: { key: 'credit_sorting', label: 'sort_right', caret: 'caret-down' },
      },
      {
        name: 'filter_is_alarm_calf',
        icon: 'medical',
        label: 'alarm_list',
        keeps: ({ is_alert_calf }) => is_alert_calf,
        sort: { key: 'alarm_days_length', label: 'sort_alarm', caret: 'caret-up' },
      },
    ],
    ...own,
  });
}
