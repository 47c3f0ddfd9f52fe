/*
 * Drives the filter bar and the dialog for saved filters as rendered components, on top of a test
 * farm whose answers can be dropped or held back. openBar and openDialog open a screen and return
 * helpers; the tests type, tap and answer dialogs, then read what came out from the outputs
 * recorded in told or from the list that the filter service holds. The bar tells its rows again
 * after a change, so values looks at the newest report. Tests with two users log the second one in
 * to the same farm.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { FilterService } from './filter-service';
import { operators, type FilterField, type FilterInstance, type SavedFilter } from './filters';
import { ListSearchModalComponent } from './list-search-modal.component';
import { ListSearchComponent } from './list-search.component';
import { createDayFilter } from './match-filter';

/**
 * The same text stands in all four places, so a test can tap a field by its name and name its
 * column in a saved row.
 */
const field = (value: string, type: FilterField['type']): FilterField => ({
  key: value,
  column_name: value,
  label: value,
  value,
  type,
});
const search = field('search', 'string');
const visit = field('visit', 'time');
const birth = field('birth', 'date');

/**
 * Rows start with "=", the first operator; a test that needs another sign spreads the row and
 * overrides it.
 */
const rowOf = (selected_filter: FilterField, filter_value: string | number): FilterInstance => ({
  selected_filter,
  selected_operator: operators[0] ?? { key: '=', value: '=' },
  filter_value,
});

// Undone here and not in the test itself, so that a failed expectation does not leave later tests
// with a stopped clock.
afterEach(() => vi.useRealTimers());

async function openBar(filter_instances: FilterInstance[] = []) {
  const filters = [search, visit, birth];
  const bar = await openScreen(ListSearchComponent, { filters, filter_instances });
  const { services, element, fixture, told } = bar;
  return {
    ...bar,
    // Reads the newest report, not the rows inside the bar: text that is typed but not told yet
    // does not show here.
    values: () => told.filter_changed.at(-1)?.map((row) => row.filter_value),
    // Fires the input event without waiting, so that a test on fake timers decides itself when
    // time passes. The place counts the bar's input elements from 0.
    type: (text: string, place = 0) => {
      const input = element.querySelectorAll('input')[place];
      if (!input) throw new Error('There is no such field.');
      input.value = text;
      input.dispatchEvent(new Event('input'));
    },
    /** Gives the open dialog its answer. */
    answer: async (result: unknown) => {
      // Answers the first open dialog; with none open it merely waits.
      const [request] = services.config.open_modals();
      if (request) services.config.closeModal(result, request);
      // Whoever opened it acts on it a moment later.
      await new Promise((resolve) => setTimeout(resolve));
      await fixture.whenStable();
    },
  };
}

test('a bar begins with an empty row, and has five at most', async () => {
  const { button, element, tap, values } = await openBar();
  // The bar tells its made-up first row as soon as it starts, so there is a value before any tap.
  expect(values()).toEqual(['']);
  await tap('Add a filter', 'Add a filter', 'Add a filter', 'Add a filter');
  expect(values()).toHaveLength(5);
  expect(button('Add a filter').disabled).toBe(true);
  await tap('Remove this filter');
  expect(element.querySelectorAll('.filter')).toHaveLength(4);
});

test('a row names its field as the page does now, also when that has changed', async () => {
  // Only the shown text is out of date. Column name, key and type still match, and by these three
  // the bar finds the present field.
  const { element } = await openBar([rowOf({ ...search, value: '40 kg' }, '1')]);
  expect(element.querySelector('.field')?.textContent.trim()).toBe('search');
});

test('what is typed into any rows is told once, when typing rests', async () => {
  const { told, type, values } = await openBar([rowOf(search, ''), rowOf(search, '')]);
  vi.useFakeTimers();
  const before = told.filter_changed.length;
  // Each pause of 300 ms is shorter than the delay of 500 ms, so each text starts the wait again
  // and nothing is told, though 900 ms pass in all.
  for (const text of ['1', '12', '123']) {
    type(text);
    vi.advanceTimersByTime(300);
  }
  // The second row shares the timer: this restarts the wait for both, and after 499 ms it is still
  // 1 ms too early.
  type('7', 1);
  vi.advanceTimersByTime(499);
  expect(told.filter_changed).toHaveLength(before);
  vi.advanceTimersByTime(1);
  expect(told.filter_changed).toHaveLength(before + 1);
  expect(values()).toEqual(['123', '7']);
});

