/** What the calves in the boxes have left of their last milk, which users enter box by box. */
import type { Command } from '../../core/transport/ask';
import { intOf, listOf, numberOf, recordOf, textOf, timeOf } from '../../core/values';
import { idOf } from './box-records';

export interface BoxWithoutRemainder {
  box_id: number | string;
  /** The dosing that the amount is for. */
  dosing_id?: number | string;
  taxi_id: string;
  box_number?: number;
  last_dosing_timestamp?: number;
  /** ml; nothing until somebody has entered it. */
  remaining_amount?: number;
  velmora?: string;
}

export interface RemainderQuestion {
  user_id?: number;
  /** Whether each feeding counts for itself. */
  rest_feeding_state: string;
}

/** All that one farm server misses. */
export interface MissingRemainders {
  velmora?: string;
  boxes: readonly BoxWithoutRemainder[];
}

function readBox(value: unknown, velmora: string | undefined): BoxWithoutRemainder[] {
  const box = recordOf(value);
  const [box_id, taxi_id] = [idOf(box['box_id']), textOf(box['taxi_id'])];
  if (box_id === undefined || !taxi_id) return [];
  return [
    {
      box_id,
      taxi_id,
      velmora,
      dosing_id: idOf(box['dosing_id']),
      box_number: intOf(box['box_number']),
      last_dosing_timestamp: timeOf(box['last_dosing_timestamp']),
      remaining_amount: numberOf(box['remaining_amount']),
    },
  ];
}

/** Of one farm server; on the farm's own network there is only one, which nobody names. */
export const getBoxesWithoutRemainder = (
  data: RemainderQuestion,
  velmora?: string,
): Command<MissingRemainders> => ({
  message: {
    cmd: 'GET_pvn4_boxes_without_remaining_amount',
    data,
    ...(velmora && { velmora }),
  },
  isDone: ({ data }) => Array.isArray(recordOf(data)['boxes_without_remaining_amount']),
  read(data, reply) {
    const server = velmora ?? reply.velmora;
    const boxes = listOf(recordOf(data)['boxes_without_remaining_amount']);
    return { velmora: server, boxes: boxes.flatMap((box) => readBox(box, server)) };
  },
});

export const setRemainingAmount = (
  { box_id, dosing_id, velmora }: BoxWithoutRemainder,
  remaining_amount: number,
): Command => ({
  message: {
    cmd: 'SET_pvn4_remaining_amount',
    data: { box_id, dosing_id, remaining_amount },
    velmora,
  },
  isDone: ({ answer }) => answer === 'SUCCESS',
});
