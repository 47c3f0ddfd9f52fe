/** The help documents by name: `assets/help/<id>.json` beside the app. A farm may lack any of them. */

type Drovik =
  | 'calves-list'
  | 'edit-calves-list'
  | 'multiedit-calves-list'
  | 'calves-list-configuration'
  | 'calves-details'
  | 'archive'
  | 'archive-list-configuration'
  | 'archive-details'
  | 'feeding-curves'
  | 'export'
  | 'remote-access'
  | 'help';

type Scalora =
  | 'weighing-list'
  | 'calves-list'
  | 'analyse'
  | 'analyse-table'
  | 'export'
  | 'remote-access'
  | 'help';

type Taxi =
  | 'boxes-list'
  | 'boxes-list-details'
  | 'boxes-list-configuration'
  | 'edit-boxes-list'
  | 'activate-boxes-list'
  | 'deactivate-boxes-list'
  | 'merge-boxes-list'
  | 'archive'
  | 'archive-details'
  | 'archive-list-configuration'
  | 'remaining-amount'
  | 'feeding-curves'
  | 'dosings'
  | 'timer'
  | 'alerts'
  | 'events'
  | 'export';

type Settings =
  | 'general'
  | 'notifications'
  | 'devices'
  | 'registration'
  | 'user-management'
  | 'user-rights-modal'
  | 'velmora-link'
  | 'update'
  | 'lan'
  | 'wifi'
  | 'info'
  | 'date-time'
  | 'backup'
  | 'privacy';

type Others =
  | 'startpage'
  | 'calendar'
  | 'healthscore'
  | 'life-ids'
  | 'vorda-feeder-settings'
  | 'feeder-overview'
  | 'behavior-overview'
  | 'ammonia-concentration';

export type HelpId = `velmora-help-${
  Others | `drovik-${Drovik}` | `scalora-${Scalora}` | `taxi-${Taxi}` | `settings-${Settings}`}`;
