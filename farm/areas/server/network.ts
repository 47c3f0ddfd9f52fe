/** How each server is connected: two wired adapters at most, and Wi-Fi, which it can search. */
import { later } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance, digits } from '../../chance.ts';
import { managed, mayManage } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { eachServer, homeServerOf, isWhole, ofEachServer, tellOfServer } from './servers.ts';
import type { ServerRequest } from './servers.ts';

interface Network {
  settings: Message;
  /** By the name of the adapter. */
  macs: Record<string, string>;
  /** The wired adapters that it has. */
  wired: string[];
  /** Passwords of the Wi-Fi networks that it has joined, by name. */
  known: Map<string, string>;
  results: Message[];
  /** When the search is over, in Unix seconds. */
  searchEnds?: number | undefined;
}

const addressFields = ['ip', 'netmask', 'gateway', 'dns1', 'dns2'] as const;

/** What the farm's router gives an adapter that asks for an address. */
const leases: Record<string, readonly string[]> = {
  eth0: ['192.168.10.20', '255.255.255.0', '192.168.10.1', '192.168.10.1', ''],
  eth1: ['10.0.4.2', '255.255.255.0', '10.0.4.1', '10.0.4.1', ''],
};

const wiredSettings = (adapter: string, mode: string, addresses: readonly string[]) => ({
  [`v_${adapter}_mode`]: mode,
  ...Object.fromEntries(addressFields.map((field, at) => [`v_${adapter}_${field}`, addresses[at]])),
});

/** The one that nobody can forget is the network of the machines. */
const inReach = [
  { ssid: 'Guests', percent: 28 },
  { ssid: 'Farmhouse', percent: 74 },
  { ssid: 'Machines', percent: 91, visibility: 'hidden' },
  { ssid: 'Milking parlour', percent: 52 },
];

function search({ known }: Network, draw = () => 0.5): Message[] {
  const found = inReach.map(({ percent, ...network }) => ({
    ...network,
    percent: percent + between(draw, -8, 8),
    pw: known.get(network.ssid) ?? '',
  }));
  const away = [...known].filter(([ssid]) => !inReach.some((network) => network.ssid === ssid));
  return [...away.map(([ssid, pw]) => ({ ssid, pw })), ...found];
}

const networks = ofEachServer((barn, place): Network => {
  const draw = chance(barn.seed, 'network', place);
  const isHotspot = place > 0;
  const network: Network = {
    settings: {
      ...wiredSettings('eth0', 'dhcp', ['192.168.10.9', '255.255.255.0', '192.168.10.1', '', '']),
      ...wiredSettings('eth1', 'static', ['10.0.4.9', '255.255.255.0', '10.0.4.1', '', '']),
      // Some servers send their flags as text.
      v_wlan0_hotspot: isHotspot ? '1' : 0,
      v_wlan0_ssid: 'Farmhouse',
      v_wlan0_pw: 'hay and straw',
      v_wlan0_channel: 6,
      v_wlan0_country_code: 'DE',
      v_wlan0_country_codes: { list: ['AT', 'DE', 'DK', 'FR', 'US'] },
      v_wlan0_forwarding: isHotspot ? '1' : 0,
      v_wlan0_power_save: 0,
    },
    macs: Object.fromEntries(['eth0', 'eth1'].map((name) => [name, macOf(digits(draw, 12))])),
    wired: place === 0 ? ['eth0', 'eth1'] : ['eth0'],
    known: new Map([
      ['Farmhouse', 'hay and straw'],
      ['Old office', 'forgotten'],
    ]),
    results: [],
  };
  network.results = search(network);
  return network;
});

const macOf = (digits: string) => (digits.toUpperCase().match(/../g) ?? []).join(':');

/** What the adapters run with now. */
function stateFor({ settings, macs, wired, searchEnds }: Network): Message {
  const adapters = wired.flatMap((adapter) => [
    [adapter, '1'],
    [`${adapter}_mac`, macs[adapter]],
    ...addressFields.map((field, at) => [
      `${adapter}_${field}`,
      settings[`v_${adapter}_mode`] === 'dhcp'
        ? leases[adapter]?.[at]
        : settings[`v_${adapter}_${field}`],
    ]),
  ]);
  return {
    eth1: 0,
    ...(Object.fromEntries(adapters) as Message),
    wlan0_hotspot_ssid: `Velmora-${macs['eth0']?.replaceAll(':', '').slice(-6)}`,
    wlan0_manual_scan_activ: searchEnds === undefined ? '0' : '1',
  };
}

