import type { Command } from '../../core/transport/ask';
import { saysNoError, type ServerMessage } from '../../core/transport/protocol';
import { intOf } from '../../core/values';

/** A reply that says nothing of how it went is a success. */
const isDone = (reply: ServerMessage) =>
  saysNoError(reply) &&
  (reply.mqtt_return === undefined || reply.mqtt_return === null || intOf(reply.mqtt_return) === 0);

const weighingEdit = (pj: string, action: string, data: unknown): Command => ({
  message: { cmd: 'pj_api:weighing_edit', pj, data: { data, action } },
  isDone,
});

/** `pj` is the scale's MAC, or "CLOUD". */
export const editWeighing = (pj: string, weighing: object): Command =>
  weighingEdit(pj, 'edit_entry', weighing);

/** By the `cloud_id` of a weighing in the cloud, else by its `id`. */
export const deleteWeighing = (pj: string, id: number | string): Command =>
  weighingEdit(pj, 'delete_list', [id]);

/** For whoever waits in vain: the farm tells it by itself. */
export const listWeighing = (pj: string): Command => ({
  message: { cmd: 'pj_api:list_weighing', pj },
  isDone,
});

/** Likewise the calves that it has weighed, all at once. */
export const listAnalysedCalves = (pj: string): Command => ({
  message: { cmd: 'pj_analyse:list_calves_analysed', pj },
  isDone,
  timeout: 10000,
});

/** Likewise what it makes of them, month by month. */
export const getWeighingAnalysis = (pj: string): Command => ({
  message: { cmd: 'pj_analyse:weighing_analyse', pj },
  isDone,
});

/** Whether the cloud keeps weighings of this farm, and how it looks at them. */
export const getCloudProvider = (): Command => ({
  message: { cmd: 'dataprovider:config', pj: 'CLOUD' },
  isDone,
});
