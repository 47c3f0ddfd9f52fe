import { computed, inject, Injectable } from '@angular/core';
import { lasting } from '../app/lasting';
import { Converters } from '../format/converters';
import type { LabelText } from '../format/label-keys';
import { addresseeName } from '../store/addressee';
import { DevicesService } from '../store/devices-service';
import { shortInterruption } from '../transport/asked';
import { missingServers } from '../transport/missing-server';
import { WsHandler } from '../transport/ws-handler';
import { LoginService } from './login-service';

/**
 * Whether what is on show may be old, for long enough to be told: the connection to the farm is lost, or
 * somebody has not told anew since what he had told before.
 */
@Injectable({ providedIn: 'root' })
export class Interruption {
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly login = inject(LoginService);
  private readonly wsHandler = inject(WsHandler);

  private readonly isLost = computed(
    () => this.login.getUserLoggedIn() && this.login.getOnlineState() !== 'LOGGED_IN_ONLINE',
  );
  private readonly lostAt = computed(() =>
    this.isLost() ? Math.floor(Date.now() / 1000) : undefined,
  );
  private readonly began = computed(() => this.lostAt() ?? this.wsHandler.getOldAnswer()?.since);
  private readonly isLong = lasting(() => this.began() !== undefined, shortInterruption);
  /** Unix seconds of its beginning. */
  readonly since = computed(() => (this.isLong() ? this.began() : undefined));

  /** Who is missing, as far as that is known. */
  readonly what = computed((): LabelText => {
    const { converters, devices, wsHandler } = this;
    const server = wsHandler.getMissingServer();
    if (server) return missingServers[server].what;
    const old = this.isLost() ? undefined : wsHandler.getOldAnswer();
    if (!old?.isLate) return 'farm_reconnecting';
    return ['not_answered', addresseeName(old.message, devices, (key) => converters.getLabel(key))];
  });
}
