/** The keys of all texts, so that a slip of the pen does not compile. Each file in labels/en stands here. */
import type accessories from '../../../../labels/en/accessories.json';
import type boxes from '../../../../labels/en/boxes.json';
import type calendar from '../../../../labels/en/calendar.json';
import type calves from '../../../../labels/en/calves.json';
import type cloud from '../../../../labels/en/cloud.json';
import type connection from '../../../../labels/en/connection.json';
import type controls from '../../../../labels/en/controls.json';
import type curves from '../../../../labels/en/curves.json';
import type dialogs from '../../../../labels/en/dialogs.json';
import type displays from '../../../../labels/en/displays.json';
import type earTags from '../../../../labels/en/ear-tags.json';
import type exportTexts from '../../../../labels/en/exports.json';
import type farm from '../../../../labels/en/farm.json';
import type feeders from '../../../../labels/en/feeders.json';
import type general from '../../../../labels/en/general.json';
import type health from '../../../../labels/en/health.json';
import type home from '../../../../labels/en/home.json';
import type instructions from '../../../../labels/en/instructions.json';
import type languages from '../../../../labels/en/languages.json';
import type links from '../../../../labels/en/links.json';
import type login from '../../../../labels/en/login.json';
import type machineFiles from '../../../../labels/en/machine-files.json';
import type machines from '../../../../labels/en/machines.json';
import type menu from '../../../../labels/en/menu.json';
import type pickers from '../../../../labels/en/pickers.json';
import type privacy from '../../../../labels/en/privacy.json';
import type server from '../../../../labels/en/server.json';
import type settings from '../../../../labels/en/settings.json';
import type shell from '../../../../labels/en/shell.json';
import type store from '../../../../labels/en/store.json';
import type tables from '../../../../labels/en/tables.json';
import type taxis from '../../../../labels/en/taxis.json';
import type units from '../../../../labels/en/units.json';
import type users from '../../../../labels/en/users.json';
import type weighing from '../../../../labels/en/weighing.json';

type Texts = typeof accessories &
  typeof boxes &
  typeof calendar &
  typeof calves &
  typeof cloud &
  typeof connection &
  typeof controls &
  typeof curves &
  typeof dialogs &
  typeof displays &
  typeof earTags &
  typeof exportTexts &
  typeof farm &
  typeof feeders &
  typeof general &
  typeof health &
  typeof home &
  typeof instructions &
  typeof languages &
  typeof links &
  typeof login &
  typeof machineFiles &
  typeof machines &
  typeof menu &
  typeof pickers &
  typeof privacy &
  typeof server &
  typeof settings &
  typeof shell &
  typeof store &
  typeof tables &
  typeof taxis &
  typeof units &
  typeof users &
  typeof weighing;

export type LabelKey = keyof Texts;

/** Short, so that they read well after every number. The names of columns do not: "1 Minutes". */
export type UnitKey = keyof typeof units;

/** A text by its key, with the values that it takes. */
export type LabelText = LabelKey | readonly [LabelKey, ...unknown[]];

/**
 * A key that a machine or the server names, or that is put together: only the table of texts can tell
 * whether there is one.
 */
export const labelKey = (name: string | number) => String(name) as LabelKey;
