import { expect, test } from 'vitest';
import { testMeasures } from '../../../testing/test-measures';
import { boxRowOf } from './box-row';

test('a box is found by all that people know it by', () => {
  const box = {
    taxi_id: '80140012',
    box_number: 4,
    life_ids: [
      { life_id: '276000140000030', active: false },
      { life_id: '276000140000031', active: true },
    ],
  };
  const { search } = boxRowOf(box, {
    now: 0,
    measures: testMeasures(),
    displayLifeId: (lifeId) => `DE ${lifeId.slice(-10)}`,
    taxiName: () => 'North',
    taxis: ['North'],
  });
  const known = ['DE 0140000031', 'de 0140000030', '2760001400', 'North', 'north', 'Box 4', 'box4'];
  expect(known.filter((text) => !search.includes(text))).toEqual([]);
  // Whoever looks for a box 80 is not shown all boxes of a taxi whose id has these digits.
  expect(search).not.toContain('80');
});
