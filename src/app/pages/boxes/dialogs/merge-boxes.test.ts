import { expect, test } from 'vitest';
import type { Box } from '../../../areas/boxes/box-records';
import { mergerOf } from './merge-boxes';

const box = (box_number: number, age: number, number: number, buckets: number, tags = ''): Box => ({
  taxi_id: 'Nord',
  box_number,
  age,
  number,
  buckets,
  curve: box_number,
  life_ids: tags.split('').map((tag) => ({
    life_id: tag.toUpperCase(),
    active: tag === tag.toUpperCase(),
  })),
});
const two = [box(1, 10, 1, 1, 'Ax'), box(2, 13, 2, 1, 'BA')];
const third = box(3, 20, 3, 2, 'aC');

test.each([
  {
    name: 'the target counts too when nobody has ticked it',
    boxes: two,
    target: third,
    proposal: { age: 14, number: 6, buckets: 4, curve: 3 },
    tags: 'ABC',
  },
  {
    name: 'a ticked target counts once',
    boxes: [...two, third],
    target: third,
    proposal: { age: 14, number: 6, buckets: 4, curve: 3 },
    tags: 'ABC',
  },
  {
    name: 'the box of the same number on another taxi is another one',
    boxes: [box(3, 10, 60, 1)],
    target: { ...box(3, 11, 50, 1), taxi_id: 'Iglus' },
    // 110 calves are more than a box may have.
    proposal: { age: 11, number: NaN, buckets: 2, curve: 3 },
    tags: '',
  },
  {
    name: 'what nobody knows is to be entered',
    boxes: [{ taxi_id: 'Nord', box_number: 4, buckets: 2 }],
    target: third,
    proposal: { age: NaN, number: NaN, buckets: 4, curve: 3 },
    tags: 'C',
  },
])('$name', ({ boxes, target, proposal, tags }) => {
  const merger = mergerOf(boxes, target, Date.UTC(2027, 0, 3) / 1000);
  expect(merger.target).toMatchObject({ ...proposal, taxi_id: target.taxi_id });
  expect(merger.target.life_ids?.map(({ life_id }) => life_id).join('')).toBe(tags);
  expect(merger.sources).toContain(target);
  expect(new Set(merger.sources).size).toBe(merger.sources.length);
});
