import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ModalRequest, OpenDialog } from '../core/window/dialogs';
import { provideServices } from '../provide-services';
import type { Services } from '../services';
import { testServices } from '../testing/test-services';
import { RootComponent } from './root.component';

let services: Services;
let fixture: ComponentFixture<RootComponent>;
/** Something on the page that has the focus before a dialog opens. */
let button: HTMLButtonElement;

beforeEach(async () => {
  services = testServices();
  TestBed.configureTestingModule({ providers: [provideServices(services), provideRouter([])] });
  fixture = TestBed.createComponent(RootComponent);
  await fixture.whenStable();
  button = document.createElement('button');
  document.querySelector('.frame')?.append(button);
  button.focus();
});

const escape = () => new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
const dialogs = () => Array.from(document.querySelectorAll<HTMLElement>('[role=dialog]'));
const withFocus = () => dialogs().find((dialog) => dialog.contains(document.activeElement));

async function open(request: Partial<OpenDialog> = {}): Promise<HTMLElement | undefined> {
  services.config.openModal({ type: 'text_dialog', ...request } as ModalRequest<'text_dialog'>);
  await fixture.whenStable();
  return dialogs().at(-1);
}

async function press(dialog?: HTMLElement, at = 0): Promise<void> {
  dialog?.querySelectorAll('button')[at]?.click();
  await fixture.whenStable();
}

test('closing the middle one of three dialogs leaves the others, and the focus, where they are', async () => {
  const [first, middle, last] = [await open(), await open(), await open()];
  expect(withFocus()).toBe(last);
  await press(middle);
  expect(dialogs()).toEqual([first, last]);
  expect(withFocus()).toBe(last);

  await press(last);
  expect(withFocus()).toBe(first);
  await press(first);
  expect(document.activeElement).toBe(button);
});

test('a dialog that opens another one when it closes hands the focus on, and back to the page', async () => {
  const results: unknown[] = [];
  const first = await open({
    callback: (result: unknown) => {
      results.push(result);
      services.config.openModal({ type: 'info_dialog' });
    },
  });
  // A second click of an impatient finger comes before the dialog is gone.
  first?.querySelectorAll('button')[1]?.click();
  await press(first, 1);
  expect(results).toEqual([{ text_dialog: true }]);
  expect(dialogs()).toHaveLength(1);
  expect(withFocus()).toBe(dialogs()[0]);

  await press(dialogs()[0]);
  expect(document.activeElement).toBe(button);
});

test.each([
  ['Escape', () => document.activeElement?.dispatchEvent(escape())],
  ["The phone's back button", () => services.config.triggerHeaderComponent()],
])('%s cancels a question, but not a message that has to be read', async (_, press) => {
  const callback = vi.fn();
  await open({ callback });
  press();
  await fixture.whenStable();
  expect(callback.mock.calls).toEqual([[undefined]]);

  await open({ type: 'info_dialog' });
  press();
  await fixture.whenStable();
  expect(dialogs()).toHaveLength(1);
});
