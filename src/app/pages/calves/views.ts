/** What the calf page can show, one at a time, and the tabs that lead there. */
import type { IconName } from '../../controls/icon/icons';
import type { LabelKey } from '../../core/format/label-keys';
import type { HelpId } from '../../shell/help/help-ids';
import type { TabMenuItem } from '../../widgets/tabs/tab-menu.component';

export interface View {
  /** Title of the page meanwhile. */
  title: LabelKey;
  help: HelpId;
  /** Has no rows to filter, and no columns to explain. */
  isSettings?: true;
}

export const views = {
  VIEW: {
    title: 'info_kaelberdaten_head',
    help: 'velmora-help-drovik-calves-list',
  },
  EDIT: { title: 'edit', help: 'velmora-help-drovik-edit-calves-list' },
  MULTI_EDIT: {
    title: 'multi_edit',
    help: 'velmora-help-drovik-multiedit-calves-list',
  },
  CALVES_ARCHIVE: { title: 'ur_archive', help: 'velmora-help-drovik-archive' },
  CALVES_LIST_CONFIG: {
    title: 'config_calf_list',
    help: 'velmora-help-drovik-calves-list-configuration',
    isSettings: true,
  },
  CALVES_ARCHIVE_LIST_CONFIG: {
    title: 'archive_list_configuration',
    help: 'velmora-help-drovik-archive-list-configuration',
    isSettings: true,
  },
} satisfies Record<string, View>;

export type ViewName = keyof typeof views;

interface Tab {
  item_id: string;
  icon: IconName;
  label: LabelKey;
  /** One view, or several behind the tab. */
  shows: readonly ViewName[];
  /** Only for those who may change calves, on farms where that is possible. */
  changesCalves?: true;
}

const tabs: readonly Tab[] = [
  { item_id: 'CALVES_LIST', icon: 'cow', label: 'info_kaelberdaten_head', shows: ['VIEW'] },
  {
    item_id: 'CALVES_ACTION',
    icon: 'edit',
    label: 'action',
    shows: ['EDIT', 'MULTI_EDIT'],
    changesCalves: true,
  },
  {
    item_id: 'LIST_CONFIG',
    icon: 'list',
    label: 'taxi_config',
    shows: ['CALVES_LIST_CONFIG', 'CALVES_ARCHIVE_LIST_CONFIG'],
  },
  { item_id: 'CALVES_ARCHIVE', icon: 'archive', label: 'ur_archive', shows: ['CALVES_ARCHIVE'] },
];

export const changesCalves = (view: ViewName) =>
  tabs.some((tab) => tab.changesCalves && tab.shows.includes(view));

export const tabsOf = (
  current: ViewName,
  mayChangeCalves: boolean,
  show: (view: ViewName) => void,
): TabMenuItem[] =>
  tabs.map(({ item_id, icon, label, shows, changesCalves }) => {
    const [first, ...others] = shows.map((name) => ({
      item_id: name,
      label: views[name].title,
      callback: () => show(name),
    }));
    return {
      item_id,
      icon,
      label,
      selected: shows.includes(current),
      disabled: Boolean(changesCalves) && !mayChangeCalves,
      ...(first && others.length > 0
        ? { subtabs: [first, ...others] }
        : { callback: first?.callback }),
    };
  });
