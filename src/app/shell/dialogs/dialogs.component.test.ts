import { describe, expect, test, vi } from 'vitest';
import type { DialogName, ModalRequest, OpenDialog } from '../../core/window/dialogs';
import { markup } from '../../core/format/markup';
import { openScreen } from '../../testing/open-screen';
import { UniversalModalComponent } from './universal-modal.component';

async function openDialog<Name extends DialogName>(request: ModalRequest<Name>) {
  const screen = await openScreen(UniversalModalComponent, { settings: request as OpenDialog });
  await screen.settle(() => !screen.element.querySelector('.waiting'));
  const buttons = () =>
    [...screen.element.querySelectorAll('.buttons button')].map((button) =>
      button.textContent.trim(),
    );
  return { ...screen, buttons };
}

describe('messages', () => {
  test.each<[ModalRequest<DialogName>, string, string[], unknown]>([
    [
      { type: 'info_dialog', header: 'caution', content: 'file_not_saved' },
      'The file could not be saved',
      ['OK'],
      { info_dialog: true },
    ],
    [
      {
        type: 'info_dialog',
        header: 'error_saving',
        refusal: { message: { cmd: 'SET_CALF_lom' }, word: 'BUSY' },
      },
      'Farm server has refused this.The machine answers “BUSY”.',
      ['OK'],
      { info_dialog: true },
    ],
    [
      { type: 'text_dialog', header: 'caution', content: 'offline_data', ok_button: 'next' },
      'Please note',
      ['Abort', 'Next'],
      { text_dialog: true },
    ],
    [
      { type: 'delete_dialog', header_no_label: 'Ida & Co', delete_object: 7, ok_button: 'delete' },
      'Ida & Co',
      ['Abort', 'Delete'],
      { delete_object: 7, delete_dialog: true },
    ],
    [{ type: 'delete_page_dialog', content: 'delete_page', page: 3 }, '3', ['Abort', 'Delete'], 3],
    [
      {
        type: 'save_curve_dialog',
        content_no_label: markup`<ul><li>${'<i>Day</i> 4'}</li></ul>`,
        ok_button: 'save',
      },
      '<i>Day</i> 4',
      ['Abort', 'Save'],
      true,
    ],
  ])('%j', async (request, text, buttons, result) => {
    const dialog = await openDialog(request);
    expect(dialog.text()).toContain(text);
    expect(dialog.buttons()).toEqual(buttons);
    await dialog.tap(buttons.at(-1) ?? '');
    expect(dialog.told.close).toEqual([result]);
  });

  test('markup from outside loses what could run', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const content_no_label = { html: '<b>Bold</b><img src="x" onerror="alert(1)">' };
    const { find } = await openDialog({ type: 'delete_dialog', content_no_label });
    expect(find('b').textContent).toBe('Bold');
    expect(find('img').hasAttribute('onerror')).toBe(false);
  });

  test('the way on of a deletion can stand first', async () => {
    const { buttons, tap, told } = await openDialog({
      type: 'delete_dialog',
      ok_button: 'delete',
      switch_delete_buttons: true,
    });
    expect(buttons()).toEqual(['Delete', 'Abort']);
    await tap('Delete');
    expect(told.close).toEqual([{ delete_object: undefined, delete_dialog: true }]);
  });
});

test('a text is taken once it is long enough', async () => {
  const { find, tap, text, button, told, fixture } = await openDialog({
    type: 'text_input',
    header: 'register_device_id',
    text_input: '',
    text_input_min_length: 2,
  });
  const field = find<HTMLInputElement>('input');
  expect(document.activeElement).toBe(field);
  for (const typed of ['A', 'AB']) {
    expect(button('OK').disabled).toBe(true);
    expect(text()).toContain('at least 2 characters');
    field.value = typed;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  }
  await tap('OK');
  expect(told.close).toEqual([{ text_input: 'AB' }]);
});

test('what is typed takes the place of the number that stands in the first field', async () => {
  const { find } = await openDialog({
    type: 'app-multi-edit-calves-modal',
    header: 'edit_age',
    content: 'effect_age',
    mode: 'EDIT_AGE',
    calves: [],
  });
  const field = find<HTMLInputElement>('input');
  expect(document.activeElement).toBe(field);
  expect([field.value, field.selectionStart, field.selectionEnd]).toEqual(['1', 0, 1]);
});

test('a long text has a label and as many lines as one likes', async () => {
  const { find, tap, told } = await openDialog({
    type: 'text_input',
    header: 'new_note',
    text_input: 'Drinks',
    text_input_description: 'note_about_calf',
    text_input_value: 12,
    has_lines: true,
  });
  const field = find<HTMLTextAreaElement>('textarea');
  expect(document.activeElement).toBe(field);
  expect(field.labels[0]?.textContent).toContain('Note about calf 12');
  field.value = 'Drinks\nwell';
  field.dispatchEvent(new Event('input'));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(told.close).toEqual([]);
  await tap('OK');
  expect(told.close).toEqual([{ text_input: 'Drinks\nwell' }]);
});

test('a colour is chosen among nine, or none', async () => {
  const { element, tap, told } = await openDialog({
    type: 'color_picker',
    selected_color: '#D4EDDA',
  });
  const tiles = [...element.querySelectorAll('input')];
  expect(tiles.map((tile) => tile.checked).indexOf(true)).toBe(1);
  expect(document.activeElement).toBe(tiles[1]);
  tiles[8]?.click();
  await tap('OK');
  expect(told.close).toEqual([{ selected_color: '#A4DDCF' }]);
});

test.each(['Abort', 'Download'])(
  'whoever tells of a newer version gets his note back from "%s"',
  async (button) => {
    const { tap, told } = await openDialog({ type: 'update_dialog', update: 7 });
    await tap(button);
    expect(told.close).toEqual([7]);
  },
);
