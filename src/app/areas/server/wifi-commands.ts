/** The Wi-Fi networks around the farm server. */
import type { Command } from '../../core/transport/ask';
import { bringsList, saysNoError, type CommandMessage } from '../../core/transport/protocol';
import { isRecord, listOf, numberOf, textOf } from '../../core/values';
import type { ServerAddress } from './addressing';

export interface WlanScanResult {
  readonly ssid: string;
  /** What the server knows of it; a network that it has never joined has none. */
  readonly pw: string;
  /** Signal strength. */
  readonly percent?: number;
  /** The server refuses to forget what it does not know. */
  readonly canBeForgotten: boolean;
}

/** The strongest first; those that tell no strength last. */
export const readNetworks = (data: unknown): WlanScanResult[] =>
  listOf(data)
    .filter(isRecord)
    .map(({ ssid, pw, percent, visibility }) => ({
      ssid: textOf(ssid) ?? '',
      pw: textOf(pw) ?? '',
      percent: numberOf(percent),
      canBeForgotten: visibility !== 'hidden' && Boolean(pw),
    }))
    .sort((a, b) => (b.percent ?? -1) - (a.percent ?? -1));

export const getNetworks = ({ velmora }: ServerAddress): Command<WlanScanResult[]> => ({
  message: { cmd: 'GET_WLAN_SCAN_RESULTS', velmora },
  isDone: bringsList,
  read: readNetworks,
});

/** Nobody answers it: the server tells its state, and the new list once it has one. */
export const scanNetworks = ({ velmora }: ServerAddress): CommandMessage => ({
  cmd: 'SCAN_WLAN',
  velmora,
});

export const forgetNetwork = ({ velmora }: ServerAddress, ssid: string): Command => ({
  message: { cmd: 'DELETE_WLAN', data: ssid, velmora },
  isDone: saysNoError,
});
