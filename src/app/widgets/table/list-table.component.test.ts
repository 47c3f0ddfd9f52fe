import { Component, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { FilterService } from '../filters/filter-service';
import type { ColumnPage, FieldOf, ListColumn } from '../table-header/columns';
import { CellDirective } from './cell.directive';
import { ListTable } from './list-table';
import { ListTableComponent } from './list-table.component';

interface Calf {
  id: number;
  age: number;
  pen: string;
}

type Column = ListColumn<Calf>;
const column = (name: FieldOf<Calf>, filter_order: number, more: Partial<Column> = {}): Column => ({
  name,
  text: name,
  width: 100,
  sort: name,
  filter_key: name,
  filter_type: 'number',
  filter_order,
  ...more,
});

/** A page of 100 calves, of which the first is the oldest. */
@Component({
  selector: 'app-test-page',
  imports: [CellDirective, ListTableComponent],
  template: `
    <app-list-table [table]="table">
      <ng-template appCell="pen" [of]="table" let-calf>
        <input [value]="calf.pen" [attr.aria-label]="'Pen of ' + calf.id" />
      </ng-template>
    </app-list-table>
  `,
})
class TestPageComponent {
  readonly calves = signal<Calf[]>(
    Array.from({ length: 100 }, (_, id) => ({ id, age: 100 - id, pen: id % 2 ? 'a' : 'b' })),
  );
  readonly pages = signal<ColumnPage<Calf>[]>([
    {
      columns: [
        column('id', 1, { always_visible: true }),
        column('age', 2),
        column('pen', 3, { filter_type: 'string' }),
      ],
    },
  ]);
  readonly filters = inject(FilterService);
  readonly table = new ListTable<Calf>({
    id: 'test-table',
    name: 'calves',
    rows: this.calves,
    key: 'id',
    rowName: ({ id }) => `Calf ${id}`,
    pages: this.pages,
    sort: { key: 'id', order: true },
    filterType: 'test_filter_settings',
    firstField: { key: 'pen', label: 'search_calf' },
    canSaveFilters: () => true,
  });
}

async function open() {
  const screen = await openScreen(TestPageComponent);
  const { element, fixture, settle } = screen;
  const rows = () =>
    [...element.querySelectorAll<HTMLElement>('.area [role=row]')].sort(
      (a, b) => Number(a.ariaRowIndex) - Number(b.ariaRowIndex),
    );
  await settle(() => rows().length > 0);
  return {
    ...screen,
    page: fixture.componentInstance,
    rows,
    names: () => rows().map((row) => Number(row.ariaLabel?.slice(5))),
    head: (name: string) => screen.find(`[role=columnheader]:has([aria-label="${name}"])`),
    press: (key: string) =>
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })),
  };
}

/** As if each character was 10 px wide. */
function measureTexts(): void {
  const measure = vi.spyOn(Element.prototype, 'getBoundingClientRect');
  onTestFinished(() => measure.mockRestore());
  measure.mockImplementation(function (this: Element) {
    return { width: 10 * this.textContent.trim().length } as DOMRect;
  });
}

test('readers of the screen hear of a table, its size, its order and each row', async () => {
  const { find, head, names, tap } = await open();
  expect(find('[role=grid]').getAttribute('aria-rowcount')).toBe('101');
  expect(find('[role=grid]').getAttribute('aria-colcount')).toBe('4');
  expect(names().slice(0, 3)).toEqual([0, 1, 2]);
  expect(head('id').ariaSort).toBe('ascending');
  await tap('age');
  expect([head('id').ariaSort, head('age').ariaSort]).toEqual(['none', 'ascending']);
  expect(names().slice(0, 3)).toEqual([99, 98, 97]);
  await tap('age');
  expect([head('age').ariaSort, names()[0]]).toEqual(['descending', 0]);
});

test('where a page has no footer, its table tells that the connection is lost', async () => {
  const { services, settle, text } = await open();
  services.config.setShowFooter(false);
  services.login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  await settle(() => text().includes('Connecting to the farm'));
});

test('a column has room for its longest text, and keeps it while the table is open', async () => {
  measureTexts();
  const { page, settle } = await open();
  const widths = () =>
    page.table.tableHeaderSettings.page()?.shown.map(({ calc_width }) => calc_width);
  const ageOfLast = async (age: number) => {
    page.calves.update((calves) => calves.with(-1, { id: 99, age, pen: 'a' }));
    await settle();
  };
  expect(widths()).toEqual([100, 100, 100]);
  await ageOfLast(1234567890123456);
  expect(widths()).toEqual([100, 160, 100]);
  await ageOfLast(1);
  expect(widths()).toEqual([100, 160, 100]);
});

