import { Component, signal, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { readBuildSettings } from '../../platform/build-settings';
import { provideServices } from '../../provide-services';
import { buildServices } from '../../services';
import { testPlatform } from '../../testing/test-platform';
import { TestRouter } from '../../testing/test-router';
import type { InputResult } from './input-rules';
import { InputTwoWayDatabindingComponent } from './input-two-way-databinding.component';
import { InputComponent } from './input.component';

afterEach(() => vi.useRealTimers());

/** Opens a page with one field and gives hands to type into it. */
function open<T>(page: Type<T>) {
  vi.useFakeTimers();
  const services = buildServices(testPlatform(), readBuildSettings({}), new TestRouter());
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
  const fixture = TestBed.createComponent(page);
  document.body.append(fixture.nativeElement as HTMLElement);
  TestBed.tick();
  const element = fixture.nativeElement as HTMLElement;
  const field = element.querySelector('input') as HTMLInputElement;
  return {
    page: fixture.componentInstance,
    field,
    message: () => element.ownerDocument.querySelector('.message')?.textContent.trim(),
    type: (text: string) => {
      field.focus();
      for (const character of text) {
        field.setRangeText(character, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end');
        field.dispatchEvent(new Event('input'));
        TestBed.tick();
      }
    },
    press: (key: string) => {
      field.dispatchEvent(new KeyboardEvent('keydown', { key }));
      TestBed.tick();
    },
    wait: (milliseconds: number) => {
      vi.advanceTimersByTime(milliseconds);
      TestBed.tick();
    },
  };
}

const isUsable = (result: InputResult) => !result.error_length && !result.error_validation;

@Component({
  imports: [InputTwoWayDatabindingComponent],
  template: `<app-input-two-way-databinding
    type="float"
    [min]="2"
    [max]="99"
    [input]="value()"
    (output)="store($event)"
  />`,
})
class ForgetfulPageComponent {
  readonly value = signal<number>(0);
  readonly results: InputResult[] = [];

  store(result: InputResult): void {
    this.results.push(result);
    this.value.set(isUsable(result) ? Number(result.value) : 0);
  }
}

test('what a page makes of an unfinished entry does not reach the one who types', () => {
  const { page, field, type } = open(ForgetfulPageComponent);
  expect(page.results).toHaveLength(1);
  field.select();
  type('1');
  expect(page.value()).toBe(0);
  expect(field.value).toBe('1');

  type('5.');
  expect(page.value()).toBe(15);
  expect(field.value).toBe('15.');

  // A late answer of the server to the first digits.
  page.value.set(1);
  TestBed.tick();
  type('2');
  expect(field.value).toBe('15.2');
  expect(page.value()).toBe(15.2);
});

test('a page that keeps what is left of an entry takes the warning about it from nobody', () => {
  const { page, field, type, message, wait } = open(ForgetfulPageComponent);
  field.select();
  type('99');
  field.setSelectionRange(0, 0);
  type('1');
  wait(250);
  expect(page.value()).toBe(19);
  expect(page.results.at(-1)).toMatchObject({ value: 19, warning_length: true });
  expect(message()).toContain('only_values');
});

test('once the entry has ended, the page may change it', () => {
  const { page, field, type, press } = open(ForgetfulPageComponent);
  field.select();
  type('45');
  press('Enter');
  page.value.set(7);
  TestBed.tick();
  expect(field.value).toBe('7');
});

@Component({
  imports: [InputComponent],
  template: `<app-input
    type="integer"
    [min]="20"
    [max]="max()"
    [input]="value()"
    [trigger_validation]="trigger()"
    [custom_popover]="custom()"
    (output)="results.push($event)"
  />`,
})
class RecordPageComponent {
  readonly value = signal<number | undefined>(610);
  readonly max = signal(60);
  readonly trigger = signal(false);
  readonly custom = signal<{ text?: string; style?: 'error' | 'warning' } | undefined>(undefined);
  readonly results: InputResult[] = [];
}

test('a starting value stays as it is, and is reported only when somebody comes to it', () => {
  const { page, field, message, wait } = open(RecordPageComponent);
  wait(1000);
  expect(field.value).toBe('610');
  expect(page.results).toEqual([]);
  expect(message()).toBeUndefined();

  field.focus();
  wait(1000);
  expect(page.results).toMatchObject([{ value: 610, error_length: true }]);
  expect(message()).toContain('only_integer');
});

test('a new value alone leaves the text; with the trigger it takes its place', () => {
  const { page, field } = open(RecordPageComponent);
  page.value.set(30);
  TestBed.tick();
  expect(field.value).toBe('610');
  expect(page.results).toMatchObject([{ value: 610, error_length: true }]);

  page.value.set(40);
  page.trigger.set(true);
  TestBed.tick();
  expect(field.value).toBe('40');
  expect(page.results.at(-1)).toMatchObject({ value: 40, error_length: false });
});

test('a trigger leaves alone what is being typed, and shows what is wrong with it', () => {
  const { page, field, type, message, wait } = open(RecordPageComponent);
  field.select();
  type('4');
  page.value.set(0);
  page.trigger.set(true);
  TestBed.tick();
  type('5');
  expect(field.value).toBe('45');

  field.select();
  type('7');
  field.blur();
  page.trigger.set(false);
  TestBed.tick();
  page.trigger.set(true);
  TestBed.tick();
  wait(250);
  expect(field.value).toBe('7');
  expect(message()).toContain('only_integer');
});

test('a stray character vanishes at once, and the caret stays where it was', () => {
  const { field, type } = open(RecordPageComponent);
  field.select();
  type('45');
  field.setSelectionRange(1, 1);
  type('x');
  expect(field.value).toBe('45');
  expect(field.selectionStart).toBe(1);
});

test('digits behind something refused make no other number of what was typed', () => {
  const { page, field, type, wait } = open(RecordPageComponent);
  field.select();
  type('610');
  expect(field.value).toBe('6');
  expect(page.results.at(-1)).toMatchObject({ value: 6, error_length: true });

  wait(2000);
  type('0');
  expect(field.value).toBe('60');

  page.max.set(900);
  TestBed.tick();
  field.select();
  type('45,7');
  expect(field.value).toBe('45');
});

test('a message waits until typing rests; a warning goes by itself, an error when it is mended', () => {
  const { page, field, type, message, wait } = open(RecordPageComponent);
  field.select();
  type('4');
  wait(100);
  type('5');
  wait(1000);
  expect(message()).toBeUndefined();

  type('x');
  wait(250);
  expect(message()).toContain('only_integer');
  wait(3000);
  expect(message()).toBeUndefined();

  field.select();
  type('6');
  wait(5000);
  expect(message()).toContain('only_integer');
  type('0');
  expect(message()).toBeUndefined();

  page.custom.set({ text: 'Taken', style: 'error' });
  TestBed.tick();
  wait(5000);
  expect(message()).toBe('Taken');
  page.custom.set({});
  TestBed.tick();
  expect(message()).toBeUndefined();
});

test('an error leaves the next field in sight, and is told again to whoever comes back', () => {
  const { field, type, message, wait } = open(RecordPageComponent);
  const next = document.body.appendChild(document.createElement('button'));
  field.select();
  type('7');
  next.focus();
  wait(250);
  expect(message()).toContain('only_integer');
  wait(3000);
  expect(message()).toBeUndefined();
  expect(field.ariaInvalid).toBe('true');

  field.focus();
  wait(250);
  expect(message()).toContain('only_integer');
});
