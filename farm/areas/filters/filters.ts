/** Saved filters of the list pages, kept for everybody on the farm. */
import { each, stateOf } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { mayManage, type Managed } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';

/** Who may save filters, by the list they belong to. */
const rights: Record<string, Managed> = {
  calves_list_filter_settings: 'feeder/feeder_calf_list',
  calf_weights_table_filter_settings: 'pj/pj_calves_list',
  boxes_list_filter_settings: 'pvn/pvn_boxes_list',
};

const filtersOf = stateOf((): Record<string, unknown> => ({
  calves_list_filter_settings: [
    {
      filter_settings_name: 'First weeks',
      filter_instances: [
        { selected_operator: '<', selected_filter: 'CALF_age', filter_value: '22' },
        { selected_operator: '>', selected_filter: 'CALF_age', filter_value: '7' },
      ],
      filter: { filter_multi_sort: false, filter_has_right: false, filter_is_alarm_calf: false },
      sort: { key: 'CALF_age', order: true },
    },
  ],
  boxes_list_filter_settings: [],
}));

const tellOfFilters = (barn: Barn, filter_type: string) =>
  barn.tell({
    cmd: 'EVENT_FILTER_SETTINGS',
    data: { filter_type, filter: filtersOf(barn)[filter_type] },
  });

export const filterArea: Area = {
  commands: [
    {
      GET_FILTER_SETTINGS: ({ barn }) => ({ message: 'SUCCESS', data: filtersOf(barn) }),
      SET_FILTER_SETTINGS({ barn, command, user }) {
        const { filter_type, filter } = recordOf(command['data']);
        const right = rights[sentText(filter_type)];
        if (!right || !mayManage(user.user_access, right) || !Array.isArray(filter)) {
          return { answer: 'ERROR' };
        }
        filtersOf(barn)[sentText(filter_type)] = filter;
        tellOfFilters(barn, sentText(filter_type));
        return { answer: 'SUCCESS' };
      },
    },
  ],
  repeats: [each((barn) => Object.keys(filtersOf(barn)), tellOfFilters)],
};
