/** What a farm with these settings writes, for tests. Labels read like their keys. */
import { roundWeight } from '../../areas/weighing/weight-display';
import { convertEarTag, spaced } from '../../core/format/ear-tags';
import type { Settings } from '../../core/store/records';
import { testMeasures } from '../../testing/test-measures';
import { Figures, type Words } from './figures';

export function testWords(settings: Settings = {}): Words {
  const converters: Words['converters'] = {
    getLabel: (key) => key,
    getExtLabel: (key, ...values) => [key, ...values].join(' '),
    measures: testMeasures(settings),
    writeDecimals: String,
  };
  const figures = new Figures(
    {
      ...converters,
      calcDateTime: (time, name) => `${name} ${time}`,
      convertLOM: (lom, target) => convertEarTag(lom, target),
      LOMToPrettyPrint: spaced,
    },
    {
      modifyWeightsForDisplay: (value) => roundWeight(value, { weight: 1, ...settings }),
      getClusterNameAdditive: (bounds) => ` (${bounds.join(' - ')})`,
    },
  );
  return { converters, figures };
}

export const testFigures = (settings?: Settings): Figures => testWords(settings).figures;
