/**
 * What is asked and changed where many boxes are concerned: boxes out of use, merged ones, and the
 * archive. Each server knows those of its own taxis, and is named where the app reaches several.
 */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { intOf, isRecord, listOf, textOf, type UnknownRecord } from '../../core/values';
import { readBoxDetail, type BoxDetail } from './box-detail';
import type { Box } from './box-records';

/** A box that no taxi feeds. Whatever else its server says of it goes back as it came. */
export interface InactiveBox extends UnknownRecord {
  taxi_id: string;
  box_nr: number;
  velmora?: string;
}

export const getInactiveBoxes = (velmora?: string): Command<InactiveBox[]> => ({
  message: { cmd: 'GET_inactive_boxes', velmora },
  isDone: saysNoError,
  read: (data, reply) =>
    listOf(data)
      .filter(isRecord)
      .flatMap((box) => {
        const [taxi_id, box_nr] = [textOf(box['taxi_id']), intOf(box['box_nr'])];
        if (!taxi_id || box_nr === undefined) return [];
        return [{ ...box, taxi_id, box_nr, velmora: textOf(box['velmora']) ?? reply.velmora }];
      }),
});

/** All of one server. The boxes then come by themselves. */
export const setActivatePvn4Boxes = (
  velmora: string | undefined,
  data: readonly InactiveBox[],
): Command => ({
  message: { cmd: 'SET_activate_pvn4_boxes', velmora, data },
  isDone: saysNoError,
});

/** All calves come into one box, which is among the merged ones. */
export const setMergePvn4Boxes = (merge_box: Box, merge_boxes: readonly Box[]): Command => ({
  message: {
    cmd: 'SET_merge_pvn4_boxes',
    velmora: merge_box.velmora,
    data: { merge_box, merge_boxes },
  },
  isDone: saysNoError,
});

/** The rows follow by themselves. */
export const getArchiveBoxes = (velmora?: string): Command => ({
  message: { cmd: 'GET_archive_boxes', velmora },
});

export const getArchiveBox = (
  box_archiv_filename: string,
  velmora: string | undefined,
): Command<BoxDetail> => ({
  message: { cmd: 'GET_archive_box', velmora, data: { box_archiv_filename } },
  isDone: ({ data }) => isRecord(data),
  read: readBoxDetail,
});
