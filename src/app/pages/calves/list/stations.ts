import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { getStations, readStations } from '../../../areas/calves/calf-commands';
import { LoginService } from '../../../core/session/login-service';
import { DataHandler } from '../../../core/store/data-handler';
import { noLimit } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';
import { numbered } from '../../../core/values';
import { injectAsk } from '../../../core/transport/ask';
import type { ServerMessage } from '../../../core/transport/protocol';

/** Since this interface a feeder tells who stands in its stations. */
const tellsStations = 1_005_066;

/** Which calves stand in a station right now. Lives as long as the table that marks them. */
@Injectable()
export class Stations {
  private readonly ask = injectAsk();
  private readonly devices = inject(DevicesService);
  /** By controller. */
  private readonly inside = signal<ReadonlyMap<string, ReadonlySet<string>>>(new Map());

  constructor() {
    const messages = inject(DataHandler).getMessage().pipe(takeUntilDestroyed());
    messages.subscribe((message) => {
      if (message.state === 'GET_DEVICES') void this.askAll();
      if (message.state === 'EVENT_STATIONS') this.take(message.data);
    });
    if (inject(LoginService).getOnlineState() === 'LOGGED_IN_ONLINE') void this.askAll();
  }

  has({ api = '', CALF_iso = '' }: Calf): boolean {
    return this.inside().get(api)?.has(CALF_iso) ?? false;
  }

  private async askAll(): Promise<void> {
    const feeders = this.devices
      .getFeedersAsArray()
      .filter(
        ({ packet_version, state }) =>
          state === 'ONLINE' && this.devices.isVersion(packet_version, tellsStations, noLimit),
      );
    await Promise.all(
      feeders.map(async (feeder) => {
        const answer = await this.ask(getStations(feeder), { loading: '' });
        if (answer.state === 'done') this.take(answer.reply);
      }),
    );
  }

  /** What a controller says now replaces all that it said before. */
  private take({ api, data }: ServerMessage): void {
    if (!api || !numbered(data)) return;
    this.inside.update((all) => new Map(all).set(api, readStations(data)));
  }
}
