import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { newSop, newStep } from '../../../../areas/instructions/sop-births';
import { SopStorage } from '../../../../areas/instructions/sop-storage';
import { openScreen } from '../../../../testing/open-screen';
import { SopInputComponent } from './sop-input.component';

async function open(own = newStep({ id: 'group', sop_id: 'manual' })) {
  const screen = await openScreen(
    SopInputComponent,
    { label: 'Title', input: '', duplicate: own },
    { user: 'farmer' },
  );
  const manual = newSop({});
  const titles = ['Clean the feeder', 'Clean the hose', 'Clean the teat', 'Clean the barn'];
  const steps = titles.map((title) => {
    const text = { id: `about ${title}`, type: 'TEXT', text: 'With hot water.' } as const;
    return Object.assign(newStep(manual), { title, components: [text] });
  });
  TestBed.inject(SopStorage).save(Object.assign(manual, { initial: steps }));
  const field = screen.field('Title');
  field.focus();
  const selected = () => field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0);
  const write = async (text: string, completed = true) => {
    field.value = text;
    field.dispatchEvent(new InputEvent('input', { inputType: 'insertText' }));
    if (completed) await screen.settle(() => selected() !== '');
  };
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, cancelable: true });
    field.dispatchEvent(event);
    return event.defaultPrevented;
  };
  return Object.assign(screen, { own, field, selected, write, press });
}

test('what was written before completes the typed words, and comes with its content', async () => {
  const { own, field, selected, write, press, told } = await open();
  await write('lec');
  expect(field.value).toBe('lecan the feeder');
  expect(selected()).toBe('an the feeder');
  expect(press('Enter')).toBe(true);
  expect(told.inputChange).toEqual([{ label: '', text: 'lec' }]);
  const components = [{ text: 'With hot water.', owner_id: own.id }];
  expect(told.duplicateChange).toMatchObject([
    { id: own.id, title: 'Clean the feeder', components },
  ]);
});

test('the arrows bring every other suggestion, and any other key the typed words', async () => {
  const { field, write, press } = await open();
  await write('clean the');
  const seen = (key: string) => (press(key), field.value.replace('clean the ', ''));
  expect(['ArrowDown', 'ArrowDown', 'ArrowUp'].map(seen)).toEqual(['barn', 'teat', 'barn']);
  expect(['ArrowUp', 'ArrowUp'].map(seen)).toEqual(['feeder', 'hose']);
  expect(press('Backspace')).toBe(false);
  expect(field.value).toBe('clean the');
});

test('whoever leaves the field has written only what he typed', async () => {
  const { field, write, told } = await open();
  await write('clean');
  field.dispatchEvent(new FocusEvent('blur'));
  expect(field.value).toBe('clean');
  expect(told.inputChange).toEqual([{ label: '', text: 'clean' }]);
});

test('into a step that has content only the title is taken', async () => {
  const text = { id: 'own text', type: 'TEXT', text: 'My own.' } as const;
  const own = Object.assign(newStep({ id: 'group' }), { components: [text] });
  const { write, press, told } = await open(own);
  await write('clean');
  press('ArrowRight');
  expect(told.duplicateChange).toEqual([]);
  expect(told.inputChange.at(-1)).toEqual({ label: '', text: 'Clean the feeder' });
});

test('a title stays on one line, also when it is pasted from several', async () => {
  const { write, told } = await open();
  await write('Wash\n hands', false);
  expect(told.inputChange).toEqual([{ label: '', text: 'Wash hands' }]);
});

test('a developer may name a label, whose present text is kept with it', async () => {
  const inputs = { label: 'Title', input: { label: 'warning' } };
  const { field, type, told } = await openScreen(SopInputComponent, inputs, { user: 'developer' });
  expect([field('Title').value, field('Label').value]).toEqual(['Warning', 'warning']);
  await type('Label', 'close');
  expect(told.inputChange).toEqual([{ label: 'close', text: 'Close' }]);
});