test('the column for which somebody has turned the others stays, also when one of these grows', async () => {
  measureTexts();
  const { page, settle, tap } = await open();
  const shown = () =>
    page.table.tableHeaderSettings.page()?.shown.map(({ column: { name } }) => name);
  const columns = ['first', 'second', 'third'].map((name) => ({
    name,
    width: 100,
    write: ({ age }: Calf) => 'x'.repeat(name === 'second' && age > 100 ? 60 : 35),
  }));
  page.pages.set([{ columns }]);
  await settle(() => shown()?.length === 2);
  await tap('Next column');
  expect(shown()).toEqual(['second', 'third']);
  page.calves.update((calves) => calves.map((calf) => ({ ...calf, age: 101 })));
  await settle();
  expect(shown()).toEqual(['first', 'third']);
});

test('several columns sort one after the other, until that is switched off', async () => {
  const { find, head, names, settle, tap, page } = await open();
  const several = find<HTMLInputElement>('.switch input');
  several.click();
  await tap('pen', 'age');
  expect(names().slice(0, 2)).toEqual([99, 97]);
  await tap('pen');
  expect(names().slice(0, 2)).toEqual([98, 96]);
  expect(head('pen').textContent.trim()).toBe('pen 1');
  several.click();
  await settle();
  expect(names()[0]).toBe(0);
  expect(page.table.tableHeaderSettings.multi_sort()).toEqual([]);
  // Switched on again, it changes nothing before a column is chosen.
  await tap('age');
  expect(names()[0]).toBe(99);
  several.click();
  await settle();
  expect(names()[0]).toBe(99);
});

test('new data leave the focus and what is typed where they are', async () => {
  const { find, page, rows, settle } = await open();
  const field = find<HTMLInputElement>('[aria-label="Pen of 3"]');
  field.focus();
  field.value = 'half a wo';
  page.calves.update((calves) => [
    { id: 777, age: 1, pen: 'c' },
    ...calves.filter(({ id }) => id !== 2).map((calf) => ({ ...calf, age: calf.age + 1 })),
  ]);
  await settle();
  expect(document.activeElement).toBe(field);
  expect(field.value).toBe('half a wo');
  expect(rows()[2]?.textContent).toContain('98');
});

test('the row that is read stays in place when others come and go above it', async () => {
  const { page, settle } = await open();
  const { scrollSettings } = page.table;
  const read = () => page.table.rows()[scrollSettings.currentScrollMinIndex() - 1]?.id;
  scrollSettings.scrollToIndex(20);
  expect(read()).toBe(20);
  page.calves.update((calves) => [{ id: -1, age: 0, pen: 'c' }, ...calves]);
  await settle();
  expect([read(), scrollSettings.currentScrollMinIndex()]).toEqual([20, 22]);
  page.calves.update((calves) => calves.filter(({ id }) => id > 15));
  await settle();
  expect(read()).toBe(20);
  // It goes itself: the next one stays where it is.
  page.calves.update((calves) => calves.filter(({ id }) => id !== 20));
  await settle();
  expect(scrollSettings.currentScrollMinIndex()).toBe(4);
});

test('a slow machine draws a jump in parts, and in the end all of it', async () => {
  const { find, names, page, press, settle } = await open();
  page.pages.set([{ columns: [column('id', 1), column('age', 2)] }]);
  await settle(() => !document.querySelector('.area input'));
  let time = performance.now();
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 10));
  find('.area [tabindex="0"]').focus();
  press('End');
  // Nobody waits for the row that gets the focus.
  expect(document.activeElement?.ariaLabel).toBe('Calf 99');
  expect(names().filter((calf) => calf >= 82).length).toBeLessThan(3);
  await settle(() => names()[0] === 82);
  expect(names()).toEqual(Array.from({ length: 18 }, (_, at) => 82 + at));
  vi.restoreAllMocks();
});

test('the keyboard reaches every row, and the focus outlives the row that has it', async () => {
  const { find, names, page, press, settle } = await open();
  const focused = () => document.activeElement?.ariaLabel;
  find('.area [tabindex="0"]').focus();
  expect(focused()).toBe('Calf 0');
  press('ArrowDown');
  press('ArrowDown');
  expect(focused()).toBe('Calf 2');
  press('PageDown');
  expect(focused()).toBe('Calf 14');
  press('End');
  expect([focused(), names().at(-1)]).toEqual(['Calf 99', 99]);
  page.calves.update((calves) => calves.slice(0, 50));
  await settle(() => focused() === 'Calf 49');
  press('Home');
  expect(focused()).toBe('Calf 0');
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter']) press(key);
  expect(focused()).toBe('Pen of 0');
});

