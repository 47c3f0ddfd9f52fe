/** What the page of boxes can show, one at a time, and the tabs that lead there. */
import { faComment, type IconDefinition } from '@fortawesome/free-solid-svg-icons';
import type { IconName } from '../../controls/icon/icons';
import type { LabelKey } from '../../core/format/label-keys';
import { pageIcons } from '../../shell/frame/page-icons';
import type { HelpId } from '../../shell/help/help-ids';
import type { TabMenuItem } from '../../widgets/tabs/tab-menu.component';

interface View {
  /** Title of the page meanwhile. */
  title: LabelKey;
  /** What says most about it, where it has no document of its own. */
  help: HelpId;
  /** Has no rows to filter, and no columns to explain. */
  isSettings?: true;
}

export const views = {
  VIEW: { title: 'boxes_list', help: 'velmora-help-taxi-boxes-list' },
  EVENT: { title: 'new_event', help: 'velmora-help-taxi-boxes-list' },
  NOTE: { title: 'new_note', help: 'velmora-help-taxi-boxes-list' },
  EDIT: { title: 'edit', help: 'velmora-help-taxi-edit-boxes-list' },
  DEACTIVATE: { title: 'deactivate', help: 'velmora-help-taxi-deactivate-boxes-list' },
  BOXES_LIST_CONFIG: {
    title: 'boxes_list_configuration',
    help: 'velmora-help-taxi-boxes-list-configuration',
    isSettings: true,
  },
  ARCHIVE_LIST_CONFIG: {
    title: 'archive_list_configuration',
    help: 'velmora-help-taxi-archive-list-configuration',
    isSettings: true,
  },
  MERGE: { title: 'merge_box', help: 'velmora-help-taxi-merge-boxes-list' },
  ARCHIVE: { title: 'ur_archive', help: 'velmora-help-taxi-archive' },
} satisfies Record<string, View>;

export type ViewName = keyof typeof views;
export const viewOf = (name: ViewName): View => views[name];

/** Boxes are ticked there, and something is done with all of them. */
const tickingViews = ['EVENT', 'NOTE', 'DEACTIVATE', 'MERGE'] as const satisfies ViewName[];
export type TickingView = (typeof tickingViews)[number];
export const isTicking = (view: ViewName): view is TickingView =>
  tickingViews.some((name) => name === view);

/** What is done at once, over the list. */
export type Action = 'ACTIVATE' | 'PRINT';

interface Tab {
  item_id: string;
  icon: IconName | Pick<IconDefinition, 'icon'>;
  label: LabelKey;
  /** One view, or several things behind the tab. */
  leadsTo: readonly (ViewName | Action)[];
  /** Only for those who may change boxes. */
  changesBoxes?: true;
}

const tabs: readonly Tab[] = [
  { item_id: 'BOXES', icon: pageIcons.pvn, label: 'ur_boxes', leadsTo: ['VIEW'] },
  {
    item_id: 'BOXES_EVENTS_AND_NOTES',
    icon: faComment,
    label: 'event',
    leadsTo: ['EVENT', 'NOTE'],
  },
  {
    item_id: 'BOXES_ACTION',
    icon: 'edit',
    label: 'action',
    leadsTo: ['EDIT', 'DEACTIVATE', 'ACTIVATE', 'MERGE', 'PRINT'],
    changesBoxes: true,
  },
  {
    item_id: 'LIST_CONFIG',
    icon: 'list',
    label: 'taxi_config',
    leadsTo: ['BOXES_LIST_CONFIG', 'ARCHIVE_LIST_CONFIG'],
  },
  { item_id: 'ARCHIVE_AND_EXPORT', icon: 'archive', label: 'ur_archive', leadsTo: ['ARCHIVE'] },
];

const actions: Record<Action, LabelKey> = { ACTIVATE: 'activate', PRINT: 'printButtonTittle' };
const isView = (name: ViewName | Action): name is ViewName => name in views;

export const changesBoxes = (view: ViewName) =>
  tabs.some((tab) => tab.changesBoxes && tab.leadsTo.includes(view));

export interface TabRights {
  mayChangeBoxes: boolean;
  /** An installed app has no window to print from. */
  canPrint: boolean;
}

export const tabsOf = (
  current: ViewName,
  { mayChangeBoxes, canPrint }: TabRights,
  choose: (name: ViewName | Action) => void,
): TabMenuItem[] =>
  tabs.map(({ item_id, icon, label, leadsTo, changesBoxes }) => {
    const [first, ...others] = leadsTo.map((name) => ({
      item_id: `BOXES_${name}`,
      label: isView(name) ? views[name].title : actions[name],
      disabled: name === 'PRINT' && !canPrint,
      callback: () => choose(name),
    }));
    return {
      item_id,
      icon,
      label,
      selected: leadsTo.includes(current),
      disabled: Boolean(changesBoxes) && !mayChangeBoxes,
      ...(first && others.length > 0
        ? { subtabs: [first, ...others] }
        : { callback: first?.callback }),
    };
  });
