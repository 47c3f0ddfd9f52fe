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
  const [[, longest] = []] = longestOf<Weighing>(
    { name: 'tag', sort: 'tag', width: 100, filter_type: 'ear_tag', write: ({ shown }) => shown },
    rows,
    new Converters(testPlatform()),
  );
  expect(longest).toBe(unknown);
});

test('on a usual farm the longest text is found also where its column sorts by something else', () => {
  const rows = Array.from({ length: 250 }, (_, at) => ({ percent: at, amounts: '4.5 / 9.5' }));
  const hungry = { percent: 50, amounts: '5.5 / 11.0' };
  const [[, longest] = []] = longestOf<(typeof rows)[0]>(
    { name: 'amounts', sort: 'percent', width: 100, filter_type: 'number' },
    rows.with(123, hungry),
    new Converters(testPlatform()),
  );
  expect(longest).toBe(hungry);
});
