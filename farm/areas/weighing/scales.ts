/** Weighing stations: they weigh calves all day, and take corrections of what they have weighed. */
import { stateOf } from '../../area.ts';
import type { Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Clock } from '../../clock.ts';
import type { Calf } from '../../herd.ts';
import { managed } from '../../rights.ts';
import { analysed, byCalf, controlDays, months, weighingsBetween } from './weighings.ts';
import type { Weighing } from './weighings.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { machinesIn } from '../machines/devices.ts';
import type { Device } from '../machines/devices.ts';

const isCloudServed = (scale: Device) =>
  recordOf(scale.settings['v_internet_cloud'])['value'] === 1;

const allScales = (barn: Barn): Device[] => machinesIn(barn).filter(({ type }) => type === 'PJ');

/**
 * The scales whose data are asked for: one by its MAC, or under "CLOUD" all those that keep their
 * weighings there.
 */
const scalesOf = (barn: Barn, pj: string): Device[] =>
  allScales(barn).filter((scale) =>
    pj === 'CLOUD' ? isCloudServed(scale) : scale.device_mac === pj && !isCloudServed(scale),
  );

const placeOf = (scale: Device) => (isCloudServed(scale) ? 'CLOUD' : scale.device_mac);

/** A scale weighs the calves of its own server. */
const calvesAt = ({ calves }: Barn, { velmora }: Device): Calf[] =>
  [...calves.values()].filter((calf) => calf.feeder.address['velmora'] === velmora);

/** Where calves stand on the scale whenever they drink, it knows each of them every few days. */
const everyDays = ({ size }: Barn) => (size === 'large' ? 3 : 14);

function weigh(barn: Barn, scale: Device, after: number, until: number): Omit<Weighing, 'id'>[] {
  const { device_mac } = scale;
  return calvesAt(barn, scale)
    .flatMap((calf) => weighingsBetween(barn, device_mac, calf, everyDays(barn), after, until))
    .sort((a, b) => a.time - b.time);
}

const numbered = (scale: Device, weighing: Omit<Weighing, 'id'>, id: number): Weighing => ({
  id,
  ...(isCloudServed(scale) && { cloud_id: 100000 + id }),
  ...weighing,
});

/** By the MAC of the scale, newest first. */
const kept = stateOf(
  (barn) =>
    new Map(
      allScales(barn).map((scale) => [
        scale.device_mac,
        weigh(barn, scale, 0, barn.now())
          .map((weighing, at) => numbered(scale, weighing, at + 1))
          .reverse(),
      ]),
    ),
);

const weighingsBy = (barn: Barn, scales: readonly Device[]): Weighing[] =>
  scales.flatMap(({ device_mac }) => kept(barn).get(device_mac) ?? []);

/** Of one scale, or of all that keep theirs in the cloud. */
export const weighingsOf = (barn: Barn, pj: string) => weighingsBy(barn, scalesOf(barn, pj));

/** Days of birth by ear tag. */
const birthsOf = ({ calves }: Barn) =>
  new Map([...calves.values()].map((calf) => [calf.CALF_lom ?? '', calf.born]));

const calvesOn = (barn: Barn, scales: readonly Device[]) =>
  byCalf(weighingsBy(barn, scales), birthsOf(barn));

const colours = ['#e30613', '#3C85C9', '#449f6f', '#fab459'];
const weighingConfig = {
  temporaryIds: colours.map((colour, at) => ({
    id: at + 1,
    name: `${at + 1}`,
    colour,
    active: true,
    current_usage: false,
  })),
};

/** Scales answer with `mqtt_return`: 0 is done. */
const fromScale =
  (answer: (scales: Device[], barn: Barn, pj: string, data: Message) => unknown) =>
  ({ barn, command }: Request): Message => {
    const pj = sentText(command['pj']);
    const data = answer(scalesOf(barn, pj), barn, pj, recordOf(command['data']));
    return { mqtt_return: 0, data };
  };

const questions: Commands = {
  'pj_api:list_weighing': fromScale((scales, barn) => ({
    action: 'replace',
    list: weighingsBy(barn, scales).sort((a, b) => b.time - a.time),
  })),

  'pj_api:weighing_config': fromScale((scales, _, pj) =>
    pj === 'CLOUD'
      ? Object.fromEntries(scales.map(({ device_mac }) => [device_mac, weighingConfig]))
      : weighingConfig,
  ),

  'pj_analyse:list_calves': fromScale((scales, barn) => ({
    list: [...calvesOn(barn, scales).keys()],
  })),

  'pj_analyse:list_calves_analysed': fromScale((scales, barn, _, { list }) => {
    const wanted = Array.isArray(list) ? new Set<unknown>(list) : undefined;
    const births = birthsOf(barn);
    const calves = [...calvesOn(barn, scales)].filter(([lom]) => wanted?.has(lom) ?? true);
    return {
      list: Object.fromEntries(
        calves.map(([lom, weighings]) => [lom, analysed(weighings, births.get(lom) ?? 0)]),
      ),
    };
  }),

  'pj_analyse:weighing_analyse': fromScale((scales, barn) =>
    months(calvesOn(barn, scales).values(), barn.now()),
  ),

  'dataprovider:config': fromScale((scales, _, pj) => {
    const setting = (value: number) => ({ valid: 1, value });
    const control = controlDays.flatMap((age, at) => [
      [`v_Control${at + 1}_active`, setting(1)],
      [`v_Control${at + 1}_age`, setting(age)],
    ]);
    return {
      data: {
        // The cloud answers 1 when it serves a scale, a scale when the cloud serves it.
        v_internet_cloud: setting((pj === 'CLOUD') === scales.length > 0 ? 1 : 0),
        v_Cluster_active: setting(1),
        ...(Object.fromEntries(control) as Message),
      },
    };
  }),
};

