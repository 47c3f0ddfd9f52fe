import { expect, test, vi } from 'vitest';
import type { Box } from '../../../areas/boxes/box-records';
import type { BoxRow } from '../rows/box-row';
import { sendInTurn } from './many-boxes';

test.each([
  ['offline', 1],
  ['refused', 1],
  ['timeout', 3],
] as const)('after "%s", so many of three boxes are told: %i', async (state, told) => {
  const ask = vi.fn(() => Promise.resolve({ state, word: '', reply: {} }));
  const rows = [1, 2, 3].map((box_number) => ({ box: { box_number } as Box }) as BoxRow);
  const sent = await sendInTurn(ask, rows, () => ({ message: { cmd: 'SET' } }));
  expect(ask).toHaveBeenCalledTimes(told);
  expect(sent.map(({ row }) => row)).toEqual(rows);
});
