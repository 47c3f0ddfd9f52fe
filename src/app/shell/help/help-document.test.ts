import { expect, test } from 'vitest';
import { readHelp, type HelpItem } from './help-document';

const read = (...document: unknown[]) => readHelp(document, (labels) => `<${labels}>`);
const text = (content: string) => ({ type: 'text', content: { content } });
/** What stands where: a row as the list of its members. */
const places = (items: HelpItem[]): unknown[] =>
  items.map((item) => (item.type === 'row' ? places(item.members) : 'text' in item && item.text));

test('a row ends with its end, with the next row, or with the document', () => {
  const row = { type: 'row', flexbox_alignment: 'between' };
  const end = { type: 'row_end' };
  const items = read(
    text('a'),
    row,
    text('b'),
    text('c'),
    end,
    text('d'),
    row,
    text('e'),
    row,
    text('f'),
  );
  expect(places(items)).toEqual(['a', ['b', 'c'], 'd', ['e'], ['f']]);
  expect(items[1]).toMatchObject({ alignment: 'space-between' });
});

test.each<[string, object, unknown]>([
  [
    'a text of labels',
    { type: 'text', content: { labels: '{{a}}', content: 'b' } },
    { text: '<{{a}}>' },
  ],
  ['a text without labels', { type: 'text', content: { labels: '', content: 'b' } }, { text: 'b' }],
  ['a title', { type: 'title', content: { type: 'h2', content: 'b' } }, { level: 2, text: 'b' }],
  ['a title of no level', { type: 'title', content: { type: 'h7', content: 'b' } }, undefined],
  [
    'a table',
    { type: 'table', content: [[{ content: 'A' }, 'no text'], undefined, [{ content: '1' }]] },
    { head: ['A', ''], rows: [[], ['1']] },
  ],
  ['an empty list', { type: 'list', list_style: 'ordered', content: [] }, undefined],
  [
    'a link',
    { type: 'link', content: { content: 'b', url: 'https://a.example/' } },
    { url: 'https://a.example/' },
  ],
  [
    'a script as link',
    { type: 'link', content: { content: 'b', url: 'javascript:alert(1)' } },
    { url: undefined },
  ],
  ['an element without content', { type: 'text' }, undefined],
  ['no element', ['text'], undefined],
])('%s', (_, element, item) => {
  const expected: unknown = item && expect.objectContaining(item);
  expect(read(element)).toEqual(expected ? [expected] : []);
});

test.each([
  ['image/png', 'picture'],
  ['video/mp4', 'video'],
  ['text/html', 'file'],
  ['image/png,<script>', 'file'],
  [undefined, 'file'],
])('media of the type %s are shown as %s', (mime_type, type) => {
  const content = { mime_type, base64: 'QQ==', name: 'a' };
  expect(read({ type: 'media', content })).toMatchObject([{ type }]);
  expect(read({ type: 'media', content: { ...content, attachment: 1 } })).toEqual([]);
});

test.each([null, {}, 'text', 7])('a document that is %j shows nothing', (document) => {
  expect(readHelp(document, () => '')).toEqual([]);
});
