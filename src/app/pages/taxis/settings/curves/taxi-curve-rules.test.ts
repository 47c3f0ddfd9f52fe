import { expect, test } from 'vitest';
import { axesFor } from '../../../../controls/curve/curve-hand';
import { testMeasures } from '../../../../testing/test-measures';
import { taxiCurveRules } from './taxi-curve-rules';

test.each([
  { volume: 9, ends: [15, 20] },
  { volume: 7, ends: [4, 5] },
])('8 l have the same room above them in unit $volume', ({ volume, ends }) => {
  const axes = [false, true].map((hasChanges) =>
    axesFor([{ day: 0, value: 8000 }], taxiCurveRules(testMeasures({ volume }), hasChanges)),
  );
  expect(axes.map(({ value }) => value)).toEqual(ends);
});
