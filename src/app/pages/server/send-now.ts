import { inject } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import type { CommandMessage, ServerMessage } from '../../core/transport/protocol';
import { WsHandler } from '../../core/transport/ws-handler';
import { isSet } from '../../core/values';

/**
 * For commands whose answer nobody can wait for. Without a connection they would be lost, and nobody
 * would hear of it: so the user does.
 */
export function injectSendNow() {
  const config = inject(Config);
  const login = inject(LoginService);
  const wsHandler = inject(WsHandler);
  return (message: CommandMessage, answered?: (reply: ServerMessage) => void): void => {
    if (isSet(config.is_demo_version())) {
      config.openModal({ type: 'info_dialog', content: 'demo_saves_nothing' });
    } else if (login.getOnlineState() === 'LOGGED_IN_ONLINE' && !wsHandler.isChoosingFarm()) {
      wsHandler.send(message, answered);
    } else {
      config.setLoadingScreen({ state: 'OFFLINE' });
    }
  };
}