/** Tells what has become of the weighings, and of the calves that they are about. */
function tell(barn: Barn, scale: Device, data: Message, loms: readonly (string | undefined)[]) {
  const pj = placeOf(scale);
  const scales = scalesOf(barn, pj);
  const push = (event_type: string, data: unknown) =>
    barn.tell({ event_type, pj, mqtt_return: 0, data });
  push('pj_api:list_weighing', data);
  const calves = calvesOn(barn, scales);
  const births = birthsOf(barn);
  for (const lom of new Set(loms)) {
    if (lom === undefined) continue;
    const own = calves.get(lom);
    const known = own ? analysed(own, births.get(lom) ?? 0) : { deleted: 1 };
    push('pj_analyse:list_calves_analysed', { lom, data: known });
  }
  push('pj_analyse:weighing_analyse', months(calves.values(), barn.now()));
}

/** What the app reckons for its tables has no place in a weighing. */
const ofTables = [
  ...['is_lom', 'is_iso', 'is_number', 'is_temporary', 'is_id_unidentified'],
  ...['identifier_sort', 'filter_visible', 'weight_sort', 'identifier_lom'],
];

function isWeighing(entry: Message): boolean {
  const { weight, lom, container } = entry;
  const isWeight = weight === undefined || (Number(weight) > 0 && Number(weight) < 2000);
  const isTag = lom === undefined || /^\d{15}$/.test(sentText(lom));
  const isPlace = container === undefined || Number.isInteger(Number(container));
  return isWeight && isTag && isPlace && !ofTables.some((field) => field in entry);
}

/** Where a weighing is kept: the cloud knows it by the number that it gave it. */
function find(barn: Barn, pj: string, id: unknown) {
  const key = pj === 'CLOUD' ? 'cloud_id' : 'id';
  for (const scale of scalesOf(barn, pj)) {
    const list = kept(barn).get(scale.device_mac) ?? [];
    const at = list.findIndex((weighing) => weighing[key] === sentInt(id));
    if (at >= 0) return { scale, list, at };
  }
  return undefined;
}

const done = { mqtt_return: 0, data: {} };
const refused = { mqtt_return: 2, data: {} };

const changes = managed('pj/pj_weighing_list', {
  'pj_api:weighing_edit'({ barn, command }) {
    const pj = sentText(command['pj']);
    const { action, data } = recordOf(command['data']);
    if (action === 'edit_entry') {
      const entry = recordOf(data);
      const found = find(barn, pj, pj === 'CLOUD' ? entry['cloud_id'] : entry['id']);
      if (!found || !isWeighing(entry)) return refused;
      const { scale, list, at } = found;
      const before = list[at]?.lom;
      const edited = entry as unknown as Weighing;
      list[at] = edited;
      tell(barn, scale, { action: 'edit', list: [edited] }, [before, edited.lom]);
      return done;
    }
    const ids = Array.isArray(data) ? (data as unknown[]) : [];
    if (action !== 'delete_list' || ids.length === 0) return refused;
    for (const id of ids) {
      const { scale, list, at } = find(barn, pj, id) ?? {};
      const [gone] = at === undefined ? [] : (list?.splice(at, 1) ?? []);
      if (!scale || !gone) return refused;
      const { cloud_id } = gone;
      const named = pj === 'CLOUD' ? { cloud_id } : { id: gone.id };
      tell(barn, scale, { action: 'delete', ...named }, [gone.lom]);
    }
    return done;
  },
});

/** Each weighing is told as soon as the calf has stepped down. */
function weighMore(barn: Barn, before: Clock): void {
  for (const scale of allScales(barn)) {
    const list = kept(barn).get(scale.device_mac) ?? [];
    kept(barn).set(scale.device_mac, list);
    let last = list.reduce((highest, { id }) => Math.max(highest, id), 0);
    for (const weighing of weigh(barn, scale, before.now, barn.now())) {
      const entry = numbered(scale, weighing, ++last);
      list.unshift(entry);
      tell(barn, scale, { action: 'add', entry }, [entry.lom]);
    }
  }
}

export const scaleArea: Area = { commands: [questions, changes], live: weighMore };
