/** What the app asks for after every login and every change of farm. */
import type { CommandMessage } from './protocol';

/** The devices' own requests follow when they are known. */
export const farmRequests = (isLocal: boolean): CommandMessage[] =>
  [
    ...(isLocal ? ['GET_INTERNET'] : []),
    'GET_DEVICES',
    'GET_CDM_SERVER_STATES',
    'GET_NOTIFICATIONS',
    ...(isLocal ? milkTaxiCommands : []),
  ].map((cmd) => ({ cmd }));

/** A farm server answers these for all its milk taxis; the cloud is asked for each one. */
const milkTaxiCommands = [
  'GET_pvn4_boxes',
  'GET_pvn4_sync_states',
  'GET_pvn4_last_boxes_events',
  'GET_pvn4_processes',
  'GET_pvn4_swget',
];
