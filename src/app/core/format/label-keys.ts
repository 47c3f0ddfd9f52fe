/** The keys of all texts, so that a slip of the pen does not compile. Each file in labels/en stands here. */
import type boxDetails from '../../../../labels/en/box-details.json';
import type boxes from '../../../../labels/en/boxes.json';
import type calfArchive from '../../../../labels/en/calf-archive.json';
import type calfDetails from '../../../../labels/en/calf-details.json';
import type calfEdit from '../../../../labels/en/calf-edit.json';
import type calendar from '../../../../labels/en/calendar.json';
import type calves from '../../../../labels/en/calves.json';
import type connection from '../../../../labels/en/connection.json';
import type controls from '../../../../labels/en/controls.json';
import type curves from '../../../../labels/en/curves.json';
import type devices from '../../../../labels/en/devices.json';
import type dialogs from '../../../../labels/en/dialogs.json';
import type earTagImport from '../../../../labels/en/ear-tag-import.json';
import type earTags from '../../../../labels/en/ear-tags.json';
import type feederSettings from '../../../../labels/en/feeder-settings.json';
import type feederStatus from '../../../../labels/en/feeder-status.json';
import type exportTexts from '../../../../labels/en/exports.json';
import type feedingCurves from '../../../../labels/en/feeding-curves.json';
import type farm from '../../../../labels/en/farm.json';
import type general from '../../../../labels/en/general.json';
import type health from '../../../../labels/en/health.json';
import type healthCheck from '../../../../labels/en/health-check.json';
import type healthRisk from '../../../../labels/en/health-risk.json';
import type home from '../../../../labels/en/home.json';
import type languages from '../../../../labels/en/languages.json';
import type login from '../../../../labels/en/login.json';
import type menu from '../../../../labels/en/menu.json';
import type pickers from '../../../../labels/en/pickers.json';
import type privacy from '../../../../labels/en/privacy.json';
import type processes from '../../../../labels/en/processes.json';
import type remainingAmount from '../../../../labels/en/remaining-amount.json';
import type settings from '../../../../labels/en/settings.json';
import type shell from '../../../../labels/en/shell.json';
import type store from '../../../../labels/en/store.json';
import type tables from '../../../../labels/en/tables.json';
import type taxiFiles from '../../../../labels/en/taxi-files.json';
import type taxiRules from '../../../../labels/en/taxi-rules.json';
import type taxiSettings from '../../../../labels/en/taxi-settings.json';
import type taxis from '../../../../labels/en/taxis.json';
import type units from '../../../../labels/en/units.json';
import type weighing from '../../../../labels/en/weighing.json';
import type weighingGains from '../../../../labels/en/weighing-gains.json';

type Texts = typeof boxDetails &
  typeof boxes &
  typeof calfArchive &
  typeof calfDetails &
  typeof calfEdit &
  typeof calendar &
  typeof calves &
  typeof connection &
  typeof controls &
  typeof curves &
  typeof devices &
  typeof dialogs &
  typeof earTagImport &
  typeof earTags &
  typeof exportTexts &
  typeof farm &
  typeof feederSettings &
  typeof feederStatus &
  typeof feedingCurves &
  typeof general &
  typeof health &
  typeof healthCheck &
  typeof healthRisk &
  typeof home &
  typeof languages &
  typeof login &
  typeof menu &
  typeof pickers &
  typeof privacy &
  typeof processes &
  typeof remainingAmount &
  typeof settings &
  typeof shell &
  typeof store &
  typeof tables &
  typeof taxiFiles &
  typeof taxiRules &
  typeof taxiSettings &
  typeof taxis &
  typeof units &
  typeof weighing &
  typeof weighingGains;

export type LabelKey = keyof Texts;

/** A text by its key, with the values that it takes. */
export type LabelText = LabelKey | readonly [LabelKey, ...unknown[]];

/**
 * A key that a machine or the server names, or that is put together: only the table of texts can tell
 * whether there is one.
 */
export const labelKey = (name: string | number) => String(name) as LabelKey;