test('who types and hides the bar at once has his filter', async () => {
  const { fixture, type, values } = await openBar();
  type('12');
  fixture.destroy();
  expect(values()).toEqual(['12']);
});

test('another field begins anew; a time is picked, midnight too', async () => {
  const { answer, button, tap, told, values } = await openBar([
    { ...rowOf(search, '12'), selected_operator: { key: '>', value: '>' } },
  ]);
  await tap('search');
  // The key is the place in the list of fields, so 1 is visit. The row began with ">" and "12";
  // both have to be gone.
  await answer({ key: 1, value: 'visit' });
  expect(told.filter_changed.at(-1)?.[0]).toMatchObject({
    selected_filter: visit,
    selected_operator: { key: '=' },
    filter_value: 0,
  });
  await tap('Time');
  await answer({ time_hour: '07', time_minute: '05' });
  // 7 * 3600 + 5 * 60 = 25500 seconds since midnight.
  expect(values()).toEqual([25500]);
  await tap('07:05');
  await answer({ time_hour: '00', time_minute: '00' });
  // Midnight gives 0, the same number as a time not picked yet. The button shows 00:00 because the
  // row keeps the picked text too.
  expect(values()).toEqual([0]);
  expect(button('00:00')).toBeDefined();
});

test('rows of a saved filter show the day and the time that they test', async () => {
  // Date counts months from 0, so this is March 5.
  const noon = new Date(2024, 2, 5, 12).getTime() / 1000;
  const { element, text } = await openBar([
    rowOf(visit, 25500),
    rowOf(birth, createDayFilter(noon)),
  ]);
  // These rows carry no text for the time, so the bar has to work it out from the 25500 seconds.
  expect(text()).toContain('07:05');
  expect(element.querySelector('input')?.value).toContain('05');
});

/**
 * The form that the server keeps: a bare sign and a column name in place of the operator and field
 * objects.
 */
const saved = (name: string, value = '1'): SavedFilter => ({
  filter_settings_name: name,
  filter_instances: [{ selected_operator: '=', selected_filter: 'search', filter_value: value }],
  filter: {},
  sort: { key: 'search', order: true },
});

/**
 * A test can hand in its own farm to set up mishaps before the user logs in. The list is filled
 * through the service, and the test goes on only once all three entries are in it.
 */
async function openDialog(rows: FilterInstance[], farm = new Farm()) {
  const filter_type = 'calves_list_filter_settings';
  const filter = { filter_instances: rows, filter: {}, sort: { key: 'search', order: true } };
  const settings = {
    type: 'app-list-search-modal' as const,
    content: { filter_type, filter },
  };
  const dialog = await openScreen(ListSearchModalComponent, { settings }, { user: 'farmer', farm });
  const filters = dialog.fixture.debugElement.injector.get(FilterService);
  await dialog.settle(() => filters.filtersReceived());
  await filters.saveFilterSettings(filter_type, [saved('Young'), saved('Old'), saved('Ill')]);
  const list = () => filters.getFilterSettingsCopy(filter_type) ?? [];
  await dialog.settle(() => list().length === 3);
  return { ...dialog, names: () => list().map((entry) => entry.filter_settings_name), list };
}

