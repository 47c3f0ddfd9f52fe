import { inputBinding, outputBinding, type Binding, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test } from 'vitest';
import type { SelectItem } from '../../core/window/dialogs';
import { provideServices } from '../../provide-services';
import type { Services } from '../../services';
import { testServices } from '../../testing/test-services';
import { MultiSelectComponent } from './multi-select.component';
import { OvSelectMobileComponent } from './ov-select-mobile.component';
import { OvSelectPpComponent } from './ov-select-pp.component';
import { SelectDialogComponent } from '../../shell/dialogs/select-dialog.component';
import { OvSelectComponent } from './ov-select.component';

let services: Services;

beforeEach(() => {
  services = testServices();
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
});

function open(type: Type<unknown>, inputs: Record<string, unknown>, ...outputs: Binding[]) {
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const fixture = TestBed.createComponent(type, { bindings: [...bindings, ...outputs] });
  const element = fixture.nativeElement as HTMLElement;
  TestBed.tick();
  const buttons = () => [...element.querySelectorAll('button')];
  return {
    element,
    text: () => element.textContent.trim().replace(/\s+/g, ' '),
    pressed: () =>
      buttons()
        .filter(({ ariaPressed, ariaChecked }) => (ariaPressed ?? ariaChecked) === 'true')
        .map((button) => button.textContent.trim()),
    tap: (text: string) => {
      buttons()
        .find((button) => button.textContent.includes(text))
        ?.click();
      TestBed.tick();
    },
  };
}

const one = { key: 1, value: 'One' };
const two = { key: 2, value: 'Two' };

function openOverlay(callback?: (item: SelectItem) => void) {
  const { config, dataHandler } = services;
  config.show_select.set(true);
  config.selected_item_callback.set(callback);
  const picks: unknown[] = [];
  dataHandler.getMessage().subscribe(({ state, data }) => picks.push([state, data]));
  const overlay = open(OvSelectMobileComponent, {
    id: 'pen',
    headline: 'farm',
    obj_array: [one, two],
    selected_object: { key: '1' },
    callback,
  });
  return { ...overlay, picks };
}

test('a pick is posted with the id of the opening, and the page closes the overlay', () => {
  const { tap, pressed, picks } = openOverlay();
  expect(pressed()).toEqual([]);
  tap('Two');
  tap('One');
  expect(picks).toEqual([
    ['SELECT_ITEM', { id: 'pen', obj: two }],
    ['SELECT_ITEM', { id: 'pen', obj: one }],
  ]);
  expect(pressed()).toEqual(['One']);
  expect(services.config.current_select()).toBe('');
  expect(services.config.show_select()).toBe(true);
});

test('a callback gets the pick in place of the bus', () => {
  const called: SelectItem[] = [];
  const { tap, picks } = openOverlay((item) => called.push(item));
  tap('Two');
  expect(called).toEqual([two]);
  expect(picks).toEqual([]);
});

test('closing without a pick forgets the callback, so that it answers no other select', () => {
  const { element } = openOverlay(() => undefined);
  element.querySelector('h2')?.click();
  expect(services.config.show_select()).toBe(false);
  expect(services.config.selected_item_callback()).toBeUndefined();
});

test('the button asks its page for the entries', () => {
  const { config, dataHandler } = services;
  dataHandler.getMessage().subscribe(({ state, data }) => {
    if (state === 'OPEN_SELECT' && data === 'language') config.select_items.set([one, two]);
  });
  const inputs = { id: 'language', headline: 'farm', obj_array: [one, two], selected_object: one };
  open(OvSelectComponent, inputs).tap('One');
  expect(config.show_select()).toBe(true);
  expect(config.current_select()).toBe('language');
  expect(config.select_items()).toEqual([one, two]);
});

