import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const noon = Date.UTC(2026, 5, 10, 10);
let farm: Farm;
const begin = () => (farm = new Farm({ now: () => noon, timezone: 'Europe/Berlin' }));
afterEach(() => farm.stop());

const installOf = (message: Message) =>
  recordOf(recordOf(recordOf(message['data'])['update'])['install']);

async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) {
    farm.advance(1);
    await quiet();
  }
}

test('an update tells its steps, and the server is gone while it restarts', async () => {
  begin();
  const near = await logIn(farm);
  const far = await logIn(farm, 'cloud');
  const [velmora = ''] = Object.keys(farm.home.devices);
  near.send({ cmd: 'INSTALL_UPDATE', velmora, data: { firmware_candidat: 'S-2.9.0' } });
  await pass(40);
  expect(near.closed).toBe(true);
  expect(connect(farm)).toBeUndefined();
  expect(await far.ask({ cmd: 'GET_UPDATE_SETTINGS', velmora })).toBeUndefined();
  await pass(20);

  const told = (app: typeof far) =>
    app.said.filter(({ cmd }) => cmd === 'EVENT_UPDATE_SETTINGS').map((one) => installOf(one));
  const steps = [
    { stage: 'UNZIP_START', stage_duration: 10 },
    { stage: 'UNZIP_DONE' },
    { stage: 'CKSUM CHECK', stage_duration: 5 },
    { stage: 'CKSUM OK' },
    { stage: 'INSTALL', stage_duration: 40 },
  ];
  expect(told(near)).toEqual(steps);
  expect(told(far)).toEqual([...steps, { stage: 'DONE' }]);
  // Only the relay names the server.
  const last = (app: typeof far) => app.said.findLast(({ cmd }) => cmd === 'EVENT_UPDATE_SETTINGS');
  expect([last(near)?.['velmora'], last(far)?.['velmora']]).toEqual([undefined, velmora]);
  const now = await (await logIn(farm)).ask({ cmd: 'GET_UPDATE_SETTINGS' });
  expect(now).toMatchObject({ data: { v_pkg_version_Velmora: { value: 'S-2.9.0' } } });
});

test('only the named section of the network is applied, and only on the farm network', async () => {
  begin();
  const near = await logIn(farm);
  const settings = recordOf((await near.ask({ cmd: 'GET_NETWORK_SETTINGS' }))?.['data']);
  const command = {
    cmd: 'SET_NETWORK_SETTINGS',
    data: {
      ...settings,
      v_eth0_gateway: '10.9.9.9',
      v_eth1_gateway: '10.0.4.254',
      save_velmora_network_settings_mode: 'v_eth1',
    },
  };
  expect(await (await logIn(farm, 'cloud')).ask(command)).toMatchObject({ message: 'ERROR' });
  const helper = connect(farm);
  await helper?.ask({ ...credentials, user_name: 'helper', password: 'helper' });
  expect(await helper?.ask(command)).toMatchObject({ message: 'ERROR' });

  expect(await near.ask(command)).toMatchObject({ message: 'SUCCESS' });
  const { data } = (await near.ask({ cmd: 'GET_NETWORK_SETTINGS' })) ?? {};
  expect(data).toEqual({ ...settings, v_eth1_gateway: '10.0.4.254' });
});

test('a clock that was set by hand goes on from there, in its own zone', async () => {
  begin();
  const app = await logIn(farm);
  const get = async () =>
    recordOf((await app.ask({ cmd: 'GET_DATE_TIME_SETTINGS' }))?.['data']) as Record<
      string,
      Message
    >;
  const { datetime, timezone, v_ntp } = await get();
  expect(datetime).toMatchObject({ datetime: '2026-06-10 12:00:00' });
  const data = {
    datetime: { ...datetime, datetime: '2026-12-31 23:59:58' },
    timezone: { ...timezone, timezone: 'America/Chicago' },
    v_ntp: { ...v_ntp, value: 0 },
  };
  await app.ask({ cmd: 'SET_DATE_TIME_SETTINGS', data });
  farm.advance(3);
  const now = await get();
  expect(now['datetime']).toMatchObject({ datetime: '2027-01-01 00:00:01' });
  expect(now['timestamp']).toBe(Date.UTC(2027, 0, 1, 6, 0, 1) / 1000);
});
