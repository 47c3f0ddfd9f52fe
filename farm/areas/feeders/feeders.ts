/** Feeders: what they are fitted with and how they are set. */
import { each } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance } from '../../chance.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { newGroups } from '../curves/curves.ts';
import type { Group } from '../curves/curves.ts';
import type { User } from '../login/accounts.ts';
import type { Device } from '../machines/devices.ts';

export interface Feeder {
  mac: string;
  /** The fields that name it in every message. */
  address: Message;
  controller: Device;
  KRV_number: number;
  /** Interface version that decides what the feeder can say; 0 when it tells none. */
  packet: number;
  equipment: Record<string, number>;
  /** By number, from 1. */
  stations: Record<number, Message>;
  /** By number, from 0, which not every number has. */
  groups: Record<number, Group>;
  /** Settings of its controller. */
  config: Message;
}

export const isVorda = (feeder: Feeder) => feeder.controller.type === 'VORDA';

/** The first feeders send yes and no as text, and each visit with its times. */
export const isFirstGeneration = ({ controller }: Feeder) => sentInt(controller.version) < 1001000;

export const feedsConcentrate = ({ stations }: Feeder) =>
  Object.values(stations).some((station) => sentInt(station['STATION_OPERATION_MODE']) === 3);

/** Most feeders forget a calf that leaves them, some only detach it. */
const newConfig = (deletes: boolean): Message => ({
  api_config_delete_on_detach: deletes ? 1 : 0,
  api_config_show_iso: 1,
  api_config_detach_calf_when_not_feeded: 5,
  api_config_alarm_amount_restrictiv: 30,
  api_config_alarm_amount_adlib_start: 8000,
  api_config_alarm_amount_adlib: 6000,
  api_config_alarm_last_visit: 12,
  api_config_alarm_last_visit_enabled: 1,
  api_config_alarm_speed: 75,
  api_config_alarm_speed_enabled: 1,
  api_config_alarm_brk: 3,
  api_config_alarm_brk_enabled: 0,
});

/** Vorda feeders write amounts as text, and switches as numbers. */
const asVordaWrites = (config: Message): Message =>
  Object.fromEntries(
    Object.entries(config).map(([name, value]) => [
      name,
      /_(enabled|iso|detach)$/.test(name) ? value : String(value),
    ]),
  );

/** Every feeder is fitted a little differently, so that each column and panel has its farm. */
function newFeeder(controller: Device, mac: string, KRV_number: number): Feeder {
  const packet = sentInt(controller.packet_version);
  const vorda = controller.type === 'VORDA';
  const pair = vorda
    ? { vorda_api: controller.device_mac, vorda_feeder: mac }
    : { api: controller.device_mac, feeder: mac };
  const newest = packet >= 1006000;
  const first = KRV_number === 1;
  const station = (number: number, mode: number): Message => ({
    // The last place of a large Vorda feeder is closed.
    STATION_MODE_enabled: number < 5 ? 1 : 0,
    STATION_OPERATION_MODE: mode,
    STATION_pen: number,
    STATION_EQUIPMENT_scale: packet >= 1005000 && number === 1 ? 1 : 0,
    STATION_MODE_scale_enabled: packet >= 1005000 && number === 1 ? 1 : 0,
  });
  return {
    mac,
    address: { velmora: controller.velmora, ...pair },
    controller,
    KRV_number,
    packet,
    equipment: {
      EQUIPMENT_Milk: first || vorda ? 1 : 0,
      EQUIPMENT_MatExternal: KRV_number === 2 ? 1 : 0,
      EQUIPMENT_MatExternalLeft: KRV_number === 2 ? 1 : 0,
      EQUIPMENT_MatExternalRight: 0,
      EQUIPMENT_Additive1: newest ? 1 : 0,
      EQUIPMENT_Additive2: 0,
      EQUIPMENT_Additive3: first ? 1 : 0,
      EQUIPMENT_Additive4: 0,
      EQUIPMENT_Ammonia1: first ? 1 : 0,
    },
    stations: Object.fromEntries(
      // Concentrate and water, which only the newest feeders can serve.
      [
        ...[0, 0],
        ...(newest ? [3] : []),
        ...(newest && first ? [4] : []),
        ...(vorda ? [0, 0, 0] : []),
      ].map((mode, at) => [at + 1, station(at + 1, mode)]),
    ),
    groups: newGroups(first || vorda ? 1 : 0, KRV_number === 2 ? 5 : 3),
    config: newConfig(KRV_number !== 3),
  };
}

export const feedersBehind = (controller: Device): Feeder[] =>
  Object.values(controller.feeder ?? {}).map(({ feeder_mac, KRV_number }) =>
    newFeeder(controller, feeder_mac, KRV_number),
  );

