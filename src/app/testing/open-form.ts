/** Opens a page or a dialog to type into one of its fields and to save, with its dialogs over it. */
import type { Type } from '@angular/core';
import { Farm } from '../../../farm/farm';
import { DeskComponent } from './desk.component';
import { openScreen, type Screen } from './open-screen';

export interface FormPlace {
  page: Type<unknown>;
  inputs?: (farm: Farm) => Record<string, unknown>;
  /** The button that leads to the fields. */
  begin?: string;
}

export interface Form extends Screen<DeskComponent> {
  /** Leads to the fields once more, after a save has closed them: this one was there. */
  beginAgain: (name: string) => Promise<void>;
  /** The topmost dialog. */
  dialog: () => Element | null;
  /** The field with this name, once it is there. */
  fieldOf: (name: string) => Promise<HTMLInputElement>;
  /** Types this in place of what the field holds, and leaves it; without a text it is tapped. */
  enter: (name: string, text?: string) => Promise<void>;
  /** Presses a button of the topmost dialog, or of the page where there is none. */
  press: (name: string) => Promise<void>;
}

const oneLine = (text: string) => text.trim().replace(/\s+/g, ' ');

function namesOf({ ariaLabel, placeholder, labels }: HTMLInputElement) {
  const texts = Array.from(labels ?? [], ({ textContent }) => oneLine(textContent));
  return [ariaLabel, placeholder, ...texts];
}

export async function openForm(
  { page, inputs, begin }: FormPlace,
  farm = new Farm(),
): Promise<Form> {
  const screen = await openScreen(
    DeskComponent,
    { page, inputs: inputs?.(farm) ?? {} },
    { user: 'farmer', farm },
  );
  const { element, settle, text } = screen;
  const beginEntry = async () => {
    if (!begin) return;
    await settle(() => element.querySelector(begin) !== null);
    element.querySelector<HTMLElement>(begin)?.click();
  };
  await beginEntry();
  const dialog = () => element.querySelector('app-universal-modal:last-of-type');
  const find = (name: string) =>
    [...element.querySelectorAll('input')].find((input) => namesOf(input).includes(name));
  const fieldOf = async (name: string) => {
    await settle(() => find(name) !== undefined);
    return find(name) as HTMLInputElement;
  };
  return {
    ...screen,
    async beginAgain(name) {
      await settle(() => find(name) === undefined);
      await beginEntry();
    },
    dialog,
    fieldOf,
    async enter(name, entry) {
      const field = await fieldOf(name);
      if (entry === undefined) field.click();
      else {
        field.focus();
        field.value = entry;
        for (const event of ['input', 'blur']) field.dispatchEvent(new Event(event));
      }
      await settle();
    },
    async press(name) {
      const buttons = [...(dialog() ?? element).querySelectorAll('button')];
      const found = buttons.find(
        ({ ariaLabel, textContent }) => oneLine(textContent) === name || ariaLabel === name,
      );
      if (!found) throw new Error(`No button "${name}" in: ${text()}`);
      found.click();
      await settle();
    },
  };
}
