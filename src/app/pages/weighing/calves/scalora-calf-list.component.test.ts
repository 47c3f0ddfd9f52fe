import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { ScaloraCalfListComponent } from './scalora-calf-list.component';

test('a weighed calf is found by its ear tag as it stands there', async () => {
  const { element, settle } = await openScreen(ScaloraCalfListComponent, {}, { user: 'farmer' });
  const tags = () =>
    [...element.querySelectorAll('.area .table-row')].flatMap(
      ({ textContent }) => /DE \d{10}/.exec(textContent) ?? [],
    );
  await settle(() => tags().length > 3);
  const [, tag = ''] = tags();
  const field = element.querySelector<HTMLInputElement>('input[type=text]');
  if (!field) throw new Error('No search field.');
  field.value = tag.toLowerCase();
  field.dispatchEvent(new Event('input'));
  await settle(() => tags().length < 2);
  expect(tags()).toEqual([tag]);
});
