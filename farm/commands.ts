/** The commands that the farm answers, gathered from the areas. */
import type { User } from './accounts.ts';
import { accountCommands } from './accounts.ts';
import type { Barn } from './barn.ts';
import type { Connection } from './connection.ts';
import { calfCommands } from './calves.ts';
import { curveCommands } from './curves.ts';
import { deviceCommands } from './devices.ts';
import { earTagCommands } from './ear-tags.ts';
import { machineCommands } from './feeders.ts';
import { historyCommands } from './history.ts';
import { lifetimeCommands } from './lifetime.ts';
import { notificationCommands } from './notifications.ts';
import { scaleCommands } from './scales.ts';
import { settingsCommands } from './settings.ts';
import { statisticsCommands } from './statistics.ts';
import { taxiCommands } from './taxis.ts';
import type { Message } from './wire.ts';

/** A command of a user who is logged in, and the farm that he looks at. */
export interface Request {
  barn: Barn;
  command: Message;
  user: User;
  connection: Connection;
}

/** Gives the fields of the reply; nothing when the server stays silent. */
export type Commands = Record<string, (request: Request) => Message | undefined>;

export const commands = new Map(
  Object.entries({
    ...accountCommands,
    ...calfCommands,
    ...curveCommands,
    ...deviceCommands,
    ...earTagCommands,
    ...historyCommands,
    ...lifetimeCommands,
    ...machineCommands,
    ...notificationCommands,
    ...scaleCommands,
    ...settingsCommands,
    ...statisticsCommands,
    ...taxiCommands,
  }),
);
