import { Component, inject, signal, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { FieldFaults } from '../../core/editing/field-faults';
import { provideServices } from '../../provide-services';
import { testServices } from '../../testing/test-services';
import type { CustomPopover } from './input-field';
import type { InputResult } from './input-rules';
import { InputTwoWayDatabindingComponent } from './input-two-way-databinding.component';
import { InputComponent } from './input.component';

afterEach(() => vi.useRealTimers());

/** Opens a page with one field and gives hands to type into it. */
function open<T>(page: Type<T>) {
  vi.useFakeTimers();
  const services = testServices();
  services.converters.initClasses(services);
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
  const fixture = TestBed.createComponent(page);
  document.body.append(fixture.nativeElement as HTMLElement);
  TestBed.tick();
  const element = fixture.nativeElement as HTMLElement;
  const field = element.querySelector('input') as HTMLInputElement;
  return {
    services,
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
    [type]="type()"
    [min]="20"
    [max]="max()"
    [input]="value()"
    [trigger_validation]="trigger()"
    [custom_popover]="custom()"
    (output)="results.push($event)"
  />`,
})
class RecordPageComponent {
  readonly type = signal<'integer' | 'float'>('integer');
  readonly value = signal<number | undefined>(610);
  readonly max = signal(60);
  readonly trigger = signal(false);
  readonly custom = signal<CustomPopover | undefined>(undefined);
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

test('with the trigger a value replaces what is being typed, unless it is the same', () => {
  const { page, field, type } = open(RecordPageComponent);
  const give = (value: number) => {
    page.value.set(value);
    page.trigger.update((trigger) => !trigger);
    TestBed.tick();
  };
  page.type.set('float');
  field.select();
  type('25.');
  give(25);
  expect(field.value).toBe('25.');
  give(30);
  expect(field.value).toBe('30');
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

  // Whoever goes on typing is heard again.
  wait(1000);
  type('1');
  wait(600);
  type('0');
  expect(field.value).toBe('60');

  page.max.set(900);
  TestBed.tick();
  field.select();
  type('45,7');
  expect(field.value).toBe('45');
});

test('a message waits until typing rests, and stays as long as the entry', () => {
  const { page, field, type, message, wait } = open(RecordPageComponent);
  field.select();
  type('4');
  wait(100);
  type('5');
  wait(1000);
  expect(message()).toBeUndefined();

  field.select();
  type('425');
  wait(250);
  expect(field.value).toBe('42');
  page.trigger.set(true);
  TestBed.tick();
  field.blur();
  field.focus();
  wait(10_000);
  expect(message()).toContain('only_integer');
  type('x');
  field.select();
  type('43');
  expect(message()).toBeUndefined();
});

test('a message of the page goes before that of the field, and leaves it in its place', () => {
  const { page, field, type, message, wait } = open(RecordPageComponent);
  const tell = (custom: CustomPopover) => {
    page.custom.set(custom);
    TestBed.tick();
  };
  field.select();
  type('6');
  wait(250);
  tell({ text: 'Taken', style: 'error' });
  wait(5000);
  expect(message()).toBe('Taken');
  tell({});
  expect(message()).toContain('only_integer');

  tell({ text: 'Taken', style: 'warning', display_timeout: 5000 });
  wait(4900);
  expect(message()).toBe('Taken');
  wait(100);
  expect(message()).toContain('only_integer');

  tell({ text: 'Taken', style: 'error' });
  type('0');
  expect(message()).toBeUndefined();
});

test('decimals are typed and shown as the language writes them', () => {
  const { page, field, type, services } = open(RecordPageComponent);
  services.dataHandler.setSettings({ language: 'de' });
  page.type.set('float');
  page.value.set(25.5);
  page.trigger.set(true);
  TestBed.tick();
  expect(field.value).toBe('25,5');
  field.setSelectionRange(1, 2);
  type('7');
  expect(field.value).toBe('27,5');
  expect(page.results.at(-1)).toMatchObject({ value: 27.5, error_length: false });
});

@Component({
  imports: [InputTwoWayDatabindingComponent],
  providers: [FieldFaults],
  template: `<app-input-two-way-databinding
    type="integer"
    label="Age"
    [min]="5"
    [max]="50"
    [input]="value()"
  />`,
})
class FormComponent {
  readonly value = signal(99);
  readonly faults = inject(FieldFaults);
}

test('a form hears what is wrong with the entries in its fields, not with what a record holds', () => {
  const { page, type, field } = open(FormComponent);
  const fault = () => page.faults.first();
  expect(fault()).toBeUndefined();
  field.select();
  type('4');
  expect(fault()).toMatch(/^Age: /);
  type('0');
  expect(fault()).toBeUndefined();
  // The field cuts 400 back to 40.
  type('0');
  expect(fault()).toMatch(/^Age: /);
  field.dispatchEvent(new FocusEvent('blur'));
  page.value.set(70);
  TestBed.tick();
  expect(fault()).toBeUndefined();
});
