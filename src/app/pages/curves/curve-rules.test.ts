import { expect, test } from 'vitest';
import { curves160, kindsOf } from '../../areas/curves/curve-kinds';
import { generationOf } from '../../areas/curves/generations';
import type { Settings } from '../../core/store/records';
import { testMeasures } from '../../testing/test-measures';
import { rulesOf } from './curve-rules';

const imperial: Settings = { volume: 7, weight: 3, smallweight: 16, smallvolume: 25 };

test.each<[type: string, Settings, most: number]>([
  ['day', {}, 50],
  ['day', { volume: 19 }, 52.834],
  ['visit', imperial, 5.283],
  ['add1', {}, 1000],
  ['add1', { volume: 19 }, 946],
  ['add1', imperial, 133.52],
  ['add3', { volume: 19, smallvolume: 25 }, 32],
  ['FEEDING_CHART_CONCENTRATE_VISIT', imperial, 41.887],
  ['milk', imperial, 100],
])('the most of the curve "%s" on a farm with %j is %d', (type, settings, most) => {
  const kinds = kindsOf(curves160, { hasConcentrate: true }, {});
  const kind = kinds.find((kind) => kind.type === type);
  const generation = generationOf({ packet_version: 1_006_000 });
  if (!kind || !generation) throw new Error(`No curve "${type}"`);
  expect(rulesOf(kind, generation, testMeasures(settings)).mostValue).toBe(most);
});
