/** The colours that can be chosen for messages, by value. The calendar keeps these values. */
import type { LabelKey } from '../../core/format/label-keys';

export const lightColors: ReadonlyMap<string, LabelKey> = new Map([
  ['#CCE5FF', 'color_blue'],
  ['#D4EDDA', 'color_green'],
  ['#F8D7DA', 'color_red'],
  ['#FFF3CD', 'color_yellow'],
  ['#D1ECF1', 'color_light_blue'],
  ['#FEFEFE', 'color_white'],
  ['#ECB0D1', 'color_pink'],
  ['#FFC89A', 'color_orange'],
  ['#A4DDCF', 'color_turquoise'],
]);
