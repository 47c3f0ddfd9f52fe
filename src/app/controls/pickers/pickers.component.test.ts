import { inputBinding, outputBinding, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { provideServices } from '../../provide-services';
import { testServices } from '../../testing/test-services';
import { IpAddressComponent } from './ip-address.component';
import { OvDatepickerComponent } from './ov-datepicker.component';
import { OvTimepickerMobileComponent } from './ov-timepicker-mobile.component';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 4, 15, 10) });
  // The test's document knows no dialogs.
  Object.assign(HTMLDialogElement.prototype, {
    scrollIntoView: () => undefined,
    show(this: HTMLDialogElement) {
      this.open = true;
    },
    showModal(this: HTMLDialogElement) {
      this.open = true;
    },
    close(this: HTMLDialogElement) {
      this.dispatchEvent(new Event('close'));
    },
  });
  const services = testServices();
  const { config, converters } = services;
  config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  converters.initClasses(services);
  converters.setTranslations({ ok: 'OK', set: 'Set', server_address_wrong: 'Wrong address' });
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
});
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

function open(type: Type<unknown>, output: string, inputs: Record<string, unknown>) {
  const results: unknown[] = [];
  const fixture = TestBed.createComponent(type, {
    bindings: [
      ...Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
      outputBinding(output, (result) => results.push(result)),
    ],
  });
  const element = fixture.nativeElement as HTMLElement;
  document.body.append(element);
  TestBed.tick();
  const find = (text: string) =>
    [...element.querySelectorAll('button')].find((button) => button.textContent.trim() === text);
  return {
    results,
    element,
    field: element.querySelector('input') as HTMLInputElement,
    button: find,
    click: (...texts: string[]) => {
      for (const text of texts) {
        find(text)?.click();
        TestBed.tick();
      }
    },
    press: (...keys: string[]) => {
      for (const key of keys) {
        const event = new KeyboardEvent('keydown', { key, bubbles: true });
        document.activeElement?.dispatchEvent(event);
        TestBed.tick();
      }
    },
  };
}

const noon = (month: number, date: number) => new Date(2024, month - 1, date, 12).getTime() / 1000;

function openCalendar(inputs: Record<string, unknown>) {
  const picker = open(OvDatepickerComponent, 'selected_date_output', inputs);
  picker.field.click();
  TestBed.tick();
  return picker;
}

test('a pick ends the calendar and shows the day; a refused one does neither', () => {
  const { results, element, field, click } = openCalendar({ allow_past_dates: true });
  click('16');
  expect(results).toEqual([]);
  expect(element.querySelector('dialog')).not.toBeNull();

  click('14');
  expect(results).toEqual([{ timestamp: noon(5, 14) }]);
  expect(field.value).toBe('2024-05-14');
  expect(element.querySelector('dialog')).toBeNull();
});

test('a calendar ends when the keyboard goes on to the next field', () => {
  const { element } = openCalendar({ position_relative: true });
  document.body.appendChild(document.createElement('button')).focus();
  TestBed.tick();
  expect(element.querySelector('dialog')).toBeNull();
});

test('each label belongs to its own field', () => {
  const fields = ['Birth', 'Sale'].map((label) => {
    const { field } = open(OvDatepickerComponent, 'selected_date_output', { label });
    expect(field.labels?.[0]?.textContent).toBe(label);
    return field.id;
  });
  expect(new Set(fields).size).toBe(2);
});

test('arrow keys go on into the next month', () => {
  const { press, element } = openCalendar({ selected_date_timestamp: noon(5, 31) });
  expect(document.activeElement?.textContent.trim()).toBe('31');
  press('ArrowRight', 'ArrowDown');
  expect(document.activeElement?.textContent.trim()).toBe('8');
  expect(element.querySelector('[aria-live]')?.textContent).toBe('June 2024');
});

test('a range counts once it is set, and whoever leaves before keeps the old one', () => {
  const { results, field, click, press, button } = openCalendar({
    allow_start_and_end: true,
    selected_date_start_timestamp: noon(5, 1),
    selected_date_timestamp: noon(5, 3),
  });
  click('20', '10');
  press('Escape');
  expect(field.value).toBe('2024-05-01 - 2024-05-03');

  field.click();
  TestBed.tick();
  click('20');
  expect(button('Set')?.disabled).toBe(true);
  click('10', 'Set');
  expect(results).toEqual([{ timestamps: { start: noon(5, 10), end: noon(5, 20) } }]);
  expect(field.value).toBe('2024-05-10 - 2024-05-20');
});

test('an emptied range shows nothing and cannot be emptied again', () => {
  const picker = open(OvDatepickerComponent, 'selected_date_output', { allow_start_and_end: true });
  expect(picker.field.value).toBe('2024-05-14 - 2024-05-15');
  picker.element.querySelector<HTMLElement>('.inside')?.click();
  TestBed.tick();
  expect(picker.results).toEqual([{ timestamps: { start: 0, end: Date.now() / 1000 + 86400 } }]);
  expect(picker.field.value).toBe('');
  expect(picker.element.querySelector('.inside')).toBeNull();
});

test('months are set as they stand, in the right order', () => {
  const { results, click } = openCalendar({
    no_days: true,
    allow_start_and_end: true,
    selected_date_start_timestamp: noon(5, 9),
    selected_date_timestamp: noon(2, 9),
  });
  click('Set');
  const start = new Date(2024, 1).getTime() / 1000;
  expect(results).toEqual([{ timestamps: { start, end: new Date(2024, 4).getTime() / 1000 } }]);
});

test.each([
  [{ time_hour: '07', time_minute: '30' }, [], '07:30'],
  [{ time_hour: 12, time_minute: 'x' }, [], '12:00'],
  [{}, ['0', '8', '4', '5', 'ArrowUp'], '08:46'],
  [{}, ['ArrowDown', 'Enter', '7'], '23:07'],
])('a time from %o with the keys %o is %s', (preset, keys, time) => {
  const { element, results, press, click } = open(OvTimepickerMobileComponent, 'close', {
    settings: { type: 'ov_timepicker_mobile', ...preset },
  });
  element.querySelector<HTMLElement>('[role=spinbutton]')?.focus();
  press(...keys);
  click('OK');
  const [time_hour, time_minute] = time.split(':');
  expect(results).toEqual([{ time_hour, time_minute }]);
});

test('a wrong server address keeps the dialog open and says why; none at all is fine', () => {
  const { results, element, field, click } = open(IpAddressComponent, 'close', {
    settings: { type: 'edit_ip_dialog', local_url: '192.168.1.20' },
  });
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    TestBed.tick();
  };
  type('http://farm:80');
  click('OK');
  vi.advanceTimersByTime(500);
  TestBed.tick();
  expect(results).toEqual([]);
  expect(element.textContent).toContain('Wrong address');

  type('farm.local ');
  click('OK');
  vi.advanceTimersByTime(500);
  type('');
  click('OK');
  expect(results).toEqual(['farm.local', '']);
});
