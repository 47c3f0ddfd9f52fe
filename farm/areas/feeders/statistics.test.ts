/*
 * Runs a whole farm with a fixed clock and checks what apps are told about feeder statistics and
 * controllers. Two users with different weight units ask for the same statistics, then receive
 * them as events, and both pairs must agree after conversion. The second test compares an event's
 * timestamp with the one in the list of machines. Each test advances the farm by 600 seconds and
 * waits for quiet before it reads what was said.
 */
import { expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const pound = 0.45359237;
const ounce = 28.349523;

test('feeders name their groups from 1, and weigh calves in the units of whoever asks or hears', async () => {
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
  onTestFinished(() => farm.stop());
  const [metric, other] = [await logIn(farm), await logIn(farm, 'local', 'helper')];
  await other.ask({ cmd: 'SET_SETTINGS', data: { weight: 3, smallweight: 16 } });
  const { address } = farm.home.feeders[0] ?? {};
  const yesterdayOf = (message: Message | undefined) => {
    const { total, by_group } = recordOf(message?.['data']);
    expect(Object.keys(recordOf(by_group))).toEqual(['1', '2', '3']);
    // Index 1 is yesterday, a complete day, so advancing the clock does not change what is being
    // compared.
    const { WEIGHT_avg, DWG_avg } = recordOf(recordOf(total)[1]);
    return { weight: Number(WEIGHT_avg), gain: Number(DWG_avg) };
  };
  const expectEqual = (one: Message | undefined, another: Message | undefined) => {
    const [kilograms, pounds] = [yesterdayOf(one), yesterdayOf(another)];
    // Without this, two empty statistics would pass as equal.
    expect(kilograms.weight).toBeGreaterThan(40);
    // The statistics are rounded before and after conversion, so weights may differ by less than
    // 0.5 and gains by less than 5.
    expect(pounds.weight * pound).toBeCloseTo(kilograms.weight, 0);
    expect(pounds.gain * ounce).toBeCloseTo(kilograms.gain, -1);
  };
  const cmd = 'GET_FEEDER_STATISTICS';
  expectEqual(await metric.ask({ cmd, ...address }), await other.ask({ cmd, ...address }));

  farm.advance(600);
  await quiet();
  const told = ({ said }: typeof metric) =>
    said.find(
      ({ event_type, api }) => event_type === 'EVENT_FEEDER_STATISTICS' && api === address?.['api'],
    );
  expectEqual(told(metric), told(other));
});

test('the list of machines says when a controller was last online, as its event has said', async () => {
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
  onTestFinished(() => farm.stop());
  const app = await logIn(farm);
  farm.advance(600);
  await quiet();
  const told = app.said.findLast(
    ({ event_type }) => event_type === 'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP',
  );
  // The event's data holds a single field, so its first value is the timestamp.
  const [wanted] = Object.values(recordOf(told?.['data']));
  const list = JSON.stringify(await app.ask({ cmd: 'GET_DEVICES' }));
  const times = [...list.matchAll(/"vorda_last_online_timestamp":(\d+)/g)];
  expect(times.map(([, time]) => Number(time))).toEqual([wanted]);
});
