import { inject, signal } from '@angular/core';
import { getPvn4Boxes } from '../../../areas/boxes/box-list-commands';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAwaited } from '../../../core/transport/asked';
import { ListTable, type TableOptions } from '../../../widgets/table/list-table';
import { BoxListColumns } from '../columns/box-list-columns';
import type { BoxRow } from '../rows/box-row';
import { BoxRows } from '../rows/box-rows';

type Own = Pick<TableOptions<BoxRow>, 'held' | 'name' | 'pages' | 'rowState' | 'rows' | 'ticked'>;

/** What the list and its ways of editing have in common: the boxes, their order, the filters. */
export function injectBoxTable(own: Partial<Own> & Pick<Own, 'name'>): ListTable<BoxRow> {
  const boxes = inject(BoxesListService);
  const columns = inject(BoxListColumns);
  const devices = inject(DevicesService);
  const permissions = inject(PermissionsService);
  const hasMachines = () => devices.areListed();
  const silent = () =>
    devices
      .getVelmoraPvnDevices()
      .flatMap(({ velmora }) => (boxes.hasToldBoxes(velmora) ? [] : [velmora]));
  const awaited = injectAwaited(
    () => hasMachines() && silent().length === 0,
    () => (hasMachines() ? silent().map(getPvn4Boxes) : undefined),
  );
  return new ListTable<BoxRow>({
    id: 'boxes-list-container',
    rows: inject(BoxRows).rows,
    key: 'row_key',
    rowName: ({ box_number, taxi }) => `${box_number}, ${taxi}`,
    awaited,
    missing: { ...awaited, hasData: signal(true) },
    pages: () => columns.getBoxesListPagesWithColumns(),
    sort: { key: 'box_number', order: true },
    filterType: 'boxes_list_filter_settings',
    catalogue: () => columns.getBoxListColumnsAsArray(),
    firstField: { key: 'search', label: 'search_box', type: 'ear_tag' },
    canSaveFilters: () => permissions.getUserAccess('manage', 'pvn', 'pvn_boxes_list'),
    swipe: 'page',
    ...own,
  });
}
