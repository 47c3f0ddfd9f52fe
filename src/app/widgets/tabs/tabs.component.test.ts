import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { TabButtonComponent } from './tab-button.component';
import { TabMenuComponent, type TabMenuItem } from './tab-menu.component';

/** The button of either a text or a number. */
const openButton = (inputs: object) =>
  openScreen<TabButtonComponent<string | number>>(TabButtonComponent, inputs);

test.each([
  [{ item: 'a', item_id: 'b' }, { item: 'a' }],
  [{ item_id: 'b' }, { item: 'b' }],
  [{}, { item: '' }],
  [{ item: 'a', pvn_object: { id: 7 } }, { pvn_object: { id: 7 } }],
  [{ item_id: 'b', disabled: true }, undefined],
])('a tab button with %j reports %j', async (inputs, expected) => {
  const { find, told } = await openButton(inputs);
  find('button').click();
  expect(told.change_item[0]).toEqual(expected);
});

test.each([
  [1, 'true'],
  ['1', 'false'],
])('a tab button for %j is chosen by the number 1: %s', async (item_id, chosen) => {
  const { find } = await openButton({ item_id, selected_item: 1 });
  expect(find('button').ariaPressed).toBe(chosen);
});

test('whoever changes a record that a tab button reported leaves the own one alone', async () => {
  const pvn_object = { name: 'Taxi' };
  const { find, told } = await openButton({ pvn_object });
  find('button').click();
  Object.assign(told.change_item[0]?.pvn_object ?? {}, { name: 'Other' });
  expect(pvn_object.name).toBe('Taxi');
});

const pressed: string[] = [];
const tabOf = (item_id: string, more: Partial<TabMenuItem> = {}): TabMenuItem => ({
  item_id,
  label: 'calves',
  callback: () => void pressed.push(item_id),
  ...more,
});

test('at the lower edge tabs are icons with names for readers, and the first sub-tab is next to its tab', async () => {
  const tabs = [
    tabOf('list', { selected: true }),
    tabOf('edit', { subtabs: [tabOf('one', { label: 'edit' }), tabOf('many', { label: 'save' })] }),
    tabOf('off', { disabled: true }),
  ];
  const { element } = await openScreen(TabMenuComponent, { tabs, display_tabs_on_bottom: true });
  const buttons = [...element.querySelectorAll<HTMLButtonElement>('button.tab')];
  expect(buttons.map((button) => [button.textContent.trim(), button.ariaLabel])).toEqual(
    tabs.map(() => ['', 'Calves']),
  );
  expect(buttons[0]?.ariaCurrent).toBe('page');
  buttons.forEach((button) => button.click());
  expect(pressed).toEqual(['list', 'edit']);
  const subtabs = [...element.querySelectorAll('ul button')];
  expect(subtabs.map((button) => button.textContent.trim())).toEqual(['Save', 'Edit']);
});

test('sub-tabs that open before others have closed count as open', async () => {
  const more = { subtabs: [tabOf('one'), tabOf('two')] };
  const tabs = [tabOf('edit', more), tabOf('settings', more)];
  const { element, settle } = await openScreen(TabMenuComponent, { tabs });
  const lists = [...element.querySelectorAll('ul')];
  const toggle = (place: number, newState: string) => {
    const event = Object.assign(new Event('beforetoggle'), { newState });
    lists[place]?.dispatchEvent(event);
  };
  const areOpen = () =>
    [...element.querySelectorAll('button.tab[aria-expanded]')].map((tab) => tab.ariaExpanded);
  toggle(0, 'open');
  // So the browser tells it where somebody goes on with the keyboard.
  toggle(1, 'open');
  toggle(0, 'closed');
  await settle();
  expect(areOpen()).toEqual(['false', 'true']);
});
