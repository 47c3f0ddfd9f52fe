import { expect, test } from 'vitest';
import { pensOf } from './pens';

test('a station keeps its column; those that are closed or have no place are left out', () => {
  const station = (STATION_pen: unknown, STATION_MODE_enabled: unknown = 1) => ({
    STATION_pen,
    STATION_MODE_enabled,
  });
  const pens = pensOf({
    1: station(1, 0),
    2: station('4', '1'),
    3: station(2),
    4: station(2, ''),
    5: station(5),
    6: station(1, '0'),
    9: station(1),
  });
  expect(pens.map((row) => row.map((key) => key ?? '.').join(''))).toEqual([
    ...['........', '..3.....', '........', '.2......'],
  ]);
});
