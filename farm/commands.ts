/** The areas of the farm, and the commands that they answer. */
import type { Area, Commands, Visits } from './area.ts';
import { accountArea } from './areas/login/accounts.ts';
import { archiveArea } from './areas/calves/archive.ts';
import { backupArea } from './areas/server/backups.ts';
import { boxArea } from './areas/boxes/boxes.ts';
import { calendarArea } from './areas/calendar/calendar.ts';
import { calfArea } from './areas/calves/calves.ts';
import { clockArea } from './areas/server/clock.ts';
import { cloudArea } from './areas/cloud/cloud.ts';
import { curveArea } from './areas/curves/curves.ts';
import { deviceArea } from './areas/machines/devices.ts';
import { displayArea } from './areas/displays/displays.ts';
import { earTagArea } from './areas/ear-tags/ear-tags.ts';
import { exportArea } from './areas/exports/exports.ts';
import { feederArea } from './areas/feeders/feeders.ts';
import { filterArea } from './areas/filters/filters.ts';
import { healthArea } from './areas/health/scores.ts';
import { historyArea } from './areas/calves/history.ts';
import { instructionArea } from './areas/instructions/instructions.ts';
import { internetArea } from './areas/server/internet.ts';
import { linkArea } from './areas/links/links.ts';
import { machineFileArea } from './areas/machine-files/machine-files.ts';
import { networkArea } from './areas/server/network.ts';
import { notificationArea } from './areas/notifications/notifications.ts';
import { pairingArea } from './areas/machines/pairing.ts';
import { registrationArea } from './areas/registration/registration.ts';
import { resetArea } from './areas/server/reset.ts';
import { restartArea } from './areas/server/servers.ts';
import { scaleArea } from './areas/weighing/scales.ts';
import { sensorArea } from './areas/accessories/sensors.ts';
import { settingsArea } from './areas/settings/settings.ts';
import { statisticsArea } from './areas/feeders/statistics.ts';
import { statusArea } from './areas/feeders/status.ts';
import { taxiExportArea } from './areas/exports/taxi-exports.ts';
import { taxiSettingsArea } from './areas/taxis/settings.ts';
import { taxiSyncArea } from './areas/taxis/sync.ts';
import { taxiTimerArea } from './areas/taxis/timers.ts';
import { taxiArea } from './areas/taxis/taxis.ts';
import { updateArea } from './areas/server/updates.ts';
import { userArea } from './areas/users/users.ts';
import { valuationArea } from './areas/health/valuations.ts';

export const areas: Readonly<Record<string, Area>> = {
  // First, so that the list of machines tells of a restart at once.
  restarts: restartArea,
  accounts: accountArea,
  archive: archiveArea,
  backups: backupArea,
  boxes: boxArea,
  calendar: calendarArea,
  calves: calfArea,
  clock: clockArea,
  cloud: cloudArea,
  curves: curveArea,
  devices: deviceArea,
  displays: displayArea,
  'ear-tags': earTagArea,
  exports: exportArea,
  feeders: feederArea,
  filters: filterArea,
  health: healthArea,
  history: historyArea,
  instructions: instructionArea,
  internet: internetArea,
  links: linkArea,
  'machine-files': machineFileArea,
  network: networkArea,
  notifications: notificationArea,
  pairing: pairingArea,
  registration: registrationArea,
  reset: resetArea,
  scales: scaleArea,
  sensors: sensorArea,
  settings: settingsArea,
  statistics: statisticsArea,
  status: statusArea,
  'taxi-exports': taxiExportArea,
  'taxi-settings': taxiSettingsArea,
  'taxi-sync': taxiSyncArea,
  'taxi-timers': taxiTimerArea,
  taxis: taxiArea,
  updates: updateArea,
  users: userArea,
  valuations: valuationArea,
};

/** By name. A command belongs to one area, and is there once. */
export function gather(areas: Readonly<Record<string, Area>>) {
  const commands = new Map<string, Commands[string]>();
  const visits = new Map<string, Visits[string]>();
  const owners = new Map<string, string>();
  function collect<Answer>(area: string, table: Record<string, Answer>, all: Map<string, Answer>) {
    for (const [name, answer] of Object.entries(table)) {
      const owner = owners.get(name);
      if (owner) throw new Error(`"${name}" is answered twice: by ${owner} and by ${area}.`);
      owners.set(name, area);
      all.set(name, answer);
    }
  }
  for (const [name, area] of Object.entries(areas)) {
    for (const table of area.commands) collect(name, table, commands);
    collect(name, area.visits ?? {}, visits);
  }
  return { commands, visits };
}

export const { commands, visits } = gather(areas);