/** The feeder that a command names; the first one of a controller named alone. */
export function feederOf({ feeders }: Barn, command: Message): Feeder | undefined {
  const controller = command['vorda_api'] ?? command['api'];
  const mac = command['vorda_feeder'] ?? command['feeder'];
  return feeders.find(
    (feeder) =>
      feeder.controller.device_mac === controller && (mac === undefined || mac === feeder.mac),
  );
}

/** Feeders mark their answers, and say which number they bear on the farm. */
const fromFeeder = ({ KRV_number }: Feeder, answer: Message): Message => ({
  type: 'answer',
  KRV_number,
  ...answer,
});

/** The reply to every change. */
export const acknowledged = { cmd: 'ACKNOWLEDGE', answer: 'OK' };
export const refused = { cmd: 'ACKNOWLEDGE', answer: 'ERROR' };

/** Wraps commands that a feeder answers; one that the farm does not have stays silent. */
export function feederCommands(
  answers: Record<
    string,
    (feeder: Feeder, barn: Barn, command: Message, user: User) => Message | undefined
  >,
): Commands {
  return Object.fromEntries(
    Object.entries(answers).map(([name, answer]) => [
      name,
      ({ barn, command, user }) => {
        const feeder = feederOf(barn, command);
        const reply = feeder && answer(feeder, barn, command, user);
        return reply && fromFeeder(feeder, reply);
      },
    ]),
  );
}

const questions = feederCommands({
  GET_OPTIONS: ({ equipment }) => ({ data: equipment }),
  GET_SETTINGS_EQUIPMENT: ({ equipment }) => ({ data: equipment }),
  GET_MILK_USAGE: ({ equipment }) => ({ data: { milk_usage: equipment['EQUIPMENT_Milk'] } }),

  GET_SETTINGS_STATION({ stations }, _, { STATION }) {
    return { data: STATION === undefined ? stations : stations[sentInt(STATION)] };
  },
  GET_API_config: (feeder) => ({
    data: isVorda(feeder) ? asVordaWrites(feeder.config) : feeder.config,
  }),

  GET_AMMONIA_history({ equipment, KRV_number }, { now }) {
    if (!equipment['EQUIPMENT_Ammonia1']) return { data: { result: [] } };
    const latest = Math.floor(now() / 1800) * 1800;
    const result = Array.from({ length: 4 * 48 }, (_, at) => {
      const time = latest - at * 1800;
      const draw = chance('ammonia', KRV_number, time);
      // Worst before the barn is opened in the morning.
      const ppm = 3 + 2 * Math.sin((time / 86400) * 2 * Math.PI) + draw() * 0.6;
      return { time, s1: ppm.toFixed(1), s2: (ppm * 0.8).toFixed(1) };
    });
    return { data: { result } };
  },
});

interface StationPlace {
  feeder: Feeder;
  STATION: number;
}

const tellOfStation = (barn: Barn, { feeder: { address, stations }, STATION }: StationPlace) =>
  barn.tell({
    event_type: 'EVENT_SETTINGS_STATION',
    ...address,
    STATION,
    data: stations[STATION],
  });

/** Only the newer feeders tell it under that name. */
function tellOfEquipment(barn: Barn, { address, equipment, packet }: Feeder): void {
  const event_type = packet >= 1005000 ? 'EVENT_SETTINGS_EQUIPMENT' : 'EVENT_OPTIONS';
  barn.tell({ event_type, ...address, data: equipment });
}

const changes = managed(
  'feeder/feeder_config',
  feederCommands({
    SET_SETTINGS_STATION(feeder, barn, { STATION, data }) {
      const station = feeder.stations[sentInt(STATION)];
      const { STATION_pen } = recordOf(data);
      const isPen = STATION_pen === undefined || [1, 2, 3, 4].includes(Number(STATION_pen));
      if (!station || !isPen) return refused;
      Object.assign(station, recordOf(data));
      tellOfStation(barn, { feeder, STATION: sentInt(STATION) });
      return acknowledged;
    },
    SET_API_config({ config }, _, command) {
      const { parameter, value } = recordOf(command['data']);
      const name = `api_config_${sentText(parameter)}`;
      if (!(name in config) || !Number.isInteger(value)) return refused;
      config[name] = value;
      return acknowledged;
    },
  }),
);

/** Those of the other family do not speak of them. */
const allStations = ({ feeders }: Barn): StationPlace[] =>
  feeders
    .filter((feeder) => !isVorda(feeder))
    .flatMap((feeder) =>
      Object.keys(feeder.stations).map((STATION) => ({ feeder, STATION: Number(STATION) })),
    );

export const feederArea: Area = {
  commands: [questions, changes],
  repeats: [each(allStations, tellOfStation), each(({ feeders }) => feeders, tellOfEquipment)],
};
