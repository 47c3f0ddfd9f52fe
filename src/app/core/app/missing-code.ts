import { inject, Injectable } from '@angular/core';
import { CanDeactiveService } from '../editing/can-deactive-service';
import { Config } from './config';
import { StorageService } from '../storage/storage-service';

/** Names the version for which the page was loaded anew, so that a broken one does not load for ever. */
const key = 'loaded_for';
/** Milliseconds after which a server counts as silent. */
const patience = 5000;

/** The build writes another name into each version's start page. */
const versionOf = (page: ParentNode) =>
  page.querySelector('script[src*="main"]')?.getAttribute('src');

/** The version that the server has now; nothing when it does not answer. */
async function versionOnServer(): Promise<string | null | undefined> {
  const options = { cache: 'no-store', signal: AbortSignal.timeout(patience) } as const;
  const asked = fetch(document.baseURI, options).then((answer) => (answer.ok ? answer.text() : ''));
  const text = await asked.catch(() => '');
  return versionOf(new DOMParser().parseFromString(text, 'text/html'));
}

/**
 * Code of a page, a dialog or a chart that could not be fetched. Either the server does not answer, or
 * its files were replaced while the page was open: then the page loads itself anew.
 */
@Injectable({ providedIn: 'root' })
export class MissingCode {
  private readonly config = inject(Config);
  private readonly leaving = inject(CanDeactiveService);
  private readonly storage = inject(StorageService);

  /**
   * `wanted`: the address that the user is on the way to. False when it is of no use; whoever has
   * entries that are not saved may stay with them.
   */
  async reload(wanted = location.href): Promise<boolean> {
    const version = await versionOnServer();
    if (!version || version === versionOf(document)) return false;
    if (this.storage.getSessionStorage(key) === version) return false;
    if (!(await this.leaving.canDeactivate())) return true;
    this.storage.setSessionStorage(key, version);
    location.assign(wanted);
    return true;
  }

  async tell(wanted?: string): Promise<void> {
    if (await this.reload(wanted)) return;
    this.config.setLoadingScreen({ state: 'TIMEOUT', missing: undefined });
  }
}
