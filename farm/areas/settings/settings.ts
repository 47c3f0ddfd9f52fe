/** The settings that the server keeps for each user, and its unit table. */
import { each } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import { recordOf, sentInt } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import type { User } from '../login/accounts.ts';
import { summarySettings } from '../calves/archive.ts';

const unit = (
  id: number,
  context: string,
  einheiten_label: string,
  calc: number,
  nachkomma: number,
) => ({ id, context, einheiten_label, calc, nachkomma });

/** The app knows the numbers of the base units, of Fahrenheit, gallon, quart and pound. */
export const units = Object.fromEntries(
  [
    unit(1, 'weight', 'unit_kg', 1, 1),
    unit(3, 'weight', 'unit_lb', 2.20462, 1),
    unit(7, 'volumen', 'unit_gal', 0.264172, 2),
    unit(9, 'volumen', 'unit_l', 1, 1),
    unit(11, 'temp', 'unit_f', 1.8, 1),
    unit(13, 'temp', 'unit_c', 1, 1),
    unit(15, 'smallweight', 'unit_g', 1, 0),
    unit(16, 'smallweight', 'unit_oz', 0.035274, 2),
    unit(19, 'volumen', 'unit_qt', 1.05669, 1),
    unit(20, 'speed', 'unit_ml_min', 1, 0),
    unit(21, 'speed', 'unit_oz_min', 0.033814, 2),
    unit(24, 'smallvolume', 'unit_ml', 1, 0),
    unit(25, 'smallvolume', 'unit_floz', 0.033814, 2),
  ].map((entry) => [entry.id, entry]),
);

/** The setting that names the unit. */
export type UnitKind = 'weight' | 'smallweight' | 'volume' | 'speed';

export const unitFor = (settings: Message, kind: UnitKind) => units[sentInt(settings[kind])];

/** In the unit that these settings name. The value is in the farm's own: kg, g, l, ml, °C. */
export function inUnitOf(settings: Message, kind: UnitKind, value: number): number {
  const { calc = 1, nachkomma = 1 } = unitFor(settings, kind) ?? {};
  return Number((value * calc).toFixed(nachkomma));
}

/** By type, from 1. */
const categories = [
  ['notification_critical', '#FFCCCC'],
  ['notification_warning', '#FFE8CC'],
  ['notification_info', '#CCE5FF'],
  ['notification_ok', '#D4EDDA'],
  ['notification_calf', '#FFF6BF'],
] as const;

export const newSettings = (roles: Message): Message => ({
  language: 'en',
  dateformat: 'd.m.y',
  weight: 1,
  smallweight: 15,
  volume: 9,
  smallvolume: 24,
  temp: 13,
  speed: 20,
  lom: { lom_length: 12 },
  life_id: { country: 'DE', life_id_length: 10, life_id_placeholder: 4 },
  message_categories: categories.map(([name, color], at) => ({
    type: at + 1,
    name,
    color,
    state: true,
  })),
  message_categories_parsed: { 1: true, 2: true, 3: true, 4: true, 5: true },
  mobile_usage: true,
  notification_display: true,
  fix_notch: false,
  helppopup: true,
  rest_feeding_state: 'PER_DAY',
  summary_settings: summarySettings,
  timestamp_healthscore_agreement: 0,
  velnet_registration: true,
  ...roles,
});

const tellOfSettings = (barn: Barn, user: User) =>
  barn.tell({ cmd: 'GET_SETTINGS', data: user.settings }, user);

const commands: Commands = {
  GET_SETTINGS: ({ user }) => ({ message: 'SUCCESS', data: user.settings }),
  SET_SETTINGS({ barn, command, user }) {
    Object.assign(user.settings, recordOf(command['data']));
    tellOfSettings(barn, user);
    return { message: 'SUCCESS' };
  },

  // The reply has a name of its own.
  GET_CDM_SERVER_STATES: () => ({
    cmd: 'CDM_SERVER_STATES',
    data: { life_id_management: 'ONLINE', life_id_managementretval: 'ONLINE' },
  }),

  /** Part of the addresses of the manuals. */
  GET_DOCUMENT_HASH: ({ barn }) => ({
    message: 'SUCCESS',
    data: digits(chance(barn.seed, 'manuals'), 40),
  }),
};

export const settingsArea: Area = {
  commands: [commands],
  repeats: [each((_, { accounts }) => accounts.users, tellOfSettings)],
};
