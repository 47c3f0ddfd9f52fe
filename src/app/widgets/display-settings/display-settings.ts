/** How people read the farm's data: language, units and date format, and what there is to choose. */
import type { SelectItem } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { flagAddress } from '../../core/format/languages';
import type { UnitKind } from '../../core/format/units';
import type { Settings, Unit } from '../../core/store/records';

export type DisplaySettings = Pick<Settings, 'language' | UnitKind | 'dateformat'>;

interface UnitGroup {
  readonly name: UnitKind;
  readonly label: LabelKey;
  readonly context: Unit['context'];
}

export const unitGroups: readonly UnitGroup[] = [
  { name: 'weight', label: 'weightmessurement', context: 'weight' },
  { name: 'smallweight', label: 'smallweightmessurement', context: 'smallweight' },
  { name: 'volume', label: 'volumemessurement', context: 'volumen' },
  { name: 'smallvolume', label: 'ui_config_unit_volume_small', context: 'smallvolume' },
  { name: 'temp', label: 'tempmessurement', context: 'temp' },
  { name: 'speed', label: 'consumption_speed', context: 'speed' },
];

export const dateFormats: readonly (readonly [string, LabelKey])[] = [
  ['d.m.y', 'dateformat_dmy'],
  ['m/d/y', 'dateformat_mdy'],
  ['y-m-d', 'dateformat_mdy_hypen'],
  ['m.d.y', 'dateformat_mdy_dot'],
];

/** The languages that can be chosen, each in its own words. The app has texts of a few more. */
const ownNames = new Map([
  ['de', 'Deutsch'],
  ['en', 'English'],
  ['es', 'Español'],
  ['fr', 'Français'],
  ['nl', 'Nederlands'],
  ['pt', 'Português'],
  ['ru', 'Русский'],
  ['se', 'Svenska'],
  ['dk', 'Dansk'],
  ['zh', '中国'],
  ['cs', 'Česky'],
  ['fi', 'Suomi'],
  ['it', 'Italiano'],
  ['lt', 'Lietuviškas'],
  ['pl', 'Polski'],
  ['ro', 'Românesc'],
  ['sk', 'Slovensky'],
  ['jp', '日本語'],
  ['uk', 'Українська'],
  ['tr', 'Türkçe'],
  ['lv', 'Latviešu'],
]);

/** In the order in which the server names them. */
export function offeredLanguages({ languages = [] }: Settings): SelectItem[] {
  return languages.flatMap((key) => {
    const value = ownNames.get(key);
    return value ? { key, value, img: flagAddress(key) } : [];
  });
}
