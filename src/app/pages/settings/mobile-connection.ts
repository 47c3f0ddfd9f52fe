/**
 * Whoever allows mobile data while the phone has nothing else must be online over them first, or the
 * wish never reaches the farm. For the time of the wait they count as allowed.
 */
import { DestroyRef, effect, inject, untracked } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { DataHandler } from '../../core/store/data-handler';
import { WsHandler } from '../../core/transport/ws-handler';
import { isSet } from '../../core/values';

export interface MobileConnection {
  /** False when the user has given up, or left the page: all is then as before. */
  ready: (isAllowed: boolean) => Promise<boolean>;
  /** The wish has been sent, whatever came of it. */
  done: () => void;
}

export function injectMobileConnection(): MobileConnection {
  const config = inject(Config);
  const dataHandler = inject(DataHandler);
  const login = inject(LoginService);
  const wsHandler = inject(WsHandler);
  const isOnline = () => login.getOnlineState() === 'LOGGED_IN_ONLINE';
  let end: ((isReady: boolean) => void) | undefined;

  effect(() => {
    if (isOnline()) untracked(() => end?.(true));
  });
  inject(DestroyRef).onDestroy(() => end?.(false));

  const done = () => void (config.override_mobile_settings = false);
  return {
    done,
    async ready(isAllowed) {
      const stored = dataHandler.getSettings();
      const { mobile_usage } = stored;
      const isCutOff = config.network_type === 'mobile' && !isOnline();
      if (!isAllowed || isSet(mobile_usage) || !isCutOff) return true;

      stored.mobile_usage = true;
      config.override_mobile_settings = true;
      wsHandler.networkTypeChanged(config.network_type);
      const isReady = await new Promise<boolean>((resolve) => {
        end = resolve;
        const closeModal = () => resolve(false);
        config.setLoadingScreen({ state: 'WAIT_WIFI', token: undefined, closeModal });
      });
      end = undefined;
      stored.mobile_usage = mobile_usage;
      config.setLoadingScreen({ state: '', closeModal: undefined });
      if (isReady) return true;
      done();
      wsHandler.networkTypeChanged(config.network_type);
      return false;
    },
  };
}
