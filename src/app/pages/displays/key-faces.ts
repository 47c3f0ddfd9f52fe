/** What stands on the keys of a panel. */
import type { RemoteDisplayKey } from '../../areas/displays/display-keys';
import type { LabelText } from '../../core/format/label-keys';

export interface KeyFace {
  readonly text?: string;
  /** Lines in a square of 24. */
  readonly sign?: string;
  /** For readers of the screen, where the text does not say it. */
  readonly name?: LabelText;
}

const signs = new Map<string, KeyFace>([
  ['button_backspace', { name: 'delete', sign: 'M9.5 6H20v12H9.5L4 12zM12 9.5l5 5m0-5l-5 5' }],
  ['button_comma', { name: 'display_key_point', text: '•' }],
  ['button_a', { name: 'display_key_help', text: '?' }],
  ['button_page_up', { name: 'display_key_triangle', sign: 'M12 5.5l7 12H5z' }],
  ['button_page_down', { name: 'display_key_square', sign: 'M6.5 6.5h11v11h-11z' }],
  ['button_return', { name: 'display_key_enter', sign: 'M19 6v7H5.5m4-4l-4 4 4 4' }],
]);

/** Those beside the lines of the display are blank, and the others are digits. */
export function faceOf({ column, id, keysym, row }: RemoteDisplayKey): KeyFace {
  const line = (row + 1) / 2;
  if (column === 1) return { name: ['display_key_left', line] };
  if (column === 6) return { name: ['display_key_right', line] };
  return signs.get(id) ?? { text: String.fromCharCode(keysym) };
}
