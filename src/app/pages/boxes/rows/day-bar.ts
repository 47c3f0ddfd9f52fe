/** What the calves of a box had to drink on one day, as a bar with its two amounts. */
import type { Box } from '../../../areas/boxes/box-records';

/** Amounts are in ml and nothing where the taxi told none; widths are whole percents of the target. */
export interface BoxDayBar {
  /** Confirmed and not confirmed together. */
  consumed?: number;
  amount_target?: number;
  /** Drunk and confirmed. */
  width_green: number;
  /** Given, and not confirmed yet. */
  width_yellow: number;
  /** Still to come today. */
  width_grey: number;
  /** Left or missed. */
  width_red: number;
}

export type Day = '' | '_yesterday';

export function dayBarOf(box: Box, day: Day): BoxDayBar | undefined {
  const given = box[`amount_consumed${day}`];
  const validated = box[`amount_consumed_validated${day}`];
  const remaining = box[`amount_remaining${day}`];
  const amount_target = box[`amount_target${day}`];
  if ([given, validated, remaining, amount_target].every((amount) => amount === undefined)) {
    return undefined;
  }
  const left = remaining ?? 0;
  const confirmed = (validated ?? 0) - left;
  // What was left counts first against what is confirmed.
  const open = given === undefined ? undefined : Math.max(given + Math.min(confirmed, 0), 0);
  const drunk = Math.max(confirmed, 0);
  const consumed = open === undefined ? undefined : open + drunk;

  const widthOf = (amount = NaN) => Math.round((amount / (amount_target ?? NaN)) * 100);
  const isToday = day === '';
  const rest = (amount_target ?? NaN) - (consumed ?? NaN);
  const widths = {
    width_green: widthOf(drunk),
    width_yellow: widthOf(open),
    width_grey: isToday ? widthOf(rest - left) : 0,
    width_red: widthOf(isToday ? left : rest),
  };
  // Without a target nobody knows how much is enough.
  if (isToday && Object.values(widths).every(Number.isNaN)) widths.width_yellow = 100;
  for (const name of ['width_green', 'width_yellow'] as const) {
    if (widths[name] > 100) Object.assign(widths, { [name]: 100, width_red: 0 });
  }
  return { consumed, amount_target, ...drawable(widths) };
}

/** From the left, as far as the bar reaches; an unknown width is none. */
function drawable(widths: Omit<BoxDayBar, 'consumed' | 'amount_target'>) {
  let room = 100;
  const take = (width: number) => {
    const taken = Math.min(Math.max(width || 0, 0), room);
    room -= taken;
    return taken;
  };
  return {
    width_green: take(widths.width_green),
    width_yellow: take(widths.width_yellow),
    width_grey: take(widths.width_grey),
    width_red: take(widths.width_red),
  };
}
