/** What the app asks about the boxes that milk taxis feed, and what it changes there. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { intOf, recordOf, textOf } from '../../core/values';

export interface EarTagForBox {
  taxi_id: string;
  box_number: number | string;
  /** Ear tag as 15 digits. */
  life_id: string;
}

/** The farm server that holds the box is named where the app reaches several. */
export const setPvn4LifeId = (data: EarTagForBox, velmora: string | undefined): Command => ({
  message: { cmd: 'SET_pvn4_life_id', data, velmora },
  isDone: ({ answer }) => answer === 'SUCCESS',
});

export interface EarTagInBox {
  taxi_id?: string;
  box_id?: number | string;
  life_id: string;
}

export const deletePvn4LifeId = (data: EarTagInBox, velmora: string | undefined): Command => ({
  message: { cmd: 'DELETE_pvn4_life_id', data, velmora },
  isDone: saysNoError,
});

/** A box that may be given an ear tag. */
export interface LomSelectionBox {
  box_nr: number;
  taxi_id: string;
  /** 0: deactivated, 1: inactive, 2: active, 9: every calf in it has an ear tag. */
  status: number;
  velmora?: string;
}

function readBox(value: unknown): LomSelectionBox[] {
  const { box_nr, taxi_id, status, velmora } = recordOf(value);
  const [number, taxi] = [intOf(box_nr), textOf(taxi_id)];
  if (number === undefined || taxi === undefined) return [];
  const box = { box_nr: number, taxi_id: taxi, status: intOf(status) ?? 2 };
  return [{ ...box, velmora: textOf(velmora) }];
}

/** Of one farm server; on the farm's own network there is only one. */
export const getAllPvn4BoxesForLomSelection = (velmora?: string): Command<LomSelectionBox[]> => ({
  message: { cmd: 'GET_all_pvn4_boxes_for_lom_selection', velmora },
  isDone: ({ data }) => Array.isArray(data),
  read: (data) => (data as unknown[]).flatMap(readBox),
});
