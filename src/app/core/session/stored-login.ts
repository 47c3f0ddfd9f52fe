/**
 * The login as the browser keeps it for the next start. All windows with the same storage share it:
 * whoever logs out or in does so in all of them.
 */
import { readLogin } from '../store/login-data';
import type { UserLogin } from '../store/records';
import { inTime } from '../in-time';
import type { StorageService } from '../storage/storage-service';

const key = 'USER_LOGIN';

/** Milliseconds that a database may take to answer before the app does without it. */
const patience = 1000;

export class StoredLogin {
  /** A login that could not be stored is known to this window only. */
  private isShared = true;
  /** A login is to be stored as soon as the last one is gone. */
  private isAwaited = false;

  constructor(private readonly storage: StorageService) {}

  /**
   * An empty record when nobody is logged in; nothing when the storage does not tell. The start is
   * patient, as it knows no other login, and so is whoever was told of a change.
   */
  async read(isPatient = false): Promise<UserLogin | undefined> {
    if (!this.isShared || this.isAwaited) return undefined;
    const reading = this.storage.getStorage(key, {}, true).then(readLogin, () => undefined);
    if (isPatient) return reading;
    return inTime(reading, patience);
  }

  /** False when the next start will not know of it. `cleared` settles when the last login is gone. */
  async save(login: UserLogin, cleared: Promise<unknown>): Promise<boolean> {
    this.isAwaited = true;
    await cleared;
    this.isAwaited = false;
    this.isShared = (await this.storage.saveDataSync(key, login, true)) === true;
    if (this.isShared) this.storage.tellOthers(key);
    return this.isShared;
  }

  /** The storage is empty again. */
  ended(): void {
    this.isShared = true;
    this.storage.tellOthers(key);
  }

  onChangedElsewhere(callback: () => void): void {
    this.storage.onChangedElsewhere(key, callback);
  }
}

/** The same user on the same farm, whatever his tokens. */
export function isSameUser(a: UserLogin, b: UserLogin): boolean {
  const isLoggedIn = (login: UserLogin) => Boolean(login.login_token);
  return isLoggedIn(a) === isLoggedIn(b) && a.user_id === b.user_id && a.farm_id === b.farm_id;
}
