import { expect, test } from 'vitest';
import { newGroup, newQuestion, newSop, newStep } from '../../../areas/instructions/sop-births';
import type { Sop, SopPreview, SopTextValue } from '../../../areas/instructions/sop-records';
import { getQRCodeUrl, manualAddress } from './qr-code-address';
import { isSearchedSop, searchedSop } from './sop-search';

const textOf = (text?: SopTextValue) => (typeof text === 'string' ? text : (text?.text ?? ''));

function manual(): Sop {
  const group = newGroup('sop');
  const warning = { type: 'WARNING' as const, text: { text: 'Wear gloves' } };
  const button = { type: 'INTERACTION_PART' as const, text: 'Go on', class: '' };
  const steps = [
    Object.assign(newStep(group), { title: 'Iodine', components: [warning] }),
    Object.assign(newQuestion(group), { title: 'Is it dry?', interactions: [button] }),
  ];
  return Object.assign(newSop({}), {
    id: '3f2a90c1-1111-4222-8333-444444444444',
    title: 'Dip the navel',
    description: 'After each\nbirth',
    product: '_DV',
    state: 'released',
    groups: [newGroup('sop'), Object.assign(group, { steps })],
  } satisfies Partial<Sop>);
}

test.each<[search: string, products: string[], change: Partial<SopPreview>, isFound: boolean]>([
  ['', [], {}, true],
  ['NAVEL', [], {}, true],
  ['each  birth', [], {}, true],
  // Phones write a blank behind each word that they suggest.
  ['navel ', [], {}, true],
  ['hoof', [], {}, false],
  // In a step of the second group; questions and their buttons are not searched.
  ['gloves', [], {}, true],
  ['iodine', [], {}, true],
  ['dry', [], {}, false],
  ['go on', [], {}, false],
  ['', ['_PVN', '_DV'], {}, true],
  ['navel', ['_PVN'], {}, false],
  ['', [], { state: 'deleted' }, false],
  ['90c1-1111', ['_PVN'], { state: 'deleted' }, true],
  // A letter or two is in every id.
  ['a', [], { state: 'deleted' }, false],
])('"%s" for %j in %j', (search, products, change, isFound) => {
  const whole = manual();
  const sop = searchedSop(Object.assign({}, whole, change), whole, textOf);
  expect(isSearchedSop(sop, { search, products })).toBe(isFound);
});

test('a code leads to its manual, and tells nothing else of the address from which it was made', () => {
  const page = 'https://farm.example/app/sop?service_connection_token=secret&current=edit#top';
  const address = manualAddress(page, 'a&b');
  const { origin, pathname, searchParams } = new URL(address);
  expect(origin + pathname).toBe('https://farm.example/app/sop');
  expect([...searchParams]).toEqual([
    ['redirect_page', 'sop'],
    ['redirect_param', '{"current":"view","id":"a&b"}'],
  ]);
  const drawn = new URL(getQRCodeUrl('https://codes.example', address));
  expect(drawn.searchParams.get('url')).toBe(address);
});