test('the keyboard goes from cell to cell, and on to columns out of view', async () => {
  const { find, page, press, settle } = await open();
  page.pages.set([{ columns: ['a', 'b', 'c', 'd'].map((name) => ({ name, width: 300 })) }]);
  await settle(() => document.querySelectorAll('.td-b').length > 0);
  find('[aria-label="Calf 3"]').focus();
  const place = () => /td-(.)/.exec(document.activeElement?.className ?? '')?.[1];
  const way: unknown[] = [];
  for (const key of ['Right', 'Right', 'Down', 'Left', 'Right', 'Right', 'Right']) {
    press(`Arrow${key}`);
    await settle();
    way.push(place());
  }
  expect(way).toEqual(['a', 'b', 'b', 'a', 'b', 'c', 'd']);
  expect(document.activeElement?.closest('[role=row]')?.ariaLabel).toBe('Calf 4');
});

test('the keyboard goes on with the next column also where several come into view', async () => {
  const { find, page, press, settle } = await open();
  const widths = { a: 400, b: 400, c: 100, d: 100 };
  page.pages.set([{ columns: Object.entries(widths).map(([name, width]) => ({ name, width })) }]);
  await settle(() => document.querySelectorAll('.td-b').length > 0);
  expect(document.querySelector('.td-c')).toBeNull();
  find('[aria-label="Calf 3"] .td-b').focus();
  press('ArrowRight');
  await settle(() => document.querySelectorAll('.td-d').length > 0);
  expect(document.activeElement?.className).toContain('td-c');
});

test('whoever clears filters that nothing fits goes on in the rows', async () => {
  const { find, page, settle, tap } = await open();
  page.table.filter_instances.set([
    {
      selected_filter: { key: 'age', type: 'number', label: '', value: 'age', column_name: 'age' },
      selected_operator: { key: '>', value: '>' },
      filter_value: '1000',
    },
  ]);
  await settle(() => document.querySelector('app-empty') !== null);
  find('app-empty button').focus();
  await tap('Clear filters');
  expect(document.activeElement?.ariaLabel).toBe('Calf 0');
});

test('one press too many on the column button sorts by no head that has come in its place', async () => {
  const { find, page, settle, tap } = await open();
  const { tableHeaderSettings: head } = page.table;
  page.pages.set([
    {
      columns: [column('id', 1), column('age', 2), column('pen', 3)].map((entry) => ({
        ...entry,
        width: 350,
      })),
    },
  ]);
  await settle(() => head.page()?.column_end === 2);
  find('[aria-label="Next column"]').focus();
  await tap('Next column');
  // The button has gone, and the keyboard goes on beside the column that it has brought.
  expect(document.activeElement?.ariaLabel).toBe('pen');
  await tap('age');
  expect([head.page()?.column_end, head.sort().key]).toEqual([3, 'id']);
  vi.setSystemTime(Date.now() + 1000);
  await tap('age');
  expect(head.sort().key).toBe('age');
  vi.useRealTimers();
});

test('columns that were turned stay so while the farm goes on, and when the table comes back', async () => {
  const { page, settle, tap } = await open();
  const pageOf = () => ({ columns: ['a', 'b', 'c', 'd'].map((name) => ({ name, width: 300 })) });
  const last = () => page.table.tableHeaderSettings.page()?.column_end;
  page.pages.set([pageOf(), pageOf()]);
  await settle(() => last() === 2);
  await tap('Next column');
  expect(last()).toBe(3);
  page.pages.set([pageOf(), pageOf()]);
  await settle();
  expect(last()).toBe(3);
  await tap('Next page of columns');
  expect(last()).toBe(2);
  await tap('Next page of columns');
  expect(last()).toBe(3);
  const again = TestBed.createComponent(TestPageComponent).componentInstance;
  again.pages.set([pageOf()]);
  await settle(() => again.table.tableHeaderSettings.page()?.column_end === 3);
});

test('a saved filter brings its rows, switches and order, and stays as it was saved', async () => {
  const { find, names, page, services, settle } = await open();
  const saved = {
    filter_settings_name: 'Young',
    filter_instances: [
      { selected_operator: '<' as const, selected_filter: 'age', filter_value: '4' },
      { selected_operator: '=' as const, selected_filter: 'gone', filter_value: '4' },
      { selected_operator: '=' as const, filter_value: 'a' },
    ],
    filter: { filter_multi_sort: false },
    sort: { key: 'age', order: true },
  };
  services.dataHandler.sendMessageCallback('EVENT_FILTER_SETTINGS', {
    filter_type: 'test_filter_settings',
    filter: [saved],
  });
  expect(page.table.fields().map(({ value }) => value)).toEqual([
    'Search for a calf',
    '#Young',
    'id',
    'age',
    'pen',
  ]);
  page.table.applyCustomFilter('Young');
  await settle();
  // The row that names no column looks where the page's first field does.
  expect(names()).toEqual([99, 97]);
  const value = find<HTMLInputElement>('app-list-search input');
  value.value = '3';
  value.dispatchEvent(new Event('input'));
  await settle(() => names().length === 1);
  expect(page.filters.getFilterSetting('test_filter_settings', 'Young')).toEqual(saved);
});
