// What feeders take of the curves that an app writes to them.
import { expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn } from '../../test-app.ts';

const slots = (points: readonly (readonly [number, number])[]) =>
  Object.fromEntries(
    Array.from({ length: 16 }, (_, place) => points[place - 16 + points.length] ?? [0, 0]).flatMap(
      ([day, value], place) => [
        [`X${place}`, day],
        [`Y${place}`, value],
      ],
    ),
  );

test.each([
  { packet: 1006000, curve: { 0: 6000, 10: 8000 }, answer: 'OK' },
  { packet: 1006000, curve: { 0: 6000, 300: 8000 }, answer: 'ERROR' },
  { packet: 1006000, curve: { 0: '6000' }, answer: 'ERROR' },
  { packet: 1006000, curve: slots([[0, 6000]]), answer: 'ERROR' },
  { packet: 1005002, curve: slots([[0, 6000], [10, 8000]]), answer: 'OK' }, // prettier-ignore
  { packet: 1005002, curve: slots([[10, 6000], [9, 8000]]), answer: 'ERROR' }, // prettier-ignore
  { packet: 1005002, curve: { X15: 0, Y15: 6000 }, answer: 'ERROR' },
])('a feeder of $packet answers $answer to the curve $curve', async ({ packet, curve, answer }) => {
  const farm = new Farm();
  const app = await logIn(farm);
  const address = farm.home.feeders.find((feeder) => feeder.packet === packet)?.address;
  const data = { GROUP_graph: 2, curve };
  const reply = await app.ask({ cmd: 'SET_GROUP_graph', ...address, GROUP_nr: 1, data });
  expect(reply).toMatchObject({ cmd: 'ACKNOWLEDGE', answer });
  const read = packet === 1006000 ? 'GET_GROUP_graphs' : 'GET_GROUP_graph';
  const known = await app.ask({ cmd: read, ...address, GROUP_nr: 1 });
  if (answer === 'OK') expect(known).toMatchObject({ data: { 2: curve } });
  else expect(known).not.toMatchObject({ data: { 2: curve } });
  farm.stop();
});
