/** How the feeders fare: their status on five levels, and the problems that the newest ones name. */
import { each } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance } from '../../chance.ts';
import type { Clock } from '../../clock.ts';
import type { Message } from '../../wire.ts';
import { feederCommands, isVorda } from './feeders.ts';
import type { Feeder } from './feeders.ts';
import { notify } from '../notifications/notifications.ts';
import type { News } from '../notifications/notifications.ts';

interface Trouble {
  /** 2: works on for now, 5: feeds no calf. */
  severity: 2 | 3 | 4 | 5;
  source: 'FEEDER' | 'MIXER' | 'STATION';
  identifier: number;
  label: string;
  icon: string;
  code: number;
}

const trouble = (
  severity: Trouble['severity'],
  source: Trouble['source'],
  identifier: number,
  label: string,
  icon: string,
  code: number,
): Trouble => ({ severity, source, identifier, label, icon, code });

/** What befalls every feeder now and then, for an hour. */
const passing = [
  trouble(2, 'MIXER', 1, 'farm_powder_low', 'hint', 104),
  trouble(3, 'STATION', 1, 'farm_calibrate', 'cup_calib_icf', 151),
  trouble(4, 'FEEDER', 1, 'farm_no_water', 'drop', 217),
  trouble(5, 'FEEDER', 1, 'farm_lid_open', 'lid_open', 305),
] as const;

/** What nobody has mended yet, by the number of the feeder. There is always something on a farm. */
const lasting: Record<number, readonly Trouble[]> = {
  1: [
    trouble(2, 'STATION', 3, 'farm_concentrate_low', 'wheat', 131),
    trouble(3, 'STATION', 4, 'farm_water_frozen', 'snowflake', 218),
  ],
  3: [trouble(3, 'MIXER', 1, 'farm_calibrate', 'cup_calib_icf', 152)],
};

function passingTrouble({ controller, KRV_number }: Feeder, now: number): Trouble | undefined {
  const draw = chance(controller.device_mac, KRV_number, Math.floor(now / 3600));
  return passing[between(draw, 0, passing.length * 6)];
}

/** The worst first. */
function troublesOf(feeder: Feeder, now: number): readonly Trouble[] {
  const found = [passingTrouble(feeder, now) ?? [], lasting[feeder.KRV_number] ?? []].flat();
  return found.sort((a, b) => b.severity - a.severity);
}

const problemsOf = ({ KRV_number }: Feeder, troubles: readonly Trouble[], level: number) =>
  troubles
    .filter(({ severity }) => severity === level)
    .map(({ source, identifier, label, icon }) => ({
      source,
      identifier: source === 'FEEDER' ? KRV_number : identifier,
      label,
      icon,
    }));

function statusOf(feeder: Feeder, now: number): Message {
  const troubles = troublesOf(feeder, now);
  const level = (source: string, identifier: number) =>
    troubles.find((trouble) => trouble.source === source && trouble.identifier === identifier)
      ?.severity ?? 1;
  const status = troubles[0]?.severity ?? 1;
  const stations = Object.keys(feeder.stations).map((station) => [
    station,
    level('STATION', Number(station)),
  ]);
  return {
    status,
    status_by_source: {
      FEEDER: status,
      ...(feeder.equipment['EQUIPMENT_Milk'] && { MILKJUG: 1 }),
      MIXER: { 1: level('MIXER', 1) },
      STATION: Object.fromEntries(stations) as Message,
    },
    ...(feeder.packet >= 1006000 && {
      problems: Object.fromEntries(
        troubles.map(({ severity }) => [severity, problemsOf(feeder, troubles, severity)]),
      ),
    }),
  };
}

/** What a feeder reports in the hour in which it has trouble. */
export function troubleNews(feeder: Feeder, now: number): News | undefined {
  const found = passingTrouble(feeder, now);
  return (
    found && {
      // An error, a warning or a note.
      type: Math.max(1, 5 - found.severity),
      label: found.label,
      data: [],
      system_label: 'dv_',
      system_name: `${feeder.KRV_number}`,
      timestamp: Math.floor(now / 3600) * 3600,
      error_code: found.code,
    }
  );
}

function tellOfStatus(barn: Barn, feeder: Feeder): void {
  const { address, KRV_number } = feeder;
  const data = statusOf(feeder, barn.now());
  barn.tell({ event_type: 'EVENT_SYSTEM_STATUS', ...address, KRV_number, data });
}

function tellOfTrouble(barn: Barn, before: Clock): void {
  const now = barn.now();
  for (const feeder of barn.feeders) {
    if (passingTrouble(feeder, now) === passingTrouble(feeder, before.now)) continue;
    tellOfStatus(barn, feeder);
    const news = troubleNews(feeder, now);
    if (news) notify(barn, news);
  }
}

const commands = feederCommands({
  GET_SYSTEM_STATUS: (feeder, barn) => ({ data: statusOf(feeder, barn.now()) }),
});

export const statusArea: Area = {
  commands: [commands],
  live: tellOfTrouble,
  // Apps do not ask the other family, so there is nothing yet to say again.
  repeats: [each(({ feeders }) => feeders.filter((feeder) => !isVorda(feeder)), tellOfStatus)],
};
