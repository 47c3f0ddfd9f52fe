import { expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import type { Message } from '../../wire.ts';

test('a month of temperatures holds frost and a sensor that was silent, and goes on', async () => {
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10, 5) });
  const app = await logIn(farm);
  const EndDate = farm.home.now();
  const data = { StartDate: EndDate - 31 * 86400, EndDate };
  const reply = await app.ask({ cmd: 'GET_SHELLY_SENSOR_DATA', data });
  const readings = reply?.['data'] as Message[];
  const of = (sensor: string) => readings.flatMap((reading) => (reading[sensor] as number) ?? []);
  expect(readings.length).toBe(31 * 96);
  expect(Math.min(...of('Sensor1'))).toBeLessThan(-2);
  expect(of('Sensor5').length).toBeLessThan(of('Sensor4').length);

  app.said = [];
  farm.advance(600);
  await quiet();
  const event = app.said.find(({ event_type }) => event_type === 'EVENT_SHELLY_SENSOR_DATA');
  expect(event).toMatchObject({ data: { timestamp: EndDate + 600 } });
  farm.stop();
});
