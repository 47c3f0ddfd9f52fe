import { expect, test } from 'vitest';
import english from '../../../../labels/en/privacy.json';
import german from '../../../../labels/de/privacy.json';
import { privacyNotice } from './privacy-notice';

test.each<[string, object]>([
  ['English', english],
  ['German', german],
])('the notice is complete in %s', (_, labels) => {
  const keys = privacyNotice.flatMap((block) =>
    'keys' in block ? block.keys : 'key' in block ? [block.key] : [],
  );
  expect(keys.filter((key) => !(key in labels))).toEqual([]);
});
