import { expect, test } from 'vitest';
import { saysDone } from '../../core/transport/protocol';
import { createSystemBackup, restoreSystemBackup } from './backup-commands';
import { setClock } from './clock-commands';
import { getInternet, setInternet } from './internet-commands';
import { getNetworkSettings, getNetworkState, setNetworkSettings } from './network-commands';
import { setUpdateStage } from './update-commands';
import { forgetNetwork } from './wifi-commands';

/** Farm servers name no word for success, or one. */
test.each([
  createSystemBackup({}),
  restoreSystemBackup({}, { timestamp: '1', file: '', size: 0 }),
  setClock({ datetime: {}, timezone: {}, v_ntp: {} }),
  setInternet({}),
  setNetworkSettings({}, 'v_eth0', {}),
  setUpdateStage({}, 'stable'),
  forgetNetwork({}, 'Guests'),
  getInternet(),
  getNetworkSettings({}),
  getNetworkState({}),
])('$message.cmd is refused only by a word', ({ message: { cmd }, isDone = saysDone }) => {
  const data = cmd.startsWith('GET_') ? {} : undefined;
  expect(isDone({ cmd, data })).toBe(true);
  expect(isDone({ cmd, data, message: 'SUCCESS' })).toBe(true);
  expect(isDone({ cmd, message: 'ERROR' })).toBe(false);
});
