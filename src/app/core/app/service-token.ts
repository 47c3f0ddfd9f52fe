/** The token with which a service technician opens a farmer's browser, without knowing a password. */
import type { PageRouter } from './page-router';
import { queryOf } from './redirect';
import type { StorageService } from './storage-service';

const name = 'service_connection_token';

export class ServiceToken {
  /** This window belongs to a service login. */
  isClaimed = false;
  private readonly fromAddress: string | null;

  /** The token leaves the address before anybody can see or copy it. */
  constructor(router: PageRouter) {
    this.fromAddress = queryOf(router.startAddress()).get(name);
    if (this.fromAddress) router.dropParam(name);
  }

  /**
   * Gives the technician a storage of his own, so that he does not meet the farmer's login. The
   * window remembers the token when it is loaded again.
   */
  claim(storage: StorageService): string | undefined {
    const token = this.fromAddress ?? storage.getSessionStorage(name);
    if (!token) return undefined;
    storage.setStoragePrefix(`${token}:`);
    storage.setSessionStorage(name, token);
    this.isClaimed = true;
    return token;
  }
}
