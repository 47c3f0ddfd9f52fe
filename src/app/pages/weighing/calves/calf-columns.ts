/**
 * The columns of the calves that a scale has weighed: a page of weighings, one of control days and one
 * of weight clusters, as far as the scale has them. Each begins with the calf and its daily gain.
 */
import {
  faArrowTrendUp,
  faHashtag,
  faLayerGroup,
  faTag,
  faWeightScale,
} from '@fortawesome/free-solid-svg-icons';
import type { DataproviderConfig } from '../../../areas/weighing/weighing-records';
import { labelKey } from '../../../core/format/label-keys';
import { isSet, numberOf } from '../../../core/values';
import type {
  ColumnIcon,
  ColumnPage,
  ColumnType,
  FieldOf,
  ListColumn,
} from '../../../widgets/table-header/columns';
import type { Bounds, Figures, Words } from '../figures';
import { clusterCell, controlCell, weighingCell, type CalfRow, type CellPart } from './calf-rows';

type Column = ListColumn<CalfRow>;
type Field = FieldOf<CalfRow>;

/** What a scale has to show. */
export interface Shape {
  /** Columns of weighings. */
  weighings: number;
  /** Ages in days; nothing where the scale does not look at them. */
  controlDays?: readonly number[];
  clusters?: readonly Bounds[];
}

/** The ages of the scale's settings, each once, in the order of the settings. */
export function controlDaysOf({ data = {} }: DataproviderConfig): number[] {
  const days = Array.from({ length: 10 }, (_, at) => {
    const [active, age] = [data[`v_Control${at}_active`], data[`v_Control${at}_age`]];
    const isValid = isSet(numberOf(active?.valid)) && isSet(numberOf(age?.valid));
    return isValid ? numberOf(age?.value) : undefined;
  });
  return [...new Set(days.filter((day): day is number => Boolean(day)))];
}

// Columns

const calf: Column = {
  name: 'iso',
  label: 'id',
  icon: faTag,
  align: 'start',
  sort: 'iso_sort_filter',
  width: 150,
  always_visible: true,
  filter_type: 'ear_tag',
  filter_key: 'iso_visible_value',
  filter_order: 0,
  write: ({ iso_visible_value }) => iso_visible_value,
};

/** On wide windows they stay while the others scroll. */
function fixedColumns(windowWidth: number, figures: Figures): readonly Column[] {
  return [
    calf,
    {
      name: 'birth',
      label: 'birth',
      icon: 'calendar',
      align: 'start',
      sort: 'birth',
      width: 110,
      always_visible: windowWidth >= 1400,
      filter_type: 'date',
      filter_key: 'birth_filter',
      filter_order: 3,
      write: ({ birth }) => figures.date(birth) || ' - ',
    },
    {
      name: 'increase_column',
      label: 'daily_increase',
      icon: faArrowTrendUp,
      align: 'center',
      sort: 'increase_sort',
      figures: 0,
      width: 100,
      always_visible: windowWidth >= 1500,
      filter_type: 'number',
      filter_key: 'increase_filter',
      filter_order: 4,
      write: ({ increase_sort }) =>
        increase_sort ? `∅ ${figures.shownGainText(increase_sort)}` : '',
    },
  ];
}

const writeParts = (parts: readonly CellPart[]) =>
  parts.map(({ text, difference }) => text + (difference?.text ?? '')).join(' ');

const weighingShares = [7, 7, 8] as const;

const iconOf = (
  icon: ColumnIcon['icon'],
  sort: Field,
  tooltip: string,
  more: Partial<ColumnIcon<Field>> = {},
): ColumnIcon<Field> => ({ icon, sort, tooltip, sort_type: 'number', ...more });

