/**
 * The machines that a page can be about: which there are, what the page says when there are none, and
 * where the app remembers the one that was chosen last. Pages hand one to `injectMachines`.
 */
import { inject, Injectable, linkedSignal, signal } from '@angular/core';
import { PvnSettingsService } from '../../areas/taxis/pvn-settings-service';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { VelmoraSettingsService } from '../../core/store/velmora-settings-service';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { Device, Feeder } from '../../core/store/device-records';
import { DevicesService } from '../../core/store/devices-service';
import { intOf, isSet } from '../../core/values';
import { machinePictures, type Picture } from './machine-pictures';

export interface MachineEntry<M> {
  readonly id: string;
  readonly name: string;
  /** What a sentence calls it. */
  readonly short: string;
  /** A copy, as machines change in place. What stands for several machines has none. */
  readonly machine?: M;
  readonly isOnline: boolean;
}

/** Reads signals of the stores. */
export interface MachineSource<M> {
  entries(): readonly MachineEntry<M>[];
  /** The id that all pages have in common. */
  last(): string | undefined;
  remember(entry: MachineEntry<M>): void;
  /** There is something to see even where nothing can be chosen. */
  showsOne?(): boolean;
}

export interface MachineKind<M> {
  readonly icon: Picture;
  /** What the list to choose from is called. */
  readonly headline: LabelKey;
  /** What a farm without such a machine is told. */
  readonly none?: LabelKey;
  /** What takes the place of a page whose machine is not connected. Without it the page stays. */
  readonly silent?: LabelKey;
  /** Which one a page begins with, when none was chosen before: the first, or the first online. */
  readonly begins: 'first' | 'online';
  /** Runs where one can inject. */
  readonly open: () => MachineSource<M>;
}

/** For machines of which no service remembers the choice. */
@Injectable({ providedIn: 'root' })
class LastChosen {
  readonly ids = signal<Readonly<Record<string, string>>>({});
}

function lastOf(kind: string): Pick<MachineSource<unknown>, 'last' | 'remember'> {
  const { ids } = inject(LastChosen);
  return {
    last: () => ids()[kind],
    remember: ({ id }) => ids.update((all) => ({ ...all, [kind]: id })),
  };
}

const isOnline = ({ last_state }: Device | Feeder) => last_state === 'ONLINE';

function feedersOf(list: (devices: DevicesService) => readonly Feeder[]): MachineKind<Feeder> {
  return {
    icon: machinePictures.feeder,
    headline: 'automaten',
    none: 'no_feeders_found',
    silent: 'feeder_not_connected',
    begins: 'first',
    open: () => {
      const devices = inject(DevicesService);
      return {
        entries: () =>
          devices
            .getFeedersNamesAndIDs(list(devices).map((feeder) => ({ ...feeder })))
            .map((machine) => {
              const { feeder_mac: id, KRV_number = id, name = id } = machine;
              return { id, name, short: `${KRV_number}`, machine, isOnline: isOnline(machine) };
            }),
        last: () => devices.getPreSelectedFeeder(),
        remember: ({ machine }) =>
          devices.setPreSelectedFeeder(machine?.feeder_mac, machine?.api ?? machine?.vorda_api),
      };
    },
  };
}

/** Those that are online come first. */
export const feeders = feedersOf((devices) => devices.getFeedersAsArray());
export const vordaFeeders = feedersOf((devices) => devices.getVordaFeedersAsArray());

function injectEntries(): (
  list: readonly Device[],
  idOf?: (device: Device) => string | undefined,
) => MachineEntry<Device>[] {
  const devices = inject(DevicesService);
  return (list, idOf = ({ device_mac }) => device_mac) =>
    list.map((device) => {
      const id = idOf(device) ?? device.device_mac;
      const name = devices.getDeviceName(device) || id;
      return { id, name, short: name, machine: { ...device }, isOnline: isOnline(device) };
    });
}

/** Elsewhere feeders go by their numbers, which the name of their controller does not tell. */
function withNumbers(entry: MachineEntry<Device>): MachineEntry<Device> {
  const { device_name, feeder_as_array = [] } = entry.machine ?? {};
  const numbers = feeder_as_array.flatMap(({ KRV_number }) => KRV_number ?? []);
  if (!device_name || numbers.length === 0) return entry;
  return { ...entry, name: `${numbers.join(', ')} - ${device_name}` };
}

/** The feeders whose display can be seen from afar, by the controllers that show it. */
export const feederDisplays: MachineKind<Device> = {
  icon: machinePictures.feeder,
  headline: 'NAV_HELP_change_detail_view',
  none: 'no_devices_found',
  silent: 'device_not_connected',
  begins: 'online',
  open: () => {
    const devices = inject(DevicesService);
    const entries = injectEntries();
    return {
      last: () => devices.getPreSelectedDevice(),
      remember: ({ id, machine }) =>
        devices.setPreSelectedFeeder(machine?.feeder_as_array?.[0]?.feeder_mac, id),
      entries: () => {
        const order = devices.getFeedersAsArray().map(({ api, vorda_api }) => api ?? vorda_api);
        const shown = devices
          .getDvxDevices()
          .filter(({ device_mac }) => order.includes(device_mac));
        return entries(shown)
          .map(withNumbers)
          .sort(
            (a, b) =>
              Number(b.isOnline) - Number(a.isOnline) || order.indexOf(a.id) - order.indexOf(b.id),
          );
      },
    };
  },
};

