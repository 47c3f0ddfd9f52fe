/** The cells of the calf list that a farmer looks at first: a short value, and whether it is well. */
import type { IconName } from '../../../controls/icon/icons';
import type { Converters } from '../../../core/format/converters';
import { intOf, isSet } from '../../../core/values';
import type { CalfRow } from './calf-row';
import { day, hoursAndMinutes, waitText } from './row-times';

export interface CellBox {
  text: string;
  kind?: 'good' | 'bad';
  icon?: IconName;
}

const boxes: Record<string, (row: CalfRow, converters: Converters) => CellBox | undefined> = {
  next_right: ({ next_right, CALF_STATUS_AGING, has_right }, converters) =>
    rightBox(waitText(next_right, intOf(CALF_STATUS_AGING) === 1), has_right, converters),

  next_right_concentrate(row, converters) {
    const isAging = isSet(Number(row.CALF_STATUS_AGING ?? 0));
    const hasRight = isSet(Number(row.CALF_STATUS_HAS_CONCENTRATE_RIGHT ?? 0));
    return rightBox(waitText(row.next_right_concentrate, isAging), hasRight, converters);
  },

  last_visit({ last_visit_timestamp: since, last_visit_time, alarm }, converters) {
    if (!since) return undefined;
    const text =
      since > day
        ? String(converters.calcDateTime(last_visit_time ?? 0, 'shorterdate') || '')
        : `${hoursAndMinutes(since)} ${converters.getLabel('h')}`;
    return alarmBox(text, alarm?.last_visit);
  },

  speeds_alarm: ({ speeds_alarm, alarm }, converters) =>
    speeds_alarm === undefined
      ? { text: '', icon: 'waiting' }
      : alarmBox(`${speeds_alarm} ${converters.getLabel('percent')}`, alarm?.speed),

  brk: ({ break: brk, alarm }) =>
    brk && alarm?.brk ? alarmBox(String(brk), alarm.brk) : undefined,

  alarm_days_length: ({ alarm_days_length: days }) =>
    days === undefined ? undefined : { text: String(days) },
};

export const boxColumns = Object.keys(boxes);

export function boxOf(row: CalfRow, column: string, converters: Converters): CellBox | undefined {
  return boxes[column]?.(row, converters);
}

function rightBox(wait: string, hasRight: boolean, converters: Converters): CellBox | undefined {
  if (!wait) return undefined;
  const text = `${wait} ${converters.getLabel('h')}`;
  return hasRight ? { text, kind: 'good', icon: 'check' } : { text };
}

function alarmBox(text: string, alarm?: { state: number }): CellBox {
  return alarm?.state === 1 ? { text, kind: 'bad', icon: 'warning' } : { text };
}