function weighingColumn(number: number, { converters, figures }: Words): Column {
  const isFirst = number === 1;
  const titled = (key: 'weighing' | 'weighing_weight' | 'weighing_dwg') =>
    converters.getExtLabel(key, number);
  const icons = [
    iconOf(faHashtag, `weighing_${number}_age_sort`, titled('weighing'), {
      text: `${number}`,
      title: titled('weighing'),
    }),
    iconOf(faWeightScale, `weighing_${number}_weight_sort`, titled('weighing_weight'), {
      title: converters.getLabel('weight'),
    }),
    iconOf(faArrowTrendUp, `weighing_${number}_dwg_sort`, titled('weighing_dwg'), {
      title: converters.getLabel('dwg'),
    }),
  ];
  return {
    name: `weighings_${number}`,
    text: titled('weighing'),
    icon: faWeightScale,
    width: isFirst ? 160 : 240,
    needs: isFirst ? 160 : 170,
    align: 'start',
    border_left: true,
    breaks: 'between_words',
    filter_type: 'number',
    write: (row) => writeParts(weighingCell(row, number, figures)),
    icons: isFirst
      ? icons.slice(0, 2)
      : icons.map((icon, at) => ({ ...icon, share: weighingShares[at] })),
  };
}

/** The day, the weight with what others weigh, and the gain. */
const controlShares = [10, 16, 9] as const;

function controlColumn(day: number, at: number, { converters, figures }: Words): Column {
  const titled = (key: 'control_day' | 'control_day_weight' | 'control_day_dwg') =>
    converters.getExtLabel(key, at + 1);
  const name = converters.getLabel(labelKey(`v_Control${at + 1}_active`));
  return {
    name: `controlday_${at}`,
    text: `${name} (${converters.getLabel('day')} ${day})`,
    icon: 'checks',
    width: 340,
    needs: 170,
    breaks: 'between_words',
    align: 'left',
    border_left: true,
    control_day: day,
    filter_type: 'string',
    write: (row) => writeParts(controlCell(row, day, figures)),
    icons: [
      iconOf('checks', `control_${day}_time_sort`, titled('control_day'), {
        share: controlShares[0],
      }),
      iconOf(faWeightScale, `control_${day}_weight_sort`, titled('control_day_weight'), {
        title: converters.getLabel('weight'),
        share: controlShares[1],
      }),
      iconOf(faArrowTrendUp, `control_${day}_weight_dwg_sort`, titled('control_day_dwg'), {
        title: converters.getLabel('dwg'),
        share: controlShares[2],
      }),
    ],
  };
}

const clusterName = (at: number, bounds: Bounds, { converters, figures }: Words) =>
  converters.getLabel(labelKey(`cluster_${at + 1}`)) + figures.bounds(bounds);

function clusterColumn(bounds: Bounds, at: number, words: Words): Column {
  const { converters, figures } = words;
  const [lower, upper] = bounds;
  const text = clusterName(at, bounds, words);
  const icons = [
    iconOf(faLayerGroup, `cluster_${at}_time_sort`, text, { share: 4 }),
    iconOf(faWeightScale, `cluster_${at}_weight_sort`, `${text} ${converters.getLabel('weight')}`, {
      title: converters.getLabel('weight'),
      share: 3,
    }),
    iconOf(faArrowTrendUp, `cluster_${at}_dwg_sort`, `${text} ${converters.getLabel('dwg')}`, {
      title: converters.getLabel('dwg'),
      share: 3,
    }),
  ];
  return {
    name: `cluster_${at}`,
    text,
    icon: faLayerGroup,
    align: 'left',
    border_left: true,
    width: at === 0 ? 200 : 270,
    needs: 170,
    breaks: 'between_words',
    filter_type: 'string',
    write: (row) => writeParts(clusterCell(row, at, figures)),
    cluster_0: figures.weight(lower),
    cluster_1: figures.weight(upper),
    icons: at === 0 ? icons.slice(0, 2).map((icon) => ({ ...icon, share: 1 })) : icons,
  };
}

const hasBoth = ([lower, upper]: Bounds) => lower !== undefined && upper !== undefined;

export function calfPages(
  { weighings, controlDays, clusters }: Shape,
  windowWidth: number,
  words: Words,
): ColumnPage<CalfRow>[] {
  const numbers = Array.from({ length: weighings }, (_, at) => at + 1);
  const pages = [
    numbers.map((number) => weighingColumn(number, words)),
    controlDays?.map((day, at) => controlColumn(day, at, words)),
    clusters?.flatMap((bounds, at) => (hasBoth(bounds) ? [clusterColumn(bounds, at, words)] : [])),
  ];
  const fixed = fixedColumns(windowWidth, words.figures);
  return pages.flatMap((own) => (own ? [{ columns: [...fixed, ...own] }] : []));
}