const told = {
  EVENT_NETWORK_SETTINGS: ({ settings }: Network) => settings,
  EVENT_NETWORK_STATE: stateFor,
  EVENT_WLAN_SCAN_RESULTS: ({ results }: Network) => results,
};

const tell =
  (...events: (keyof typeof told)[]) =>
  (barn: Barn, velmora: string): void => {
    const own = networks.all(barn).get(velmora);
    if (!own) return;
    for (const cmd of events) tellOfServer(barn, velmora, { cmd, data: told[cmd](own) });
  };
const tellOfChange = tell('EVENT_NETWORK_SETTINGS', 'EVENT_NETWORK_STATE');
const tellOfSearch = tell('EVENT_NETWORK_STATE', 'EVENT_WLAN_SCAN_RESULTS');

const isAddress = (text: unknown) =>
  /^\d{1,3}(\.\d{1,3}){3}$/.test(sentText(text)) &&
  sentText(text)
    .split('.')
    .every((group) => Number(group) <= 255);

/** Whether the section can be applied as it stands. */
function isSound(section: string, sent: Message): boolean {
  if (section === 'v_wlan0') {
    return String(sent['v_wlan0_hotspot']) === '1' || Boolean(sentText(sent['v_wlan0_ssid']));
  }
  if (sent[`${section}_mode`] === 'dhcp') return true;
  return addressFields.every((field) => {
    const address = sent[`${section}_${field}`];
    return isAddress(address) || (field.startsWith('dns') && address === '');
  });
}

/** The record comes whole; only the section that it names is applied. */
function change(own: Network, request: ServerRequest): Message {
  const { barn, command, connection, user, velmora } = request;
  const sent = recordOf(command['data']);
  const section = sentText(sent['save_velmora_network_settings_mode']);
  const isKnown = ['v_eth0', 'v_eth1', 'v_wlan0'].includes(section);
  const right = section === 'v_wlan0' ? 'settings/settings_wifi' : 'settings/settings_network';
  const isAllowed = connection.side === 'local' && mayManage(user.user_access, right);
  if (!isKnown || !isAllowed || !isWhole(own.settings, sent) || !isSound(section, sent)) {
    return { message: 'ERROR' };
  }
  const before = stateFor(own)['eth0_ip'];
  for (const field of Object.keys(own.settings)) {
    if (field.startsWith(section)) own.settings[field] = sent[field];
  }
  if (section === 'v_wlan0' && String(sent['v_wlan0_hotspot']) !== '1') {
    own.known.set(sentText(sent['v_wlan0_ssid']), sentText(sent['v_wlan0_pw']));
  }
  tellOfChange(barn, velmora);
  // With another address it is gone before it could answer.
  if (velmora === homeServerOf(barn) && stateFor(own)['eth0_ip'] !== before) {
    connection.farm.hangUp('local');
    return later;
  }
  return { message: 'SUCCESS' };
}

function endSearches(barn: Barn): void {
  for (const [velmora, own] of networks.all(barn)) {
    if (own.searchEnds === undefined || barn.now() < own.searchEnds) continue;
    own.results = search(own, chance(barn.seed, 'search', own.searchEnds));
    own.searchEnds = undefined;
    tellOfSearch(barn, velmora);
  }
}

export const networkArea: Area = {
  commands: [
    {
      GET_NETWORK_SETTINGS: networks.answer(({ settings }) => ({
        message: 'SUCCESS',
        data: settings,
      })),
      GET_NETWORK_STATE: networks.answer((own) => ({ message: 'SUCCESS', data: stateFor(own) })),
      GET_WLAN_SCAN_RESULTS: networks.answer(({ results }) => ({
        message: 'SUCCESS',
        data: results,
      })),
      SET_NETWORK_SETTINGS: networks.answer(change),
    },
    managed('settings/settings_wifi', {
      /** Never answered: the state tells that it searches, and an event what it has found. */
      SCAN_WLAN: networks.answer((own, { barn, velmora }) => {
        own.searchEnds ??= barn.now() + 4;
        tell('EVENT_NETWORK_STATE')(barn, velmora);
        return later;
      }),
      DELETE_WLAN: networks.answer((own, { barn, command, velmora }) => {
        if (!own.known.delete(sentText(command['data']))) return { message: 'ERROR' };
        own.results = search(own);
        tell('EVENT_WLAN_SCAN_RESULTS')(barn, velmora);
        return { message: 'SUCCESS' };
      }),
    }),
  ],
  live: endSearches,
  repeats: [eachServer(tellOfChange), eachServer(tellOfSearch)],
};
