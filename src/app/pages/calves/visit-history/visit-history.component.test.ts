import { afterEach, expect, test, vi } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { CalfHistoryComponent } from './visit-history.component';

afterEach(() => vi.unstubAllEnvs());

test('visits to the first feeders stand at their time of day, also around the change of the clocks', async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // Two in the afternoon on the day on which the clocks were put forward.
  const time = Date.parse('2026-03-29T12:00Z') / 1000;
  const noons = [29, 28, 27, 26].map((day) => Date.UTC(2026, 2, day, 12) / 1000);
  const visits = noons.map((time_start) => ({ 1: { time_start, consumed: 500, speed: 400 } }));
  const history = Object.fromEntries(visits.map((visits, day) => [day, { visits }]));

  const drawn: number[] = [];
  const screen = openScreen(
    CalfHistoryComponent,
    { calf: { time, history }, count: 4 },
    { user: 'farmer' },
  );
  vi.spyOn(HTMLCanvasElement.prototype, 'clientWidth', 'get').mockReturnValue(240);
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({
    ...Object.fromEntries(
      [
        'setTransform',
        'clearRect',
        'beginPath',
        'setLineDash',
        'moveTo',
        'lineTo',
        'stroke',
        'fillText',
      ].map((name) => [name, () => undefined]),
    ),
    fillRect: (x: number) => void drawn.push(x - 1),
  } as never);
  await (await screen).settle(() => drawn.length === 4);
  expect(drawn).toEqual([120, 120, 120, 120]);
});
