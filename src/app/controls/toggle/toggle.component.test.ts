import { inputBinding, outputBinding, signal, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { provideServices } from '../../provide-services';
import { testServices } from '../../testing/test-services';
import { OvCheckboxComponent } from './ov-checkbox.component';
import { OvRadiobuttonComponent } from './ov-radiobutton.component';
import type { StateChange } from './toggle';

beforeEach(() => {
  const services = testServices();
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
});

function open(state: () => unknown, active?: boolean, type: Type<unknown> = OvCheckboxComponent) {
  const reports: boolean[] = [];
  const fixture = TestBed.createComponent(type, {
    bindings: [
      inputBinding('state', state),
      inputBinding('active', () => active),
      outputBinding<StateChange>('output', (change) => reports.push(change.state)),
    ],
  });
  TestBed.tick();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input') as HTMLInputElement;
  return { box, reports };
}

test.each([
  [undefined, false],
  [null, false],
  [0, false],
  ['0', false],
  ['false', false],
  ['', false],
  [1, true],
  ['1', true],
  ['true', true],
  [7, true],
])('the state %j is shown as %s, and taps report its opposite first', (state, ticked) => {
  const { box, reports } = open(() => state);
  expect(box.checked).toBe(ticked);
  box.click();
  TestBed.tick();
  box.click();
  expect(reports).toEqual([!ticked, ticked]);
});

test('a value bound later is read in the same way', () => {
  const state = signal('1');
  const { box } = open(state);
  state.set('0');
  TestBed.tick();
  expect(box.checked).toBe(false);
});

test('a locked box ignores taps', () => {
  const { box, reports } = open(() => true, false);
  box.click();
  expect(box.checked).toBe(true);
  expect(reports).toEqual([]);
});

test('a chosen radio button reports taps, and shows what the page makes of them', () => {
  const state = signal(true);
  const { box, reports } = open(state, undefined, OvRadiobuttonComponent);
  box.click();
  TestBed.tick();
  expect(reports).toEqual([false]);
  expect(box.checked).toBe(true);

  box.click();
  state.set(false);
  TestBed.tick();
  expect(reports).toEqual([false, false]);
  expect(box.checked).toBe(false);
});
