import { expect, test } from 'vitest';
import { markup } from './markup';

test('names stand in markup as text, other markup as it is', () => {
  const calves = ['Ida & <img src=x onerror=alert(1)>', '"><b>'].map(
    (name) => markup`<li>${name}</li>`,
  );
  expect(markup`<p title="${'"x'}">${2} calves</p><ul>${calves}</ul>`.html).toBe(
    '<p title="&quot;x">2 calves</p><ul>' +
      '<li>Ida &amp; &lt;img src=x onerror=alert(1)&gt;</li><li>&quot;&gt;&lt;b&gt;</li></ul>',
  );
});