/** What stands in the cells of a column, one part below each icon of its head. */
export interface CellGroup {
  column: string;
  shares: readonly number[];
  /** A dash stands for a calf without any. */
  isNamedEmpty?: true;
  parts: (row: CalfRow) => readonly CellPart[];
}

export function cellGroups(
  { weighings, controlDays = [], clusters = [] }: Shape,
  figures: Figures,
  dateFormat: string,
): CellGroup[] {
  return [
    ...Array.from({ length: weighings }, (_, at) => ({
      column: `weighings_${at + 1}`,
      shares: at === 0 ? [1, 1] : weighingShares,
      parts: (row: CalfRow) => weighingCell(row, at + 1, figures),
    })),
    ...controlDays.map((day, at) => ({
      column: `controlday_${at}`,
      shares: controlShares,
      isNamedEmpty: true as const,
      parts: (row: CalfRow) => controlCell(row, day, figures, dateFormat),
    })),
    ...clusters.map((_, at) => ({
      column: `cluster_${at}`,
      shares: at === 0 ? [1, 1] : [4, 3, 3],
      isNamedEmpty: true as const,
      parts: (row: CalfRow) => clusterCell(row, at, figures),
    })),
  ];
}

// Filters

/**
 * All fields that calves can be filtered by. A saved filter may name any of them; on offer are those of
 * the page that one looks at.
 */
export function filterFields(shape: Shape, page: number, words: Words): Column[] {
  const { weighings, controlDays, clusters } = shape;
  const { converters } = words;
  const field = (name: string, text: string, filter_type: ColumnType, filter_key: Field) => ({
    name,
    text,
    filter_type,
    filter_key,
    width: 0,
  });
  const ofWeighings = Array.from({ length: weighings }, (_, at) => at + 1).flatMap((n) => [
    field(
      `weighings_weighing_age_filter${n}`,
      converters.getExtLabel('weighing', n),
      'date',
      `weighing_${n}_age_filter`,
    ),
    field(
      `weighings_weighing_weight_${n}`,
      converters.getExtLabel('weighing_weight', n),
      'number',
      `weighing_${n}_weight_sort`,
    ),
    ...(n > 1
      ? [
          field(
            `weighings_weighing_dwg_${n}`,
            converters.getExtLabel('weighing_dwg', n),
            'number',
            `weighing_${n}_dwg_sort`,
          ),
        ]
      : []),
  ]);
  const ofControlDays = controlDays?.flatMap((day, at) => [
    field(
      `controlday_filter_date${day}`,
      converters.getExtLabel('control_day', day),
      'date',
      `control_${day}_time_filter`,
    ),
    field(
      `controlday_weight_${day}`,
      converters.getExtLabel('control_day_weight', day),
      'number',
      `control_${day}_weight_sort`,
    ),
    ...(at > 0
      ? [
          field(
            `controlday_dwg_${day}`,
            converters.getExtLabel('control_day_dwg', day),
            'number',
            `control_${day}_weight_dwg_sort`,
          ),
        ]
      : []),
  ]);
  const ofClusters = clusters?.flatMap((bounds, at) => {
    const name = clusterName(at, bounds, words);
    return [
      field(
        `cluster_filter_date${at}`,
        `${name} ${converters.getLabel('moment')}`,
        'date',
        `cluster_${at}_time_filter`,
      ),
      field(
        `cluster_filter_${at}`,
        `${name} ${converters.getLabel('weight')}`,
        'number',
        `cluster_${at}_weight_sort`,
      ),
    ];
  });
  const lists = [ofWeighings, ofControlDays, ofClusters].filter((list) => list !== undefined);
  return [
    ...fixedColumns(0, words.figures),
    ...lists.flatMap((list, at) =>
      list.map((field, place) => (at === page ? { ...field, filter_order: 5 + place } : field)),
    ),
  ];
}
