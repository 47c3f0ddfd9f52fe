/** The token with which a service technician opens a farmer's browser, without knowing a password. */
import type { PageRouter } from '../window/page-router';
import { queryOf } from '../window/redirect';
import type { StorageService } from '../storage/storage-service';

const name = 'service_connection_token';
/** Names what the window stores for him, which must not tell the token. */
const place = 'service_storage';

export class ServiceToken {
  /** This window belongs to a service login. */
  private isClaimed = false;
  /** Also afterwards it may be the technician who sits there. */
  wasClaimed = false;
  private readonly fromAddress: string | null;

  /** The token leaves the address before anybody can see or copy it. */
  constructor(router: PageRouter) {
    this.fromAddress = queryOf(router.startAddress()).get(name);
    if (this.fromAddress) router.dropParam(name);
  }

  /**
   * Gives the technician a storage of his own, which goes with the window: he does not meet the
   * farmer's login, and leaves none behind. The window remembers all of it when it is loaded again.
   */
  claim(storage: StorageService): string | undefined {
    const known = storage.getSessionStorage(name);
    const token = this.fromAddress ?? known;
    if (!token) return undefined;
    const isNew = token !== known;
    const word =
      (!isNew && storage.getSessionStorage(place)) || Math.random().toString(36).slice(2);
    storage.keepInWindow(true);
    storage.setStoragePrefix(`${word}:`);
    storage.setSessionStorage(name, token);
    storage.setSessionStorage(place, word);
    this.isClaimed = this.wasClaimed = true;
    return token;
  }

  /** The technician has left: the window belongs to the farmer again. */
  release(storage: StorageService): void {
    if (!this.isClaimed) return;
    this.isClaimed = false;
    for (const key of [name, place]) storage.setSessionStorage(key);
    storage.keepInWindow(false);
    storage.setStoragePrefix('');
  }
}
