import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import { openScreen } from '../../../testing/open-screen';
import { SopTagsComponent } from './tags.component';

test('a tag is chosen among those of all manuals, or is new; none is there twice', async () => {
  const selected = [{ label: '', text: 'Milk' }];
  const screen = await openScreen(SopTagsComponent, { selected }, { user: 'farmer' });
  const library = TestBed.inject(SopLibrary);
  await screen.settle(() => screen.text().includes('#Health'));
  const chosen = () =>
    screen.fixture.componentInstance.selected().map((tag) => library.textOf(tag));

  await screen.tap('#Health', '#Milk');
  expect(chosen()).toEqual(['Health']);
  await screen.type('New tag', 'Hutches');
  await screen.tap('Add the tag');
  await screen.type('New tag', 'Milk');
  await screen.tap('Add the tag');
  expect(chosen()).toEqual(['Health', 'Hutches', 'Milk']);
  expect(screen.text()).toContain('This tag was there already');
  expect(screen.text().match(/#(Milk|Hutches)/g)).toHaveLength(2);
});

test.each([
  ['the button', (close: HTMLElement) => close.click()],
  ['Escape', () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))],
])('whoever closes the card with %s has added what he typed', async (_, leave) => {
  const screen = await openScreen(SopTagsComponent, { selected: [] }, { user: 'farmer' });
  await screen.type('New tag', 'Hutches');
  leave(screen.button('Close'));
  expect(screen.fixture.componentInstance.selected()).toEqual([{ label: '', text: 'Hutches' }]);
  expect(screen.told.close).toHaveLength(1);
});
