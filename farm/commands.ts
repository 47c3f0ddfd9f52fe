/** The areas of the farm, and the commands that they answer. */
import type { Answer, Area } from './area.ts';
import { accountArea } from './areas/accounts.ts';
import { archiveArea } from './areas/archive.ts';
import { calfArea } from './areas/calves.ts';
import { curveArea } from './areas/curves.ts';
import { deviceArea } from './areas/devices.ts';
import { earTagArea } from './areas/ear-tags.ts';
import { feederArea } from './areas/feeders.ts';
import { historyArea } from './areas/history.ts';
import { notificationArea } from './areas/notifications.ts';
import { scaleArea } from './areas/scales.ts';
import { settingsArea } from './areas/settings.ts';
import { statisticsArea } from './areas/statistics.ts';
import { taxiArea } from './areas/taxis.ts';

export const areas: Readonly<Record<string, Area>> = {
  accounts: accountArea,
  archive: archiveArea,
  calves: calfArea,
  curves: curveArea,
  devices: deviceArea,
  'ear-tags': earTagArea,
  feeders: feederArea,
  history: historyArea,
  notifications: notificationArea,
  scales: scaleArea,
  settings: settingsArea,
  statistics: statisticsArea,
  taxis: taxiArea,
};

/** By name. A command belongs to one area, and is there once. */
export function gather(areas: Readonly<Record<string, Area>>): ReadonlyMap<string, Answer> {
  const answers = new Map<string, Answer>();
  const owners = new Map<string, string>();
  for (const [area, { commands }] of Object.entries(areas)) {
    for (const [name, answer] of commands.flatMap((table) => Object.entries(table))) {
      const owner = owners.get(name);
      if (owner) throw new Error(`"${name}" is answered twice: by ${owner} and by ${area}.`);
      owners.set(name, area);
      answers.set(name, answer);
    }
  }
  return answers;
}

export const commands = gather(areas);
