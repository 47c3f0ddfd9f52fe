/** Opens one screen or control in a test, with the whole app behind it. */
import { readdirSync, readFileSync } from 'node:fs';
import {
  inputBinding,
  outputBinding,
  reflectComponentType,
  type InputSignalWithTransform,
  type OutputRef,
  type Type,
} from '@angular/core';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { expect, onTestFinished, vi } from 'vitest';
import { Farm } from '../../../farm/farm';
import type { LabelTable } from '../core/store/records';
import type { Environment } from '../platform/build-settings';
import type { MemoryStore } from '../platform/memory-store';
import type { Bluetooth } from '../platform/platform';
import { provideServices } from '../provide-services';
import type { Services } from '../services';
import { fakeLayout } from './fake-layout';
import { testPlatform } from './test-platform';
import { testServices } from './test-services';

/** The English texts of every area. */
const english = Object.assign(
  {},
  ...readdirSync('labels/en').map(
    (file) => JSON.parse(readFileSync(`labels/en/${file}`, 'utf8')) as LabelTable,
  ),
) as LabelTable;

/** The farm server names the user's language, and the app then takes its texts from here. */
const shipped = {
  './assets/label/languages.json': ['en'],
  './assets/label/en.json': english,
};

/** The inputs of a component by name, each with the type of its value. */
type InputsOf<Component> = {
  [
    Name in keyof Component as Component[Name] extends InputSignalWithTransform<unknown, unknown>
      ? Name
      : never
  ]?: Component[Name] extends InputSignalWithTransform<unknown, infer Value> ? Value : never;
};

type OutputsOf<Component> = {
  [
    Name in keyof Component as Component[Name] extends OutputRef<unknown> ? Name : never
  ]: Component[Name] extends OutputRef<infer Value> ? Value[] : never;
};

export interface Surroundings {
  /** Who is logged in, on the farm's own page; nobody when not given. */
  user?: string;
  environment?: Environment;
  /** Another farm than a new one. */
  farm?: Farm;
  /** The device is a phone with this adapter. */
  bluetooth?: Bluetooth;
  /** Carried over to play a restart. */
  store?: MemoryStore;
}

export interface Screen<Component> {
  services: Services;
  farm: Farm;
  fixture: ComponentFixture<Component>;
  element: HTMLElement;
  /** What each output has told so far. */
  told: OutputsOf<Component>;
  /** What a person reads, in one line. */
  text: () => string;
  /** The first element that fits. Fails when there is none. */
  find: <Found extends HTMLElement = HTMLElement>(selector: string) => Found;
  /** The button, link, option or tick with this text. Fails when there is none. */
  button: (text: string) => HTMLButtonElement;
  tap: (...texts: string[]) => Promise<void>;
  /** The field with this label. Fails when there is none. */
  field: (label: string) => HTMLInputElement;
  /** Types this in place of what the field with this label holds, and leaves the field. */
  type: (label: string, text: string) => Promise<void>;
  /** Waits until the screen has drawn everything, or for something that an answer brings about. */
  settle: (isReached?: () => boolean) => Promise<void>;
  /** Sets the clock of the device, as if it had slept until then. */
  sleepUntil: (time: Date | number) => Promise<void>;
}

/** This time on the next day, which may be 23 or 25 hours away. */
export const tomorrow = () => new Date().setDate(new Date().getDate() + 1);

export async function openScreen<Component>(
  type: Type<Component>,
  inputs: InputsOf<Component> = {},
  { user, environment = 'VELMORA.LOCAL', farm = new Farm(), bluetooth, store }: Surroundings = {},
): Promise<Screen<Component>> {
  fakeLayout();
  const platform = testPlatform({ farm, shipped, bluetooth, store });
  const services = testServices({ settings: { environment }, platform });
  onTestFinished(() => {
    services.config.stop();
    farm.stop();
  });
  services.converters.setTranslations(english);
  services.config.start();
  await services.login.restored();
  if (user) await logIn(services, user);

  TestBed.configureTestingModule({ providers: [provideServices(services)] });
  const told: Record<string, unknown[]> = {};
  const outputs = (reflectComponentType(type)?.outputs ?? []).map(({ templateName }) => {
    const values: unknown[] = (told[templateName] = []);
    return outputBinding(templateName, (value) => void values.push(value));
  });
  const fixture = TestBed.createComponent(type, {
    bindings: [
      ...Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
      ...outputs,
    ],
  });
  const element = fixture.nativeElement as HTMLElement;
  // Only what is in the document can have the focus.
  document.body.append(element);
  onTestFinished(() => {
    fixture.destroy();
    element.remove();
  });
  const oneLine = ({ textContent }: HTMLElement) => textContent.trim().replace(/\s+/g, ' ');
  const screen: Screen<Component> = {
    services,
    farm,
    fixture,
    element,
    told: told as OutputsOf<Component>,
    text: () => oneLine(element),
    find(selector) {
      const found = element.querySelector(selector);
      if (!found) throw new Error(`No ${selector} in: ${oneLine(element)}`);
      return found as never;
    },
    button(text) {
      const pressed = 'button, a, [role=option], [type=checkbox]';
      const buttons = [...element.querySelectorAll<HTMLButtonElement>(pressed)];
      const found =
        buttons.find((button) => oneLine(button) === text || button.ariaLabel === text) ??
        buttons.find((button) => oneLine(button).includes(text));
      if (!found) throw new Error(`No button "${text}" in: ${oneLine(element)}`);
      return found;
    },
    async tap(...texts) {
      for (const text of texts) {
        const button = screen.button(text);
        // One that asks the server takes no second press at once.
        const isPressed = () => button.matches('[data-wait][aria-disabled]');
        if (isPressed()) await screen.settle(() => !isPressed());
        button.click();
        await fixture.whenStable();
      }
    },
    field(label) {
      const fields = [...element.querySelectorAll<HTMLInputElement>('input, textarea')];
      const found = fields.find(
        ({ ariaLabel, labels }) =>
          ariaLabel === label || Array.from(labels ?? [], oneLine).includes(label),
      );
      if (!found) throw new Error(`No field "${label}" in: ${oneLine(element)}`);
      return found;
    },
    async type(label, text) {
      const field = screen.field(label);
      field.value = text;
      field.dispatchEvent(new Event('input'));
      field.dispatchEvent(new Event('blur'));
      await screen.settle();
    },
    settle: (isReached = () => true) =>
      expect.poll(async () => (await fixture.whenStable(), isReached())).toBe(true),
    async sleepUntil(time) {
      vi.setSystemTime(time);
      onTestFinished(() => void vi.useRealTimers());
      services.config['passing'].run();
      await screen.settle();
    },
  };
  await fixture.whenStable();
  return screen;
}

/** Each user's password is his name. */
async function logIn({ config, devicesService, login, wsHandler }: Services, user_name: string) {
  const message = {
    cmd: 'LOGIN',
    farm_name: config.getEnvironment().endsWith('LOCAL') ? 'local' : 'Sonnenhof',
    user_name,
    password: user_name,
    version: config.getAppVersion(),
  };
  wsHandler.sendWithResponse(message, () => undefined);
  const isThere = () => login.getUserLoggedIn() && devicesService.getFeedersAsArray().length > 0;
  await expect.poll(isThere).toBe(true);
}
