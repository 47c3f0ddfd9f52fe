/** The columns of a scale's months: all calves, then each weight cluster and each control day. */
import {
  faArrowDownShortWide,
  faArrowTrendUp,
  faArrowUpWideShort,
  faHashtag,
  faLayerGroup,
} from '@fortawesome/free-solid-svg-icons';
import { labelKey } from '../../../core/format/label-keys';
import type { ColumnPage, ListColumn } from '../../../widgets/table-header/columns';
import type { Bounds, Words } from '../figures';
import type { GroupAverages, PeriodRow } from './period-rows';

type Column = ListColumn<PeriodRow>;

export interface Groups {
  clusters: readonly Bounds[];
  /** Ages in days. */
  controlDays: readonly number[];
}

function fixedColumns({ figures }: Words): Column[] {
  return [
    {
      name: 'identifier',
      label: 'monthly_overview_ym',
      icon: 'calendar',
      align: 'start',
      width: 100,
      always_visible: true,
      sort: 'identifier_sort',
      filter_key: 'identifier_sort',
      filter_order: 1,
      filter_type: 'month',
      write: ({ month }) => month,
    },
    {
      name: 'cnt_overview_weighings',
      label: 'cnt_overview_weighings',
      icon: faHashtag,
      width: 70,
      align: 'center',
      sort: 'cnt_overview_sort',
      filter_key: 'cnt_overview_sort',
      filter_order: 3,
      filter_type: 'number',
      write: ({ cnt_overview_sort = 0 }) => cnt_overview_sort,
    },
    {
      name: 'min_overview_weighings',
      label: 'monthly_overview_lowest',
      icon: faArrowDownShortWide,
      width: 100,
      align: 'start',
      sort: 'min_overview_sort',
      filter_key: 'min_overview_sort',
      filter_order: 5,
      filter_type: 'number',
      write: ({ min_overview_sort = 0 }) => figures.weightText(min_overview_sort),
    },
    {
      name: 'max_overview_weighings',
      label: 'monthly_overview_highest',
      icon: faArrowUpWideShort,
      width: 100,
      align: 'start',
      sort: 'max_overview_sort',
      filter_key: 'max_overview_sort',
      filter_order: 7,
      filter_type: 'number',
      write: ({ max_overview_sort = 0 }) => figures.weightText(max_overview_sort),
    },
    {
      name: 'increase',
      label: 'increase',
      icon: faArrowTrendUp,
      align: 'start',
      width: 170,
      sort: 'increase_sort',
      filter_key: 'increase_sort',
      filter_order: 9,
      filter_type: 'number',
      write: ({ increase_avg = 0, increase_std = 0 }) =>
        `${figures.shownGainText(increase_avg)} ± ${figures.shownGainText(increase_std)}`,
    },
  ];
}

/** A cluster without both bounds has no column. */
export function periodPage({ clusters, controlDays }: Groups, words: Words): ColumnPage<PeriodRow> {
  const { converters, figures } = words;
  const named = (key: string) => converters.getLabel(labelKey(key));
  const common = { align: 'start', filter_type: 'number', border_left: true } as const;
  const ofClusters = clusters.flatMap((bounds, at): Column[] => {
    const text = figures.bounds(bounds);
    if (!text) return [];
    const [lower, upper] = bounds;
    return [
      {
        ...common,
        name: `cluster_${at}`,
        text: named(`cluster_${at + 1}`) + text,
        icon: faLayerGroup,
        width: 150,
        sort: `cluster_${at}_sort`,
        filter_key: `cluster_${at}_sort`,
        cluster_0: figures.weight(lower),
        cluster_1: figures.weight(upper),
        filter_order: 21 + 2 * at,
      },
    ];
  });
  const ofControlDays = controlDays.map((day, at): Column => ({
    ...common,
    name: `controlday_${at}`,
    icon: 'checks',
    width: 150,
    text: `${named(`v_Control${at + 1}_active`)} (${converters.getLabel('day')} ${day})`,
    sort: `control_${at}_sort`,
    filter_key: `control_${at}_sort`,
    control_day: day,
    filter_order: 21 + 2 * (clusters.length + at),
  }));
  return { columns: [...fixedColumns(words), ...ofClusters, ...ofControlDays] };
}

/** The columns with two averages, one above the other. */
export function groupCells({ clusters, controlDays }: Groups): {
  column: string;
  averages: (row: PeriodRow) => GroupAverages | undefined;
}[] {
  return [
    ...clusters.map((_, at) => ({
      column: `cluster_${at}`,
      averages: (row: PeriodRow) => row.clusters[at],
    })),
    ...controlDays.map((_, at) => ({
      column: `controlday_${at}`,
      averages: (row: PeriodRow) => row.controls[at],
    })),
  ];
}
