/** What the calf page can show, one at a time, and the tabs that lead there. */
import type { IconName } from '../../controls/icon/icons';
import type { LabelKey } from '../../core/format/label-keys';
import type { HelpId } from '../../shell/help/help-ids';

interface View {
  /** Title of the page meanwhile. */
  title: LabelKey;
  help: HelpId;
  /** A list takes the room that there is and scrolls in itself. */
  isList?: true;
}

export const views = {
  VIEW: {
    title: 'info_kaelberdaten_head',
    help: 'velmora-help-drovik-calves-list',
    isList: true,
  },
  EDIT: { title: 'edit', help: 'velmora-help-drovik-edit-calves-list', isList: true },
  MULTI_EDIT: {
    title: 'multi_edit',
    help: 'velmora-help-drovik-multiedit-calves-list',
    isList: true,
  },
  CALVES_ARCHIVE: { title: 'ur_archive', help: 'velmora-help-drovik-archive', isList: true },
  CALVES_LIST_CONFIG: {
    title: 'config_calf_list',
    help: 'velmora-help-drovik-calves-list-configuration',
  },
  CALVES_ARCHIVE_LIST_CONFIG: {
    title: 'archive_list_configuration',
    help: 'velmora-help-drovik-archive-list-configuration',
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

export const tabs: readonly Tab[] = [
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
