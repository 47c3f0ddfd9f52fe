/** The columns of the farm's ear tags. */
import { faIgloo } from '@fortawesome/free-solid-svg-icons';
import type { ColumnPage, ListColumn } from '../../widgets/table-header/columns';

export interface Machines {
  has_dvx: boolean;
  has_pvn: boolean;
}

/** A phone has no room for the buttons of a row: there a press on it offers them. */
export function earTagColumns({ has_dvx, has_pvn }: Machines, isNarrow: boolean): ColumnPage {
  const sized = (narrow: number) => ({
    ...{ width: isNarrow ? narrow : 150, min_width: isNarrow ? narrow : 80 },
    align: 'center',
  });
  const life_id: ListColumn = {
    ...sized(134),
    name: 'life_id',
    sort: 'LifeId',
    label: 'eartag',
    always_visible: true,
    filter_order: 1,
    filter_type: 'string',
    filter_key: 'filter_life_id',
  };
  const calf: ListColumn = {
    ...sized(46),
    name: 'calf',
    sort: 'calf_number',
    label: 'calfnr',
    icon: 'cow',
    filter_order: 5,
    filter_type: 'number',
    filter_key: 'calf_number',
  };
  const box: ListColumn = {
    ...sized(46),
    name: 'box',
    sort: 'box_number',
    label: 'box',
    icon: faIgloo,
    filter_order: 3,
    filter_type: 'number',
    filter_key: 'box_number',
  };
  const action: ListColumn = {
    ...sized(30),
    name: 'action',
    label: 'action',
    icon: isNarrow ? 'edit' : undefined,
  };
  return { columns: [life_id, ...(has_dvx ? [calf] : []), ...(has_pvn ? [box] : []), action] };
}
