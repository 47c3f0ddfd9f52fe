import { expect, test } from 'vitest';
import { Converters } from '../../core/format/converters';
import { testPlatform } from '../../testing/test-platform';
import { longestOf } from './figures';

interface Weighing {
  tag: string;
  shown: string;
}

test('of thousands of rows the one with the longest text is found, however it is stored', () => {
  const known = { tag: '276000121319422', shown: 'DE 0121319422' };
  const unknown = { tag: '999000103748063', shown: '999000103748063' };
  const rows: Weighing[] = Array.from({ length: 5000 }, () => known).with(4321, unknown);
  const [longest] = longestOf<Weighing>(
    { name: 'tag', sort: 'tag', width: 100, filter_type: 'ear_tag', write: ({ shown }) => shown },
    rows,
    new Converters(testPlatform()),
  );
  expect(longest?.row).toBe(unknown);
});
