/** A list that a farm server keeps for its taxis, and the choice of the server where there are several. */
import { computed, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isToldBy, type ServerAddress } from '../../../areas/server/addressing';
import { Config } from '../../../core/app/config';
import { PermissionsService } from '../../../core/session/permissions-service';
import type { Device } from '../../../core/store/device-records';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import type { Command } from '../../../core/transport/ask';
import { injectAsked, type Asked } from '../../../core/transport/asked';
import { isSet, recordOf, textOf } from '../../../core/values';
import { injectMachines, type MachineChoice } from '../../../widgets/machines/machine-choice';
import { taxiServers } from '../../../widgets/machines/machine-kinds';

interface Told<Entry> {
  event: 'EVENT_pvn4_events' | 'EVENT_pvn4_alarm_settings';
  get: (server: ServerAddress) => Command<Entry[]>;
  read: (data: unknown) => Entry[];
}

export interface ServerList<Entry> {
  readonly servers: MachineChoice<Device>;
  /** Whom commands go to: nobody by name where only one server can answer. */
  readonly address: Signal<ServerAddress>;
  readonly asked: Asked<Entry[]>;
  /** Nothing until it is known. */
  readonly entries: Signal<readonly Entry[] | undefined>;
}

export function injectToldByServer<Entry>({ event, get, read }: Told<Entry>): ServerList<Entry> {
  const config = inject(Config);
  const devices = inject(DevicesService);
  const permissions = inject(PermissionsService);
  const servers = injectMachines(taxiServers);
  const isNamed = () => permissions.isCloud() && !isSet(config.is_demo_version());
  const address = computed((): ServerAddress => ({ velmora: servers.machine()?.velmora }));
  const asked = injectAsked(() => (isNamed() && !servers.machine() ? undefined : get(address())));
  const isWithoutServer = computed(() => isNamed() && !servers.machine() && devices.areListed());

  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe((told) => {
      if (told.state !== event) return;
      const { velmora, data } = recordOf(told.data);
      const [only, ...others] = isNamed() ? [] : devices.getVelmoraPvnDevices();
      const server = only && others.length === 0 ? only : address();
      const isOwn = isToldBy(server, { velmora: textOf(velmora) });
      if (!isOwn && address().velmora !== undefined) return;
      const list = read(data);
      // An empty list is told by servers that have lost their memory, too. And on the farm network, where
      // nobody names the one that answers, the others can be heard as well.
      const isSure = isOwn && list.length > 0;
      if (isSure) asked.change(() => list);
      if (!isSure || !asked.data()) asked.again();
    });
  return {
    servers,
    address,
    asked,
    entries: computed(() => asked.data() ?? (isWithoutServer() ? [] : undefined)),
  };
}
