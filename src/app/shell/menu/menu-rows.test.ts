import { expect, test } from 'vitest';
import type { NeededRight } from '../../core/session/rights';
import { SharedFlags } from '../../core/window/shared-flags';
import type { Admission } from '../routes/admission';
import { pages } from '../routes/pages';
import type { MenuGroup } from './menu-groups';
import { menuRows } from './menu-rows';

interface Visitor {
  /** "access feeder feeder_calf_list" and the like. */
  rights?: string[];
  isDeveloper?: boolean;
  open?: MenuGroup;
  /** Settings that the farm's taxis have. */
  taxis?: string[];
  address?: string;
}

function menuOf({ rights = [], isDeveloper = false, open, taxis = [], address = '/' }: Visitor) {
  const hasRight = (...right: NeededRight) => rights.includes(right.filter(Boolean).join(' '));
  const { submenus } = new SharedFlags();
  return menuRows({
    pages,
    mayOpen: ({ audience, right }: Admission) =>
      (audience ? isDeveloper : true) && (!right || hasRight(...right)),
    farm: {
      permissions: {
        getUserAccess: hasRight,
        verifyFeederPacketVersion: () => false,
        verifyVelmoraVersion: () => false,
      },
      devices: {
        pvn4HasSetting: (key, other = key) => taxis.includes(key) && taxis.includes(other),
      },
    },
    submenus: open ? { ...submenus(), [open]: true } : submenus(),
    address,
  });
}

test.each<[string, Visitor, string[]]>([
  ['nobody has a right', {}, ['app-sensor-data-page']],
  ['developers have the hub', { isDeveloper: true }, ['lumora', 'app-sensor-data-page']],
  [
    'the old health check opens at once',
    { rights: ['access health_score'] },
    ['app-health-scorer', 'app-sensor-data-page'],
  ],
  [
    'the new one replaces it',
    { rights: ['access health_score', 'access health_score_v2'], open: 'health-scorer' },
    ['health_check', 'app-health-scorer-v2', 'app-health-scorer-bad-list', 'app-sensor-data-page'],
  ],
  [
    'a row needs the right of its own kind, and not that of its group',
    {
      rights: [
        'access feeder feeder_calf_list',
        'access feeder feeder_config',
        'manage feeder feeder_curves',
      ],
      open: 'calves',
    },
    ['app-calf-list', 'app-sensor-data-page'],
  ],
  [
    'taxis that measure but do not know the boxes',
    {
      rights: ['access pvn', 'access pvn pvn_boxes_list', 'manage pvn pvn_dosings'],
      open: 'pvn',
      taxis: ['pump'],
    },
    ['Pelvano', 'app-pvn-settings-dosings', 'app-sensor-data-page'],
  ],
])('%s', (_, visitor, expected) => {
  expect(menuOf(visitor).map(({ path, label }) => path ?? label)).toEqual(expected);
});

test('the group of the page shown is marked while it is closed, or that page leads on', () => {
  const rights = ['access health_score_v2', 'access pvn', 'access pj', 'access pj pj_analyse'];
  const marked = (address: string) =>
    menuOf({ rights, address }).flatMap(({ isCurrent, label }) => (isCurrent ? label : []));
  expect(marked('/scalora-analysis')).toEqual(['scalora']);
  expect(marked('/app-health-scorer-v2/overview?calf=5')).toEqual(['health_check']);
  expect(marked('/app-box-list-config-page')).toEqual(['Pelvano']);
  expect(marked('/app-home')).toEqual([]);
});

test.each([
  ['/scalora-list', ['scalora', 'NAV_List']],
  ['/scalora-list?scale=2', ['scalora']],
  ['/sop?id=3', ['scalora', 'sop']],
])('at %s these rows are marked', (address, marked) => {
  const rights = ['access sop', 'access pj', 'access pj pj_weighing_list'];
  const rows = menuOf({ rights, address, open: 'pj' }).filter(({ isCurrent }) => isCurrent);
  expect(rows.map(({ label }) => label).sort()).toEqual([...marked].sort());
});
