/** The icons with which authors mark steps and warnings, in the order in which they are offered. */
import {
  faBone,
  faCheck,
  faCircleExclamation,
  faExclamation,
  faFire,
  faQuestion,
  faSnowflake,
  faTemperatureArrowUp,
  faTemperatureThreeQuarters,
  faTriangleExclamation,
  faViruses,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';
import type { SopColor, SopIcon } from './sop-records';
import { SopImportance } from './sop-words';

export const SopIcons: Readonly<Record<string, IconDefinition>> = {
  heat: faFire,
  exclamationCircle: faCircleExclamation,
  exclamationTriangle: faTriangleExclamation,
  exclamation: faExclamation,
  virus: faViruses,
  boneBreak: faBone,
  highTemperature: faTemperatureArrowUp,
  temperature: faTemperatureThreeQuarters,
  snowflake: faSnowflake,
  check: faCheck,
};

/** A name that is not in the table, or none yet, is a question. */
export const drawingOf = ({ icon }: SopIcon): IconDefinition =>
  (Object.hasOwn(SopIcons, icon) && SopIcons[icon]) || faQuestion;

/** In the order in which they are offered. Important warnings are told before the work begins. */
export const SopColors = {
  Green: { color: 'color-green', importance: SopImportance.Not_Important },
  Red: { color: 'color-red', importance: SopImportance.Important },
  Yellow: { color: 'color-yellow', importance: SopImportance.Important },
  Normal: { color: 'color-normal', importance: SopImportance.Normal },
} as const satisfies Record<string, SopColor>;
