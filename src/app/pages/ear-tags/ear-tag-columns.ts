/** The columns of the farm's ear tags. */
import { faIgloo } from '@fortawesome/free-solid-svg-icons';
import type { ColumnPage, ListColumn } from '../../widgets/table-header/columns';
import type { EarTagRow } from './ear-tag-row';

type Column = ListColumn<EarTagRow>;

export interface Machines {
  has_dvx: boolean;
  has_pvn: boolean;
}

/** A narrow row has no room for its buttons: a press on it offers them. */
export function earTagColumns(
  { has_dvx, has_pvn }: Machines,
  isNarrow: boolean,
): ColumnPage<EarTagRow> {
  const common = { width: 150, align: 'center' } as const;
  const life_id: Column = {
    ...common,
    name: 'life_id',
    sort: 'LifeId',
    label: 'eartag',
    always_visible: true,
    filter_order: 1,
    filter_type: 'ear_tag',
    filter_key: 'filter_life_id',
    write: ({ display_life_id }) => display_life_id,
  };
  const bearer = { ...common, filter_type: 'number' } as const;
  const calf: Column = {
    ...bearer,
    name: 'calf',
    label: 'calfnr',
    icon: 'cow',
    filter_order: 5,
    sort: 'calf_number',
    filter_key: 'calf_number',
    write: ({ calf_number }) => calf_number,
  };
  const box: Column = {
    ...bearer,
    name: 'box',
    label: 'box',
    icon: faIgloo,
    filter_order: 3,
    sort: 'box_number',
    filter_key: 'box_number',
    write: ({ box_number }) => box_number,
  };
  const action: Column = {
    ...common,
    name: 'action',
    label: 'action',
    icon: isNarrow ? 'edit' : undefined,
  };
  return { columns: [life_id, ...(has_dvx ? [calf] : []), ...(has_pvn ? [box] : []), action] };
}
