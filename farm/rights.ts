/** What a user may open and change in the app, in the form in which the server keeps it. */
import type { RightsArea, RightsItem } from '../src/app/core/session/rights.ts';
import type { Answer, Commands } from './area.ts';
import { recordOf, refusalOf } from './wire.ts';
import type { Message } from './wire.ts';

export type Right = 'granted' | 'none' | 'granted_fixed' | 'none_fixed';
export type Rights = Record<string, Record<string, Right | Record<string, Right>>>;

const pages: { readonly [Area in RightsArea]: readonly RightsItem<Area>[] } = {
  start_page: [],
  sop: [],
  calendar: [],
  lumora: [],
  health_score: [],
  health_score_v2: [],
  feeder: [
    'feeder_overview',
    'feeder_calf_list',
    'feeder_config',
    'feeder_curves',
    'feeder_export',
    'feeder_remote_access',
    'feeder_help',
  ],
  feeder_settings: ['feeder_config'],
  pvn: [
    'pvn_boxes_list',
    'pvn_remaining_amount',
    'pvn_curves',
    'pvn_timer',
    'pvn_alerts',
    'pvn_dosings',
    'pvn_events',
    'pvn_export',
  ],
  life_ids: ['manage_life_ids'],
  pj: [
    'pj_weighing_list',
    'pj_calves_list',
    'pj_analyse',
    'pj_export',
    'pj_remote_access',
    'pj_help',
  ],
  settings: [
    'settings_general',
    'settings_velmora',
    'settings_date_time',
    'settings_notifications',
    'settings_device_overview',
    'settings_velmora_net_registration',
    'settings_user_management',
    'settings_updates',
    'settings_backup',
    'settings_network',
    'settings_wifi',
    'settings_velmora_link',
    'settings_data_privacy',
    'settings_info',
  ],
};

/** Pages on which there is nothing to change. */
const readOnly = new Set(['feeder_help', 'pj_help', 'settings_info']);

/**
 * The same rights on every page, or on those that are named, and none on the others. Everybody who
 * is let in sees the start page.
 */
export function rights(
  access: Right,
  manage: Right,
  areas = Object.keys(pages) as RightsArea[],
): Rights {
  return Object.fromEntries(
    Object.entries(pages).map(([area, items]) => {
      const isNamed = areas.includes(area as RightsArea);
      const right = (item?: string): Record<string, Right> => ({
        access: area === 'start_page' ? 'granted_fixed' : isNamed ? access : 'none',
        manage: item && readOnly.has(item) ? 'none_fixed' : isNamed ? manage : 'none',
      });
      return [
        area,
        { ...right(), ...Object.fromEntries(items.map((item) => [item, right(item)])) },
      ];
    }),
  );
}

const isOpen = (right: unknown) => right === 'granted' || right === 'none';

/** Takes over each right that may be chosen. What is fixed stays, and nothing is added. */
export function choose(rights: Message, wanted: unknown): void {
  for (const [key, right] of Object.entries(rights)) {
    const wish = recordOf(wanted)[key];
    if (typeof right === 'object') choose(recordOf(right), wish);
    else if (isOpen(right) && isOpen(wish)) rights[key] = wish;
  }
}

const isGranted = (right: unknown) => right === 'granted' || right === 'granted_fixed';

/** An area, or one item of it, such as "feeder/feeder_calf_list". */
export type Managed = {
  [Area in RightsArea]: Area | `${Area}/${RightsItem<Area>}`;
}[RightsArea];

function has(right: 'access' | 'manage', rights: Rights, what: Managed): boolean {
  const [page = '', item] = what.split('/');
  const area = recordOf(rights[page]);
  return isGranted((item ? recordOf(area[item]) : area)[right]);
}

export const mayOpen = (rights: Rights, what: Managed) => has('access', rights, what);
export const mayManage = (rights: Rights, what: Managed) => has('manage', rights, what);

const guarded =
  (right: 'access' | 'manage') =>
  (what: Managed, commands: Commands): Commands => {
    const guard =
      (answer: Answer): Answer =>
      (request) =>
        has(right, request.user.user_access, what) ? answer(request) : refusalOf(request.command);
    return Object.fromEntries(
      Object.entries(commands).map(([name, answer]) => [name, guard(answer)]),
    );
  };

/** Commands that change something: the server refuses them to users who may not manage it. */
export const managed = guarded('manage');

/** What everybody may enter who sees the page, such as notes. */
export const noted = guarded('access');