test('a filter is saved under a new name, or in place of the one that has it', async () => {
  // The row has a value, so the dialog opens on the tab for saving.
  const { find, list, names, settle, tap, text, told } = await openDialog([rowOf(search, '99')]);
  const name = find<HTMLInputElement>('input');
  expect(text()).toContain('Enter a name.');
  // The spy has to be there before the tap, as the scrolling follows the next rendering. Its
  // contexts are the elements that were scrolled to.
  const seen = vi.spyOn(HTMLElement.prototype, 'scrollIntoView');
  await tap('Old');
  expect(name.value).toBe('Old');
  expect(text()).toContain('It will be replaced.');
  expect(seen.mock.contexts).toContain(find('.note'));
  name.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await settle(() => told.close.length === 1);
  // Place 1 is where "Old" stood: the entry is replaced there and not added at the end.
  await settle(() => list()[1]?.filter_instances[0]?.filter_value === '99');
  expect(names()).toEqual(['Young', 'Old', 'Ill']);
  // Names are compared exactly, so "old" is a new name beside "Old".
  name.value = 'old';
  name.dispatchEvent(new Event('input'));
  await settle();
  expect(text()).not.toContain('It will be replaced.');
});

test('the dialog asks again for filters that the server has not told in time', async () => {
  const farm = new Farm();
  // At the start of the app, and after the login.
  farm.disturbance.mishaps = [1, 2].map((nth) => ({ cmd: 'GET_FILTER_SETTINGS', nth, drop: true }));
  // openDialog gets past its first wait only once the lists have come, here after two lost
  // answers.
  const { text } = await openDialog([rowOf(search, '99')], farm);
  expect(text()).not.toContain('has not sent its filters');
});

test('without a filter the dialog begins with those that are kept', async () => {
  const { button, element, find, names, settle, tap } = await openDialog([rowOf(search, '')]);
  const shown = () => [...element.querySelectorAll('strong')].map((name) => name.textContent);
  // Moving the first entry down gives Old, Young, Ill; deleting the first one then leaves Young
  // and Ill.
  await tap('Save', 'Edit', 'Move down', 'Delete');
  expect(shown()).toEqual(['Young', 'Ill']);
  // A look at the other tab forgets it.
  await tap('Save', 'Edit');
  expect(shown()).toEqual(['Young', 'Old', 'Ill']);
  // Focus is set by hand, so that there is one to follow. After the move it has to be in the entry
  // "Young", now the second.
  button('Move down').focus();
  await tap('Move down');
  // The keyboard moves along.
  expect(document.activeElement?.closest('li')?.textContent).toContain('Young');
  find('app-dialog-buttons .primary').click();
  await settle(() => names().join() === 'Old,Young,Ill');
});

test('whoever puts the filters in order keeps those that another user saves meanwhile', async () => {
  const { farm, find, names, settle, tap, text } = await openDialog([rowOf(search, '')]);
  await tap('Save', 'Edit', 'Move down', 'Delete');
  const other = await logIn(farm);
  // The other user adds an entry in front and also changes "Old", which is deleted in the open
  // dialog.
  const filter = [saved('Theirs'), saved('Young'), saved('Old', '3'), saved('Ill')];
  const data = { filter_type: 'calves_list_filter_settings', filter };
  await other.ask({ cmd: 'SET_FILTER_SETTINGS', data });
  await settle(() => text().includes('Theirs'));
  find('app-dialog-buttons .primary').click();
  // The foreign entry joins the list, while the deletion of "Old" stands although the other user
  // changed it.
  await settle(() => names().join() === 'Theirs,Young,Ill');
});

test('a filter that another user saves at the same moment stays', async () => {
  const { farm, find, names, settle, type } = await openDialog([rowOf(search, '99')]);
  const cmd = 'SET_FILTER_SETTINGS';
  // Both answers follow one another at once.
  farm.disturbance.mishaps = [{ cmd, nth: 1, after: cmd }];
  await type('Name', 'Mine');
  find('app-dialog-buttons .primary').click();
  const heard = () => farm.heard().filter((command) => command['cmd'] === cmd);
  // openDialog has sent this command once to fill the list, so the second one is the dialog's own
  // save.
  await settle(() => heard().length === 2);
  // The other user has not heard of "Mine", so his list lacks it. Both new entries have to be
  // there in the end.
  const filter = [saved('Young'), saved('Old'), saved('Ill'), saved('Theirs')];
  const data = { filter_type: 'calves_list_filter_settings', filter };
  await (await logIn(farm)).ask({ cmd, data });
  await settle(() => names().join() === 'Young,Old,Ill,Mine,Theirs');
});
