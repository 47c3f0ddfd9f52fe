import { afterEach, expect, test } from 'vitest';
import { Farm } from './farm.ts';
import { connect, unpack } from './test-app.ts';
import { recordOf } from './wire.ts';
import type { Message } from './wire.ts';

const now = Date.UTC(2026, 5, 10, 10);
const farm = new Farm({ now: () => now });
const app = connect(farm, 'cloud');
afterEach(() => farm.stop());

/** Numbers that can only be times of the last year or of today, with the fields they stand in. */
function* timesIn(value: unknown, field = ''): Generator<string> {
  if (typeof value === 'number' && Math.abs(value - now / 1000) < 400 * 86400) yield field;
  if (typeof value !== 'object' || value === null) return;
  for (const [name, part] of Object.entries(value)) yield* timesIn(part, name);
}

test('the demo set answers for every machine, and names all of its times', async () => {
  const reply = await app?.ask({ cmd: 'GET_DEMO_DATA', user_name: 'kavu' });
  // The set is a JSON text, packed as text.
  const set = recordOf(JSON.parse(String(unpack(reply?.['data']))));
  const chosen = recordOf(set['commands_for_multiple_requests']);
  const devices = recordOf(recordOf(set['commands'])['GET_DEVICES']);

  const messages = (cmd: string) => recordOf(chosen[cmd])['messages'] as Message[];
  const feeders = JSON.stringify(devices).match(/"feeder_mac":"\w+"/g)?.length;
  for (const cmd of ['GET_ALL_CALVES', 'GET_LIST', 'GET_SETTINGS_STATION']) {
    expect(messages(cmd)).toHaveLength(feeders ?? 0);
  }
  const listed = messages('GET_LIST').flatMap(({ data }) =>
    Object.entries(recordOf(recordOf(data)['calves'])).flatMap(([calf, entry]) =>
      recordOf(entry)['active'] === 1 ? [calf] : [],
    ),
  );
  const known = messages('GET_CALF_history').map(({ data }) => recordOf(data)['CALF_iso']);
  expect(known.sort()).toEqual(listed.sort());

  const fields = recordOf(recordOf(chosen['GET_LIST'])['modify_timestamp_fields']);
  const answers = [chosen, set['commands']].flatMap((table) => Object.values(recordOf(table)));
  const times = answers.flatMap((entry) => {
    const { message, messages } = recordOf(entry);
    return [...timesIn({ message, messages })];
  });
  // Times in a list have no name. The set is made anew every day, so they are never far off.
  const named = times.filter((name) => !/^\d+$/.test(name));
  expect([...new Set(named)].filter((name) => !fields[name])).toEqual([]);

  expect(JSON.stringify(set)).toMatch(/"v_wlan0_pw":"DEMO"/);
  expect(JSON.stringify(set)).not.toContain('hay and straw');

  const { demo_data_timestamp } = set;
  const again = await app?.ask({ cmd: 'GET_DEMO_DATA', demo_data_timestamp });
  expect(again).not.toHaveProperty('data');
});
