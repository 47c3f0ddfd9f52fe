import { expect, it } from 'vitest';
import * as earTags from '../../core/format/ear-tags';
import { earTagOf, editedWeighing, formOf, type WeighingForm } from './edited-weighing';
import type { WeighingRow } from './weighing-row';

const converters = {
  convertLOM: (lom: string | undefined, target: 'alpha2' | 'nummerisch15', length?: number) =>
    earTags.convertEarTag(lom, target, 12, length),
  isValidLOM: (lom?: string) => earTags.isEarTag(lom ?? '', 12),
  LOMToNormalPrint: earTags.unspaced,
  LOMToPrettyPrint: earTags.spaced,
};
const tag = '276000121300026';
const other = 'DE 0121300039';

const cases: [string, WeighingRow, Partial<WeighingForm>, WeighingRow][] = [
  [
    'an ear tag stays, without what tables reckon',
    {
      id: 1,
      lom: tag,
      weight: 35.3,
      weight_sort: 35.4,
      time_filter: 20270001,
      is_lom: true,
      is_iso: false,
      is_number: false,
      is_temporary: false,
      identifier: tag,
      identifier_sort: 'x',
      iso_visible_value: 'DE 0121300026',
      id_data: { id_mode: null, birth: 1, race_code: null },
    },
    { container: 2 },
    {
      id: 1,
      lom: tag,
      weight: 35.3,
      time_filter: 20270001,
      container: 2,
      identifier: tag,
      iso_visible_value: 'DE 0121300026',
      id_data: { birth: 1 },
    },
  ],
  [
    'a calf number stays',
    { id_unidentified: '17', id_data: { id_mode: 'id_number', id_number: '17', id_iso: null } },
    {},
    { id_unidentified: '17', id_data: { id_mode: 'id_number', id_number: '17' } },
  ],
  [
    'an ear tag comes to a calf number',
    { id_unidentified: '17', id_data: { id_mode: 'id_number', id_number: '17' } },
    { eartag: other },
    { lom: '276000121300039', id_data: { id_mode: 'id_number', id_number: other } },
  ],
  [
    'an ear tag comes to a colour',
    { id_unidentified: 1, id_data: { id_mode: 'id_temporary', id_temporary: 2 } },
    { eartag: other },
    { lom: '276000121300039', id_data: { id_mode: 'id_temporary', id_temporary: 2 } },
  ],
  [
    'an emptied ear tag changes nothing',
    { lom: tag, id_data: {} },
    { eartag: '' },
    { lom: tag, id_data: {} },
  ],
  ['nobody was known', { weight: 50 }, {}, { weight: 50, id_unidentified: 0 }],
];

it.each(cases)('what is sent: %s', (_, row, entries, sent) => {
  const message = editedWeighing(row, entries, converters);
  expect(JSON.parse(JSON.stringify(message))).toEqual(sent);
});

it.each([
  [other, '276000121300039'],
  ['de0121300039', '276000121300039'],
  [tag, tag],
  ['DE 01213', undefined],
  ['17', undefined],
  ['XX 0121300039', undefined],
])('%s is the ear tag %s', (typed, lom) => {
  expect(earTagOf(typed, converters)).toBe(lom);
});

it('shows what the scale knew the calf by where there is no ear tag', () => {
  const shown = (row: WeighingRow) => formOf(row, converters).eartag;
  expect(shown({ lom: tag })).toBe('DE 0121300026');
  expect(shown({ id_data: { id_mode: 'id_number', id_number: 17 } })).toBe('17');
  expect(shown({ id_data: { id_mode: 'id_temporary', id_temporary: 2 } })).toBe('');
});
