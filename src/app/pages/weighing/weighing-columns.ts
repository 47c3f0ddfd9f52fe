/** The columns of the weighings. */
import { faBox, faHashtag, faWeightScale } from '@fortawesome/free-solid-svg-icons';
import { keyOf } from '../../core/store/tables';
import { intOf, isSet } from '../../core/values';
import type { ColumnPage } from '../../widgets/table-header/columns';
import type { ListedWeighing } from './weighing-row';

export const weighingColumns: readonly ColumnPage<ListedWeighing>[] = [
  {
    columns: [
      {
        name: 'weight',
        label: 'weight',
        icon: faWeightScale,
        sort: 'weight_sort',
        filter_order: 1,
        filter_type: 'number',
        filter_key: 'weight_sort',
        width: 100,
        always_visible: true,
      },
      {
        name: 'identifier',
        label: 'identifier',
        icon: faHashtag,
        sort: 'identifier',
        // An ear tag is found by its digits on the wire as well as by what the table shows.
        filter_order: 3,
        filter_type: 'ear_tag',
        filter_key: 'identifier_sort',
        width: 180,
        write: ({ entry: { id_data }, iso_visible_value: tag = '' }) => {
          const own = id_data?.id_mode ? keyOf(id_data[id_data.id_mode]) : '';
          return own.length > tag.length ? own : tag;
        },
      },
      {
        name: 'time',
        label: 'moment',
        icon: 'calendar',
        sort: 'time_filter',
        filter_order: 5,
        filter_type: 'date',
        filter_key: 'time_filter',
        width: 190,
        write: ({ time }, converters) => converters.calcDateTime(intOf(time) ?? NaN, 'date'),
      },
      {
        name: 'container',
        label: 'edit_container',
        icon: faBox,
        sort: 'container',
        filter_order: 7,
        filter_type: 'number',
        filter_key: 'container',
        width: 100,
        align: 'center',
        write: ({ container }) => (isSet(intOf(container)) ? container : ' - '),
      },
    ],
  },
];