export const taxis: MachineKind<Device> = {
  icon: machinePictures.taxi,
  headline: 'select_taxi',
  none: 'no_taxis_found',
  begins: 'online',
  open: () => {
    const choice = inject(PvnSettingsService);
    const entries = injectEntries();
    return {
      entries: () => entries(choice.available_pvn()),
      last: () => choice.selected_pvn()?.device_mac,
      remember: ({ id }) => choice.selected_pvn.set(choice.getTaxi(id)),
    };
  },
};

/** Among several servers, only one with an id can be meant. */
const named = (all: readonly Device[]) =>
  all.length > 1 ? all.filter(({ velmora }) => velmora) : all;

/** The farm servers. Through the cloud a single one is named too. */
export const servers: MachineKind<Device> = {
  icon: machinePictures.server,
  headline: 'select_velmora',
  begins: 'online',
  open: () => {
    const choice = inject(VelmoraSettingsService);
    const permissions = inject(PermissionsService);
    const entries = injectEntries();
    return {
      entries: () => entries(named(choice.available_velmora ?? []), ({ velmora }) => velmora),
      last: () => choice.selected_velmora?.velmora,
      remember: ({ id }) => choice.selectVelmora(id),
      showsOne: () => permissions.isCloud(),
    };
  },
};

interface Served {
  farm: unknown;
  list: readonly MachineEntry<Device>[];
}

/** The farm servers that keep settings of taxis. On the farm network the one that answers is meant. */
export const taxiServers: MachineKind<Device> = {
  icon: machinePictures.taxi,
  headline: 'select_velmora',
  begins: 'first',
  open: () => {
    const config = inject(Config);
    const devices = inject(DevicesService);
    const permissions = inject(PermissionsService);
    const login = inject(LoginService);
    const entries = injectEntries();
    const hasChoice = () => permissions.isCloud() && !isSet(config.is_demo_version());
    const served = () => entries(named(devices.getVelmoraPvnDevices()), ({ velmora }) => velmora);
    // One that serves no taxis for a while stays, or the settings of another would take their place.
    const known = linkedSignal<Served, Served['list']>({
      source: () => ({ farm: login.getFarmId(), list: served() }),
      computation({ farm, list }, previous) {
        const isSame = previous !== undefined && previous.source.farm === farm;
        const before = isSame ? previous.value : [];
        const all = new Map(before.map((entry) => [entry.id, { ...entry, isOnline: false }]));
        for (const entry of list) all.set(entry.id, entry);
        return [...all.values()];
      },
    });
    return {
      last: () => undefined,
      remember: () => undefined,
      entries: () => (hasChoice() ? known() : []),
    };
  },
};

export const hubs: MachineKind<Device> = {
  icon: machinePictures.hub,
  headline: 'select_lumora',
  none: 'no_lumora_found',
  begins: 'online',
  open: () => {
    const devices = inject(DevicesService);
    const entries = injectEntries();
    return { ...lastOf('hubs'), entries: () => entries(devices.getLumoraDevices()) };
  },
};

function scalesOf(isForDisplay: boolean): MachineKind<Device> {
  return {
    icon: machinePictures.scale,
    headline: 'ur_scale',
    silent: isForDisplay ? 'device_not_connected' : undefined,
    none: isForDisplay ? 'no_devices_found' : undefined,
    begins: 'online',
    open: () => {
      const converters = inject(Converters);
      const scalora = inject(ScaloraService);
      const entries = injectEntries();
      const cloud = () => {
        const name = converters.getLabel('cloud');
        return { id: 'CLOUD', name, short: name, isOnline: true };
      };
      return {
        // A display begins anew, and is the one that the other pages go on with.
        last: () => (isForDisplay ? undefined : scalora.active_scalora()),
        remember: ({ id }) => scalora.setScalora(id),
        entries: () => {
          const own = entries(scalora.getScales(isForDisplay));
          const list = !isForDisplay && scalora.isCloudServed() ? [...own, cloud()] : own;
          return [...list].sort((a, b) => Number(b.isOnline) - Number(a.isOnline));
        },
      };
    },
  };
}

/** Where weighings are kept: the scales, and "CLOUD" for those that send theirs there. */
export const scales = scalesOf(false);
/** The scales themselves, whoever keeps their weighings. */
export const scaleDisplays = scalesOf(true);

/** For `fits`: a taxi with all of these settings. */
export const hasSettings =
  (...names: readonly string[]) =>
  ({ settings }: Device): boolean =>
    names.every((name) => isSet(settings?.[name]));

/** For `fits`: a server from this version on. One that names none is taken for new. */
export const isFromVersion =
  (lowest: number) =>
  ({ version }: Device): boolean =>
    intOf(version) === undefined || Number(version) >= lowest;
