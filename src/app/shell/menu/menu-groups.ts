/** The groups of the side menu. Each stands where the first of its pages does. */
import type { SubmenuStates } from '../../core/window/shared-flags';
import type { LabelKey } from '../../core/format/label-keys';
import type { PageIconName } from '../frame/page-icons';
import type { Page } from '../routes/pages';

interface Group extends Pick<Page, 'audience' | 'right'> {
  label: LabelKey;
  icon: PageIconName;
  /** The group is marked on this page as well. */
  page?: string;
}

export type MenuGroup = Exclude<keyof SubmenuStates, `${string}-settings`>;

export const menuGroups: Readonly<Record<MenuGroup, Group>> = {
  'health-scorer': {
    label: 'health_check',
    icon: 'medical-bag',
    right: ['access', 'health_score_v2'],
    page: 'app-health-scorer',
  },
  life_ids: { label: 'earmarkers', icon: 'life-id', right: ['access', 'life_ids'] },
  calves: { label: 'dv_', icon: 'feeder', right: ['access', 'feeder'] },
  pvn: { label: 'Pelvano', icon: 'pvn', right: ['access', 'pvn'] },
  lumora: { label: 'lumora', icon: 'pvn', audience: 'developer' },
  pj: { label: 'scalora', icon: 'balance-scale', right: ['access', 'pj'], page: 'scalora-list' },
  settings: {
    label: 'config',
    icon: 'cogs',
    right: ['access', 'settings'],
    page: 'app-settings',
  },
};
