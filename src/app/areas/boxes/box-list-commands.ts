/** What is asked and changed in the list of boxes. Each box is its taxi's, and each taxi its server's. */
import { isRecent, whether } from '../../core/transport/arrivals';
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { isRecord } from '../../core/values';
import { readBoxDetail, type BoxDetail } from './box-detail';
import type { TaxiEventDefinition } from '../taxis/taxi-rules-commands';
import type { Box } from './box-records';

/** They go into the store. */
export const getPvn4Boxes = (velmora: string | undefined): Command => ({
  message: { cmd: 'GET_pvn4_boxes', velmora },
  isDone: saysNoError,
});

export const getPvn4Box = ({ box_id, velmora }: Box): Command<BoxDetail> => ({
  message: { cmd: 'GET_pvn4_box', velmora, data: { box_id } },
  isDone: ({ data }) => isRecord(data),
  read: readBoxDetail,
});

/** To the taxi of the box, by way of its server. */
const to = ({ taxi_id, velmora }: Box) => ({ pvn4_taxi_id: taxi_id, velmora });

/** The age says when its calves were born, and tags that were taken off go along as such. */
export const setPvn4Box = (box: Box): Command => {
  const { box_id, box_number, taxi_id, number, buckets, curve, age, life_ids } = box;
  const data = { box_id, box_number, taxi_id, number, buckets, curve, age, life_ids };
  return { message: { cmd: 'SET_pvn4_box', ...to(box), data }, isDone: saysNoError };
};

/** The box tells what was noted there by its text alone. */
const isNoted = (box: Box, text: string) =>
  whether(getPvn4Box(box), ({ events_and_notes }) =>
    events_and_notes.some(({ label, timestamp }) => label === text && isRecent(timestamp)),
  );

export const setPvn4BoxEvent = (
  box: Box,
  { event_id, label }: Pick<TaxiEventDefinition, 'event_id' | 'label'>,
): Command => ({
  message: { cmd: 'SET_pvn4_box_event', ...to(box), data: { box_id: box.box_id, event_id } },
  arrived: isNoted(box, label),
});

export const setPvn4BoxNote = (box: Box, note: string): Command => {
  const { box_id, taxi_id } = box;
  return {
    message: { cmd: 'SET_pvn4_box_note', ...to(box), data: { box_id, note, taxi_id } },
    arrived: isNoted(box, note),
  };
};

/** It leaves the list when its server says so. */
export const setDeactivatePvn4Box = (box: Box): Command => {
  const { box_number, taxi_id } = box;
  const message = { cmd: 'SET_deactivate_pvn4_box', ...to(box), data: { taxi_id, box_number } };
  return { message, isDone: saysNoError };
};
