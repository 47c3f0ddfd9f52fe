/** Milk taxis and hubs that a server sees, but that belong to no farm yet. */
import { later, stateOf } from '../../area.ts';
import type { Answer, Area, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf, replyTo, sentInt, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { homeServerOf } from '../server/servers.ts';
import { boxesOf, tellOfBox } from '../taxis/taxis.ts';
import { join, machinesIn, tellOfMachines } from './devices.ts';

/** Seconds until a taxi bears its serial number. */
const numbering = 8;
const highest = 1_000_000_000;

interface Order {
  sernr: number;
  /** Unix seconds. */
  until: number;
  command: Message;
  connection: Request['connection'];
}

const reachOf = stateOf(() => ({
  /** Serial numbers; the machines are known by them from then on. */
  PVN4: [250017, 250042],
  LM: [610008],
  orders: [] as Order[],
}));
type Kind = 'PVN4' | 'LM';

const isPaired = (barn: Barn, id: number) =>
  machinesIn(barn).some(({ device_mac }) => device_mac === String(id));

const unused = (barn: Barn, kind: Kind) => reachOf(barn)[kind].filter((id) => !isPaired(barn, id));

/** Only some servers have the radio for it. */
const withRadio =
  (answer: (request: Request, velmora: string) => Message): Answer =>
  (request) => {
    const { barn, command } = request;
    const velmora = (sentText(command['velmora']) || homeServerOf(barn)) ?? '';
    const hasRadio = sentInt(barn.devices[velmora]?.settings['hostadapter_available']) === 1;
    return hasRadio ? answer(request, velmora) : { answer: 'ERROR' };
  };

const list = (kind: Kind) =>
  withRadio(({ barn }) => ({
    answer: 'SUCCESS',
    data: unused(barn, kind).map((taxi_id) => ({ taxi_id })),
  }));

const changes = managed('settings/settings_device_overview', {
  GET_unused_taxis: list('PVN4'),
  GET_unused_lumoras: list('LM'),

  /** Hubs too. The number is typed, or taken from the list. */
  SET_used_taxi: withRadio(({ barn, command }, velmora) => {
    const id = sentInt(command['data']);
    const kind = (['PVN4', 'LM'] as const).find((kind) => unused(barn, kind).includes(id));
    if (!kind) return { answer: 'ERROR' };
    join(barn, kind, String(id), velmora);
    tellOfMachines(barn);
    for (const { taxi, box } of boxesOf(barn)) {
      if (taxi.mac === String(id)) tellOfBox(barn, taxi, box);
    }
    return { answer: 'SUCCESS' };
  }),

  /** For a new taxi, which is in reach as soon as it has its number. */
  SET_pvn4_sernr: withRadio(({ barn, command, connection, user }) => {
    const isTrained =
      user.settings['is_service'] === true || user.settings['is_developer'] === true;
    const { orders, PVN4, LM } = reachOf(barn);
    const sernr = sentInt(recordOf(command['data'])['sernr']);
    if (!isTrained || sernr < 1 || sernr > highest) return { answer: 'ERROR' };
    const known = [...PVN4, ...LM, ...orders.map((order) => order.sernr)];
    if (known.includes(sernr)) return { answer: 'SERIAL_NUMBER_EXISTS' };
    orders.push({ sernr, until: barn.now() + numbering, command, connection });
    return later;
  }),
});

function giveNumbers(barn: Barn): void {
  const reach = reachOf(barn);
  const isDone = ({ until }: Order) => until <= barn.now();
  for (const { sernr, command, connection } of reach.orders.filter(isDone)) {
    reach.PVN4.push(sernr);
    connection.send(replyTo(command, { answer: 'SUCCESS' }));
  }
  reach.orders = reach.orders.filter((order) => !isDone(order));
}

export const pairingArea: Area = { commands: [changes], live: giveNumbers };
