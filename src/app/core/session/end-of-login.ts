/** What ends with a login: its token, and what this device has stored for its user. */
import type { Services } from '../../services';
import type { Command } from '../transport/ask';
import { logOut, withdrawLogin } from './login-commands';

/** The farm server knows no logout, but forgets the token. */
export function endOfLogin({
  config,
  login,
  permissionsService,
}: Pick<Services, 'config' | 'login' | 'permissionsService'>): Command {
  const login_token = login.getLoginToken();
  return permissionsService.isLocal()
    ? withdrawLogin(login_token)
    : logOut(config.getFirebaseRegistrationId(), login_token);
}

/** False when the next start may still find the login. With "all" only what is not written yet goes. */
export async function clearStorage(
  { dataHandler, storage, wsHandler }: Pick<Services, 'dataHandler' | 'storage' | 'wsHandler'>,
  alsoKept: readonly string[] | 'all',
): Promise<boolean> {
  if (alsoKept === 'all') {
    storage.forgetPending();
    return true;
  }
  // Messages may wait for others, whether this window knows of them or not.
  const kept = ['local_url', 'DEMO_DATA', 'DEMO_DATA_TIMESTAMP', 'OFFLINE_MESSAGE', ...alsoKept];
  try {
    await storage.clearStorage(kept);
    await wsHandler.tidyOfflineMessages();
    return true;
  } catch (error) {
    dataHandler.debugLog(`The storage could not be cleared: ${String(error)}`);
    return false;
  }
}
