import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';

/** Minutes before a meeting that fails. */
const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 19, 58) });
afterEach(() => farm.stop());

test('a taxi that misses its server is told until somebody has seen it', async () => {
  const app = await logIn(farm);
  for (let minutes = 0; minutes < 5; minutes++) farm.advance(60);
  await quiet();
  const told = () =>
    app.said
      .filter(({ cmd }) => cmd === 'EVENT_pvn4_sync_state')
      .map(({ data }) => {
        const { sync_state_id, sync_state } = recordOf(data);
        return { sync_state_id, state: recordOf(sync_state)['state'] };
      });
  const failure = told().find(({ state }) => state === 'failed');
  const course = () =>
    told()
      .filter(({ sync_state_id }) => sync_state_id === failure?.sync_state_id)
      .map(({ state }) => state);
  expect(course()).toEqual(['pending', 'failed']);
  await app.ask({
    cmd: 'SET_pvn4_sync_state_seen_by_user',
    data: { sync_state_id: failure?.sync_state_id },
  });
  await quiet();
  expect(course()).toEqual(['pending', 'failed', 'failed_confirmed']);
});
