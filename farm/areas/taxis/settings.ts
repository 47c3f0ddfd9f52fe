/** What milk taxis are set to: curves, dosing levels, alarm rules and the events that users note. */
import { each, stateOfEach } from '../../area.ts';
import type { Answer, Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { ofEachServer } from '../server/servers.ts';
import { macsOf, taxisOf } from './taxis.ts';
import type { Taxi } from './taxis.ts';

const done = { answer: 'SUCCESS', message: 'SUCCESS' };
const refused = { answer: 'ERROR', message: 'ERROR' };

const isIn = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && value >= least && value <= most;

/** Days and ml. The taxi has room for sixteen points. */
const curve = (curve_number: number, points: [day: number, amount: number][]) => ({
  curve_number,
  point_count: points.length,
  points: points.map(([x, y]) => ({ x, y })),
  crc: 4711 * curve_number,
});

const curvesOf = stateOfEach(macsOf, (_barn, _mac, place): Message[] => [
  curve(1, [
    [0, 4000],
    [7, 6000],
    [21, 8000 + place * 500],
    [52, 8000],
    [70, 2000],
  ]),
  curve(2, [
    [0, 3500],
    [14, 6000],
    [60, 3000],
  ]),
  curve(3, []),
]);

const levelsOf = stateOfEach(macsOf, (_, mac, place): Message[] =>
  [1000, 1500, 2000, 2500, 3000].map((level, at) => ({
    dosing_level_id: (place + 1) * 100 + at,
    level,
    taxi_id: mac,
  })),
);

/** Names a taxi; everything about it is told to all apps after a change. */
const ofTaxi =
  (answer: (request: Request, taxi: Taxi, data: Message) => Message): Answer =>
  (request) => {
    const { barn, command } = request;
    const taxi = taxisOf(barn).find(({ mac }) => mac === command['pvn4_taxi_id']);
    return taxi ? answer(request, taxi, recordOf(command['data'])) : refused;
  };

const listOf = (lists: Map<string, Message[]>, { mac }: Taxi) => lists.get(mac) ?? [];

const tellCurves = (barn: Barn, taxi: Taxi) =>
  barn.tell({
    cmd: 'EVENT_pvn4_curves',
    pvn4_taxi_id: taxi.mac,
    velmora: taxi.velmora,
    data: listOf(curvesOf(barn), taxi),
  });

const tellLevels = (barn: Barn, taxi: Taxi) =>
  barn.tell({
    cmd: 'EVENT_pvn4_dosing_level',
    pvn4_taxi_id: taxi.mac,
    velmora: taxi.velmora,
    data: listOf(levelsOf(barn), taxi),
  });

/** Ages rise from 0 to 255 days, and no calf gets more than 50 litres. */
function isCurve({ points, point_count }: Message): boolean {
  const list = (Array.isArray(points) ? points : []).map(recordOf).slice(0, sentInt(point_count));
  return (
    list.length === point_count &&
    list.length <= 16 &&
    list.every(
      ({ x, y }, at) =>
        Number.isInteger(x) &&
        Number.isInteger(y) &&
        isIn(x, at === 0 ? 0 : Number(list[at - 1]?.['x']) + 1, 255) &&
        isIn(y, 0, 50_000),
    )
  );
}

/** By server. */
interface Rules {
  alarms: Message[];
  events: Message[];
}

const rule = (id: number, name: string, type: string, subtype: string, number: number) => ({
  alarm_setting_id: id,
  name,
  error: { type, subtype, criteria: { number } },
});

const event = (event_id: number, label: string, velmora_label: string) => ({
  event_id,
  label,
  velmora_label,
  active: 1,
  attention: 0,
});

const { all: rulesOf } = ofEachServer((): Rules => ({
  alarms: [
    rule(1, 'Milk too cold', 'Fuettern', 'Minimum dosing temperature', 36),
    rule(2, 'Pause too long', 'Fuettern', 'Maximum time interval between dosings', 300),
    rule(3, 'Heats too long', 'Heizen', 'Maximum duration', 5400),
    rule(4, 'Tank too full', 'Kuehlen', 'Maximum volume', 180),
    // Set when the farm had a larger tank.
    rule(5, 'Old limit', 'Kuehlen', 'Minimum volume', 400),
  ],
  events: [
    event(1, 'Milk refused', 'Refused'),
    { ...event(2, 'Electrolytes given', 'Electrolytes'), attention: 1 },
    { ...event(3, 'Dehorned', ''), deleted: 1 },
    { ...event(4, 'Moved to fresh straw', ''), active: 0 },
  ],
}));

/** On the farm network there is one server, which nobody names. */
function serverOf({ barn, command }: Pick<Request, 'barn' | 'command'>) {
  const velmora = sentText(command['velmora']) || Object.keys(barn.devices)[0] || '';
  return { velmora, rules: rulesOf(barn).get(velmora) };
}

export const eventsOf = (barn: Barn, velmora: string): Message[] =>
  rulesOf(barn).get(velmora)?.events ?? [];

const tellRules = (barn: Barn, [velmora, { alarms, events }]: [string, Rules]) => {
  barn.tell({ cmd: 'EVENT_pvn4_alarm_settings', velmora, data: alarms });
  barn.tell({ cmd: 'EVENT_pvn4_events', velmora, data: events });
};

const ofServer =
  (change: (rules: Rules, data: Message) => boolean): Answer =>
  (request) => {
    const { velmora, rules } = serverOf(request);
    if (!rules || !change(rules, recordOf(request.command['data']))) return refused;
    tellRules(request.barn, [velmora, rules]);
    return done;
  };

/** One without an id is new. */
function put(list: Message[], id: string, entry: Message): boolean {
  if (entry[id] === undefined) {
    list.push({ ...entry, [id]: Math.max(0, ...list.map((one) => sentInt(one[id]))) + 1 });
    return true;
  }
  const known = list.find((one) => one[id] === entry[id]);
  if (known) Object.assign(known, entry);
  return known !== undefined;
}

function take(list: Message[], id: string, entry: Message): boolean {
  const at = list.findIndex((one) => one[id] === entry[id]);
  if (at >= 0) list.splice(at, 1);
  return at >= 0;
}

const questions: Commands = {
  GET_pvn4_curves: ofTaxi(({ barn }, taxi) => ({ ...done, data: listOf(curvesOf(barn), taxi) })),
  GET_pvn4_dosing_level: ofTaxi(({ barn }, taxi) => ({
    ...done,
    data: listOf(levelsOf(barn), taxi),
  })),
  GET_pvn4_alarm_settings(request) {
    const { velmora, rules } = serverOf(request);
    return { ...done, velmora, data: rules?.alarms ?? [] };
  },
  GET_pvn4_events(request) {
    const { velmora, rules } = serverOf(request);
    return { ...done, velmora, data: rules?.events ?? [] };
  },
};

const curves = managed('pvn/pvn_curves', {
  SET_pvn4_curves: ofTaxi(({ barn }, taxi, data) => {
    if (!isCurve(data) || !put(listOf(curvesOf(barn), taxi), 'curve_number', data)) return refused;
    tellCurves(barn, taxi);
    return done;
  }),
});

const dosings = managed('pvn/pvn_dosings', {
  SET_pvn4_dosing_level: ofTaxi(({ barn }, taxi, data) => {
    const levels = listOf(levelsOf(barn), taxi);
    const isFull = data['dosing_level_id'] === undefined && levels.length >= 9;
    const level = { ...data, taxi_id: taxi.mac };
    if (isFull || !isIn(data['level'], 1, 99_000)) return refused;
    if (!put(levels, 'dosing_level_id', level)) return refused;
    tellLevels(barn, taxi);
    return done;
  }),
  DELETE_pvn4_dosing_level: ofTaxi(({ barn }, taxi, data) => {
    if (!take(listOf(levelsOf(barn), taxi), 'dosing_level_id', data)) return refused;
    tellLevels(barn, taxi);
    return done;
  }),
});

const alarms = managed('pvn/pvn_alerts', {
  SET_pvn4_alarm_setting: ofServer(({ alarms }, data) => {
    const { number } = recordOf(recordOf(data['error'])['criteria']);
    return (
      Boolean(sentText(data['name'])) &&
      isIn(number, -1e6, 1e6) &&
      put(alarms, 'alarm_setting_id', data)
    );
  }),
  DELETE_pvn4_alarm_setting: ofServer(({ alarms }, data) => take(alarms, 'alarm_setting_id', data)),
});

const events = managed('pvn/pvn_events', {
  SET_pvn4_event: ofServer(({ events }, data) => {
    const others = events.filter(({ event_id }) => event_id !== data['event_id']);
    const active = others.filter((event) => event['active']).length + (data['active'] ? 1 : 0);
    return active <= 6 && Boolean(sentText(data['label'])) && put(events, 'event_id', data);
  }),
  /** It stays in the list, as boxes may have it. */
  DELETE_pvn4_event: ofServer(({ events }, { event_id }) => {
    const event = events.find((one) => one['event_id'] === event_id);
    if (event) event['deleted'] = 1;
    return event !== undefined;
  }),
});

export const taxiSettingsArea: Area = {
  commands: [questions, curves, dosings, alarms, events],
  repeats: [
    each(taxisOf, tellCurves),
    each(taxisOf, tellLevels),
    each((barn) => rulesOf(barn), tellRules),
  ],
};
