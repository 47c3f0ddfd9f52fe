/** The display of a machine, seen through the relay. */
import type { Command } from '../../core/transport/ask';
import { recordOf, textOf } from '../../core/values';

/** They open one session: the picture with its keys, and the channel that tells of the lamps. */
export interface DisplayTokens {
  readonly vnc_request_token: string;
  readonly cc_request_token: string;
}

function readTokens(data: unknown): DisplayTokens {
  const { vnc_request_token, cc_request_token } = recordOf(data);
  const [vnc, cc] = [textOf(vnc_request_token), textOf(cc_request_token)];
  if (!vnc || !cc) throw new Error('A token is missing.');
  return { vnc_request_token: vnc, cc_request_token: cc };
}

export const requestDisplay = (device_mac: string): Command<DisplayTokens> => ({
  message: { cmd: 'REQUEST_VNC_TOKEN', device_mac },
  read: readTokens,
});
