/** The rows of the side menu for one user on one farm, worked out from the table of pages. */
import type { SubmenuStates } from '../../core/window/shared-flags';
import type { LabelKey } from '../../core/format/label-keys';
import type { PageIconName } from '../frame/page-icons';
import type { Admission } from '../routes/admission';
import type { Farm } from '../routes/farm-conditions';
import type { Page } from '../routes/pages';
import { menuGroups, type MenuGroup } from './menu-groups';

export interface MenuRow {
  label: LabelKey;
  icon: PageIconName;
  isCurrent: boolean;
  /** The page that the row opens; the head of a group has none. */
  path?: string;
  /** The group that the row heads or belongs to. */
  group?: MenuGroup;
}

export interface MenuState {
  pages: readonly Page[];
  mayOpen: (page: Admission) => boolean;
  farm: Farm;
  submenus: SubmenuStates;
  /** Path and query of the page shown. */
  address: string;
}

/** A page with a query is no longer the one that the menu opens. Those of the work instructions are. */
function isShown(path: string, address: string): boolean {
  return path === 'sop' ? address.startsWith('/sop') : address === `/${path}`;
}

/** The group of the page shown, also of one that it opens in turn. */
export function groupOf(pages: readonly Page[], address: string): MenuGroup | undefined {
  const path = address.split('?')[0] ?? '';
  const page = pages.find((page) => `${path}/`.startsWith(`/${page.path}/`));
  return page?.menu?.group ?? page?.group;
}

/** The pages of a group follow its head while it is open, each by its own right alone. */
export function menuRows({ pages, mayOpen, farm, submenus, address }: MenuState): MenuRow[] {
  const rows: MenuRow[] = [];
  const headed = new Set<MenuGroup>();
  const shown = groupOf(pages, address);
  for (const { path, menu, ...admission } of pages) {
    if (!menu) continue;
    const { group, label, icon, right = admission.right, shownIf } = menu;
    if (group && !headed.has(group)) {
      headed.add(group);
      const head = menuGroups[group];
      const isCurrent = submenus[group] || group === shown || address === `/${head.page}`;
      if (mayOpen(head)) rows.push({ group, label: head.label, icon: head.icon, isCurrent });
    }
    if (group && !submenus[group]) continue;
    if (!mayOpen({ ...admission, right }) || shownIf?.(farm) === false) continue;
    rows.push({ path, group, label, icon, isCurrent: isShown(path, address) });
  }
  return rows;
}
