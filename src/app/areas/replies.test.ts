import { expect, test } from 'vitest';
import type { Command } from '../core/transport/ask';
import { saysDone } from '../core/transport/protocol';
import { deleteCalendarNote, setCalendarNote } from './calendar/calendar-commands';
import {
  createSystemBackup,
  getSystemBackups,
  getTaxiBackups,
  restoreSystemBackup,
} from './server/backup-commands';
import { setClock } from './server/clock-commands';
import { getInternet, setInternet } from './server/internet-commands';
import { getNetworkSettings, getNetworkState, setNetworkSettings } from './server/network-commands';
import { setUpdateStage } from './server/update-commands';
import { forgetNetwork, getNetworks } from './server/wifi-commands';
import { confirmAllSyncStates, confirmSyncState } from './taxis/taxi-commands';
import {
  deleteAlarmSetting,
  deleteTaxiEvent,
  setAlarmSetting,
  setTaxiEvent,
} from './taxis/taxi-rules-commands';
import {
  deleteDosingLevel,
  setDosingLevel,
  setTaxiCurve,
  setTaxiTimer,
  type TimerSettings,
} from './taxis/taxi-settings-commands';

const event = { label: '', velmora_label: '', active: 0, attention: 0 } as const;
const rule = { name: '', type: '', subtype: '', number: 0 };

/** Farm servers name no word for success, or one. */
test.each([
  createSystemBackup({}),
  restoreSystemBackup({}, { timestamp: '1', file: '', size: 0 }),
  setClock({ datetime: {}, timezone: {}, v_ntp: {} }),
  setInternet({}),
  setNetworkSettings({}, 'v_eth0', {}),
  setUpdateStage({}, 'stable'),
  forgetNetwork({}, 'Guests'),
  setCalendarNote(0, 'Vet'),
  deleteCalendarNote({ unique_identifier: '', start_timestamp: 0, calendar_note_id: 1 }) as Command,
  confirmSyncState({ velmora: '', sync_state_id: 1 }),
  confirmAllSyncStates(),
  setTaxiEvent({}, event),
  deleteTaxiEvent({}, event),
  setAlarmSetting({}, rule),
  deleteAlarmSetting({}, rule),
  setDosingLevel({}, { level: 500 }),
  deleteDosingLevel({}, { dosing_level_id: 1 }),
  setTaxiCurve({}, { curve_number: 1, curve: [], received: {} }),
  setTaxiTimer({}, {} as TimerSettings),
  getInternet(),
  getNetworkSettings({}),
  getNetworkState({}),
])('$message.cmd is refused only by a word', ({ message: { cmd }, isDone = saysDone }) => {
  const data = cmd.startsWith('GET_') ? {} : undefined;
  expect(isDone({ cmd, data })).toBe(true);
  expect(isDone({ cmd, data, message: 'SUCCESS' })).toBe(true);
  expect(isDone({ cmd, message: 'ERROR' })).toBe(false);
});

test.each([getSystemBackups({}), getTaxiBackups({}), getNetworks({})])(
  '$message.cmd is answered without a list where there is none',
  ({ message: { cmd }, isDone = saysDone }) => {
    expect(isDone({ cmd })).toBe(true);
    expect(isDone({ cmd, message: 'SUCCESS' })).toBe(true);
    expect(isDone({ cmd, message: 'ERROR' })).toBe(false);
  },
);
