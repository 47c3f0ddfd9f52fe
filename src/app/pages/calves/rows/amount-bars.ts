/** How much of its day's amount a calf has had, as a bar with its two numbers. */
import type { Converters } from '../../../core/format/converters';
import type { CalfRow } from './calf-row';

export interface AmountBar {
  /** As people write them, in the farm's unit. */
  consumed: string;
  amount: string;
  /** Percent of the bar. */
  width: number;
  /** At its end: what the calf can no longer drink today. */
  lost: number;
  /** The calf has drunk too little. */
  isAlarm: boolean;
}

interface Source {
  isFinished?: (row: CalfRow) => boolean;
  consumed: 'day_consumed' | 'prev_day_consumed' | `${'' | 'prev_'}day_consumed_concentrate`;
  amount: 'day_amount' | 'prev_day_amount' | `${'' | 'prev_'}day_amount_concentrate`;
  width: 'width_consumed' | `width_consumed${'_yesterday' | ''}${'_concentrate' | ''}`;
  decimals: number;
}

const sources: Record<string, Source> = {
  width_consumed: {
    isFinished: ({ today_finish }) => today_finish,
    consumed: 'day_consumed',
    amount: 'day_amount',
    width: 'width_consumed',
    decimals: 1,
  },
  width_consumed_yesterday: {
    isFinished: ({ yesterday_finish }) => yesterday_finish,
    consumed: 'prev_day_consumed',
    amount: 'prev_day_amount',
    width: 'width_consumed_yesterday',
    decimals: 1,
  },
  width_consumed_concentrate: {
    consumed: 'day_consumed_concentrate',
    amount: 'day_amount_concentrate',
    width: 'width_consumed_concentrate',
    decimals: 2,
  },
  width_consumed_yesterday_concentrate: {
    consumed: 'prev_day_consumed_concentrate',
    amount: 'prev_day_amount_concentrate',
    width: 'width_consumed_yesterday_concentrate',
    decimals: 2,
  },
};

export const barColumns = Object.keys(sources);

/**
 * "finished" for a calf that is no longer fed, "untold" while its feeder is silent since a day before;
 * nothing where the feeder tells no amounts.
 */
export function barOf(
  row: CalfRow,
  column: string,
  converters: Converters,
): AmountBar | 'finished' | 'untold' | undefined {
  const source = sources[column];
  if (!source) return undefined;
  if (source.isFinished?.(row)) return 'finished';
  const consumed = row[source.consumed];
  const amount = row[source.amount];
  if (consumed === undefined || amount === undefined) return row.isOfPast ? 'untold' : undefined;
  if (Number.isNaN(consumed) || Number.isNaN(amount)) return undefined;
  // Without a visit there is nothing to tell of yesterday.
  if (column === 'width_consumed_yesterday' && !(consumed && amount)) return undefined;
  const write = (value: number) =>
    converters.writeDecimals(converters.numberToFloatStr(value, source.decimals));
  return {
    consumed: write(consumed),
    amount: write(amount),
    width: Math.min(row[source.width] ?? 0, 100),
    lost: column === 'width_consumed' ? Math.min(row.width_impossible_amount, 100) : 0,
    isAlarm: column.endsWith('concentrate') ? false : row.alert_amount_state === 1,
  };
}
