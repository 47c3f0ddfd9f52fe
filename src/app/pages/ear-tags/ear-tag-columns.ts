/** The columns of the farm's ear tags. */
import { faIgloo } from '@fortawesome/free-solid-svg-icons';
import type { ColumnPage, ListColumn } from '../../widgets/table-header/columns';

export interface Machines {
  has_dvx: boolean;
  has_pvn: boolean;
}

/** A phone has no room for the buttons of a row: there a press on it offers them. */
export function earTagColumns({ has_dvx, has_pvn }: Machines, isNarrow: boolean): ColumnPage {
  const sized = (narrow: number, least = 80) => ({
    ...(isNarrow ? { width: narrow, min_width: narrow } : { width: 150, min_width: least }),
    align: 'center',
  });
  const life_id: ListColumn = {
    ...sized(134, 140),
    name: 'life_id',
    sort: 'LifeId',
    label: 'eartag',
    always_visible: true,
    filter_order: 1,
    filter_type: 'string',
    filter_key: 'filter_life_id',
  };
  const bearer = { ...sized(46), filter_type: 'number' } as const;
  const calf: ListColumn = {
    ...{ ...bearer, name: 'calf', label: 'calfnr', icon: 'cow', filter_order: 5 },
    ...{ sort: 'calf_number', filter_key: 'calf_number' },
  };
  const box: ListColumn = {
    ...{ ...bearer, name: 'box', label: 'box', icon: faIgloo, filter_order: 3 },
    ...{ sort: 'box_number', filter_key: 'box_number' },
  };
  const action: ListColumn = {
    ...sized(30, 140),
    name: 'action',
    label: 'action',
    icon: isNarrow ? 'edit' : undefined,
  };
  return { columns: [life_id, ...(has_dvx ? [calf] : []), ...(has_pvn ? [box] : []), action] };
}
