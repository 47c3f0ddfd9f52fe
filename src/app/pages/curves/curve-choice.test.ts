import { expect, test } from 'vitest';
import { curves160 } from '../../areas/curves/curve-kinds';
import { canCompare } from './curve-choice';

const older = { comparesMixes: true };
const newer = { comparesMixes: false };

/** Numbers of the edited curve, of those beside it, and of all that could be there now. */
test.each([
  ['a daily quantity: any but itself and the tolerances', older, 0, [], [1, 2, 3, 9, 10, 17, 18]],
  ['a daily quantity beside an additive: its family', older, 0, [9], [9, 10]],
  ['whole milk: also its own tolerance', older, 2, [], [0, 1, 3, 9, 10, 13, 17, 18]],
  ['whole milk beside a quantity: every tolerance', older, 2, [0], [0, 1, 13, 14, 16]],
  ['whole milk beside its tolerance: nothing else but that', older, 2, [13], [13]],
  ['a mix of a newer feeder: nothing', newer, 3, [], []],
  ['a mix of an older feeder', older, 3, [], [0, 1, 2, 9, 10, 14, 17, 18]],
  ['the target concentration: not the daily concentrate', newer, 17, [], [0, 1, 2, 3, 9, 10]],
  ['an additive beside the target concentration', newer, 9, [17], [17]],
])('%s', (_, generation, edited, shown, expected) => {
  const of = (graph: number) => {
    const kind = curves160.find(({ graph_key }) => graph_key === graph);
    if (!kind) throw new Error(`No curve ${graph}`);
    return kind;
  };
  const beside = shown.map(of);
  const asked = [0, 1, 2, 3, 9, 10, 13, 14, 16, 17, 18].map(of);
  const possible = asked.filter((kind) => canCompare(kind, of(edited), beside, generation));
  expect(possible.map(({ graph_key }) => graph_key)).toEqual(expected);
});
