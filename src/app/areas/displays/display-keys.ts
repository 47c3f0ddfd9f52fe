/** The 26 keys of a machine's panel, which are the same on feeders and scales, and their lamps. */
import { intOf, recordOf, textOf } from '../../core/values';

export interface RemoteDisplayKey {
  /** "S1" to "S26". */
  readonly button: string;
  /** Its bit in what the machine tells of its lamps. */
  readonly decimal: number;
  readonly id: string;
  /** On the panel, if that were 1600 px wide. */
  readonly x: number;
  readonly y: number;
  /** Where it stands when the keys are below the display, in half rows. */
  readonly column: number;
  readonly row: number;
  /** What the machine hears. */
  readonly keysym: number;
}

/** Beside the lines of the display, and in the block at the right. */
const [lines, block] = [
  [166, 247, 326, 405, 485],
  [208, 287, 366, 445],
];

const columns = [
  { x: 133, ys: lines, column: 1, names: ['q', 'w', 'e', 'r', 't'] },
  { x: 985, ys: lines, column: 6, names: ['z', 'u', 'i', 'o', 'p'] },
  { x: 1096, ys: block, column: 2, names: ['7', '4', '1', 'backspace'] },
  { x: 1172, ys: block, column: 3, names: ['8', '5', '2', '0'] },
  { x: 1249, ys: block, column: 4, names: ['9', '6', '3', 'comma'] },
  { x: 1326, ys: block, column: 5, names: ['a', 'page_up', 'page_down', 'return'] },
];

/** All others are told by their name. */
const keysyms = new Map([
  ['backspace', 0xff08],
  ['comma', 0x2e],
  ['page_up', 0x73],
  ['page_down', 0x64],
  ['return', 0xff0d],
]);

export const displayKeys: readonly RemoteDisplayKey[] = columns
  .flatMap(({ x, ys, column, names }) =>
    ys.map((y, index) => {
      const name = names[index] ?? '';
      const row = 2 * index + (ys === lines ? 1 : 2);
      const keysym = keysyms.get(name) ?? name.charCodeAt(0);
      return { id: `button_${name}`, x, y, column, row, keysym };
    }),
  )
  .map((key, index) => ({ ...key, button: `S${index + 1}`, decimal: 2 ** index }));

/** The lamps that are lit, by their bits, all in one colour. */
export interface LedState {
  readonly color: string;
  readonly state: number;
}

export const darkLeds: LedState = { color: '', state: 0 };

export function readLeds(data: unknown): LedState {
  const { color, state } = recordOf(data);
  return { color: textOf(color) ?? '', state: intOf(state) ?? 0 };
}

const colours = ['white', 'blue', 'green', 'yellow', 'red'];

/** The colour of a key; "grey" when it is off, or lit in a colour that no panel has. */
export function colourOf({ decimal }: RemoteDisplayKey, { color, state }: LedState): string {
  return (state & decimal) !== 0 && colours.includes(color) ? color : 'grey';
}