test('of thousands of entries the first are drawn, and all can be found', () => {
  const obj_array = Array.from({ length: 5000 }, (_, key) => ({ key, value: `Entry ${key}` }));
  const settings = { type: 'select_mobile', content: { obj_array } };
  const { element, text } = open(SelectDialogComponent, { settings });
  const rows = () => element.querySelectorAll('.row').length;
  expect(rows()).toBeLessThan(500);
  element.querySelector<HTMLElement>('.none button')?.click();
  TestBed.tick();
  expect(rows()).toBeGreaterThan(1000);
  const search = element.querySelector('input');
  if (search) search.value = 'entry 4999';
  search?.dispatchEvent(new Event('input'));
  TestBed.tick();
  expect(rows()).toBe(1);
  expect(text()).toContain('Entry 4999');
});

test.each([
  [{ obj_array: [] }, '', false],
  [{ obj_array: [one], selected_object: two }, 'One', false],
  [{ obj_array: [one], selected_object: one, allow_one_value: true }, 'One', true],
  [{ obj_array: [one, two], selected_object: {} }, '...', true],
  [{ obj_array: [7, 8], selected_object: 7, is_normal_array: true }, '7', true],
  [{ obj_array: ['Monday'], selected_object: 'Monday', is_normal_array: true }, 'Monday', true],
])('the face of a select with %j is "%s"; it is a button: %s', (inputs, face, isButton) => {
  const { element, text } = open(OvSelectPpComponent, inputs);
  expect(text()).toBe(face);
  expect(element.querySelector('button') !== null).toBe(isButton);
});

test('a choice in the dialog is shown and reported as a copy; cancelling changes nothing', () => {
  const reported: unknown[] = [];
  const inputs = { obj_array: [one, two], selected_object: one };
  const output = outputBinding('selected_item_output', (item) => reported.push(item));
  const { text, tap } = open(OvSelectPpComponent, inputs, output);
  const { config } = services;
  const answer = (result: unknown) => {
    tap('');
    const [request] = config.open_modals();
    if (request) config.closeModal(result, request);
    TestBed.tick();
  };
  answer(undefined);
  answer({ key: 2 });
  expect(text()).toBe('One');
  expect(reported).toEqual([]);

  answer(two);
  expect(text()).toBe('Two');
  expect(reported).toEqual([two]);
  expect(reported[0]).not.toBe(two);
});

test('typing searches a long list, and what it leaves alone Enter picks', () => {
  const numbers = Array.from({ length: 200 }, (_, index) => index + 1);
  const picks: unknown[] = [];
  const request = { type: 'select_mobile_array', content: { obj_array: numbers } };
  const output = outputBinding('close', (pick) => picks.push(pick));
  const { element } = open(SelectDialogComponent, { settings: request }, output);
  const field = element.querySelector('input') as HTMLInputElement;
  const press = (target: Element | null, key: string) =>
    target?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  document.body.append(element);
  press(element.querySelector('button.row'), '1');
  expect(document.activeElement).toBe(field);

  field.value = '19';
  field.dispatchEvent(new Event('input'));
  TestBed.tick();
  expect(element.querySelectorAll('button.row')).toHaveLength(12);
  press(field, 'Enter');
  expect(picks).toEqual([]);

  field.value = ' 199 ';
  field.dispatchEvent(new Event('input'));
  TestBed.tick();
  press(field, 'Enter');
  expect(picks).toEqual([199]);
});

test('ticks stay on the records of the page, and a full choice blocks the others', () => {
  const hidden = { key: 0, value: 'Hidden', active: true };
  const records: SelectItem[] = [hidden, { ...one }, { ...two }, { key: 3, value: 'Three' }];
  const results: unknown[] = [];
  const inputs = { obj_array: records, max_selected_objects: 2 };
  const output = outputBinding('selected_items_output', (result) => results.push(result));
  const { tap, pressed } = open(MultiSelectComponent, inputs, output);

  tap('One');
  tap('Two');
  expect(pressed()).toEqual(['One']);
  tap('Ok');
  expect(results).toEqual([[{ key: 0, value: 'Hidden' }, one]]);

  tap('One');
  tap('Three');
  tap('Abort');
  expect(results[1]).toBeUndefined();
  expect(records.map(({ active }) => Boolean(active))).toEqual([true, false, false, true]);
});
