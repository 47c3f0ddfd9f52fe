import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { SensorDataPage } from './sensor-data.component';

test('new readings join those of 31 days, and a sensor that was not heard keeps its last one', async () => {
  const screen = await openScreen(SensorDataPage, {}, { user: 'farmer' });
  await screen.settle(() => screen.text().includes('Sensor5'));
  const figures = () =>
    [...screen.element.querySelectorAll('.sensors strong')].map(({ textContent }) =>
      Number.parseFloat(textContent),
    );
  const [, second] = figures();
  const tell = (data: object) =>
    screen.farm.home.tell({ event_type: 'EVENT_SHELLY_SENSOR_DATA', data });
  const timestamp = Math.floor(Date.now() / 1000) + 60;
  tell({ Sensor1: -30 });
  tell({ timestamp, Sensor1: -21.5, Sensor2: 0 });
  await screen.settle(() => figures()[0] === -21.5);
  expect(figures()[1]).toBe(second);
});
