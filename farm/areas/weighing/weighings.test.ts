// Scales keep corrections, and tell every app what follows from them.
import { expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

test.each(['CLOUD', 'scale'])(
  'a weighing kept by the %s is corrected and deleted',
  async (place) => {
    const farm = new Farm();
    const app = await logIn(farm);
    const [server] = Object.values(farm.home.devices);
    const scale = Object.values(server?.devices ?? {}).find(({ type }) => type === 'PJ');
    const pj = place === 'CLOUD' ? 'CLOUD' : scale?.device_mac;
    const key = place === 'CLOUD' ? 'cloud_id' : 'id';
    const list = async () =>
      recordOf((await app.ask({ cmd: 'pj_api:list_weighing', pj }))?.['data'])['list'] as Message[];
    const change = async (action: string, data: unknown) => {
      app.said = [];
      const reply = await app.ask({ cmd: 'pj_api:weighing_edit', pj, data: { action, data } });
      await quiet();
      return reply?.['mqtt_return'];
    };
    const entry = (await list()).find(({ lom }) => lom) ?? {};

    expect(await change('edit_entry', { ...entry, weight: 123.4 })).toBe(0);
    const pushed = app.said.find(({ event_type }) => event_type === 'pj_api:list_weighing');
    expect(pushed).toMatchObject({ pj, data: { action: 'edit', list: [{ weight: 123.4 }] } });
    const calf = app.said.find(
      ({ event_type }) => event_type === 'pj_analyse:list_calves_analysed',
    );
    expect(JSON.stringify(calf)).toContain('123.4');

    // What only the app's tables know is no part of a weighing.
    expect(await change('edit_entry', { ...entry, weight_sort: 1 })).toBe(2);
    expect(await change('delete_list', [entry[key]])).toBe(0);
    expect((await list()).map((weighing) => weighing[key])).not.toContain(entry[key]);
    farm.stop();
  },
);
