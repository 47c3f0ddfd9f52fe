/** What is asked and changed in the list of boxes. Each box is its taxi's, and each taxi its server's. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';

/** They go into the store. */
export const getPvn4Boxes = (velmora: string | undefined): Command => ({
  message: { cmd: 'GET_pvn4_boxes', velmora },
  isDone: saysNoError,
});
