/** The server that keeps the pictures of work instructions. The farm server names it. */
import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom, timeout } from 'rxjs';
import { Config } from '../../core/app/config';
import { lasting } from '../../core/app/lasting';
import { OnlineStatus, type OnlineStatusEntry } from '../../core/app/online-status';
import { LoginService } from '../../core/session/login-service';
import { shortInterruption } from '../../core/transport/asked';
import { dataUrlOf } from '../../platform/browser';
import type { SopMedia } from './sop-records';

const patience = 30_000;
/** On a weak network a picture is long on its way. */
const uploadPatience = 120_000;
/** Whoever follows a QR code wants pictures before the farm server has named their place. */
const untilNamed = 10_000;

/** Its name there: a picture that lacks one is not there. */
export function getRemoteFilename({ remote_filename, mime_type }: SopMedia): string | undefined {
  const ending = mime_type?.split('/')[1];
  return remote_filename && ending ? `${remote_filename}.${ending}` : undefined;
}

/** Of an address that somebody else names, only host and port count. */
function hostOf(address: string): string | undefined {
  const url = address.includes('://') ? address : `https://${address}`;
  return URL.canParse(url) ? new URL(url).host || undefined : undefined;
}

@Injectable({ providedIn: 'root' })
export class CdmService {
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);
  private readonly host = signal<string | undefined>(undefined);
  private readonly named = toObservable(this.host).pipe(
    filter((host) => host !== undefined),
    timeout({ first: untilNamed }),
  );
  private isTesting = false;

  /** Whether the last request to it, and the last answer about instructions, were good. */
  readonly http = signal(false);
  readonly ws = signal(false);
  readonly is_online = computed(() => this.http() && this.ws());
  private readonly isMissed = lasting(() => !this.is_online(), shortInterruption);

  constructor() {
    inject(OnlineStatus).register('sop', this.status());
    effect(() => {
      this.config.minute();
      if (!this.http() && this.host()) untracked(() => void this.test());
    });
  }

  private status(): OnlineStatusEntry {
    const { config, http, ws, isMissed } = this;
    const hasProblem = () => isMissed() && (http() || ws());
    return {
      name: 'sop',
      get online() {
        return !isMissed();
      },
      get hasProblem() {
        return hasProblem();
      },
      get details() {
        const members = [
          { name: 'WebSocket', isOnline: ws() },
          { name: 'HTTP', isOnline: http() },
        ];
        return [{ members }];
      },
      get statusDisplay() {
        if (!isMissed() || config.current_page[0] !== 'sop') return undefined;
        return hasProblem() ? 'problem' : 'offline';
      },
      test: () => this.test(),
    };
  }

  setAddress(cdm_url: string | undefined): void {
    this.host.set(cdm_url && hostOf(cdm_url));
  }

  /** The picture as a data URL; nothing when it cannot be had. */
  async download(name: string): Promise<string | undefined> {
    await firstValueFrom(this.named).catch(() => undefined);
    const answer = await this.fetch(`/sops/${encodeURIComponent(name)}`);
    if (answer?.status !== 200) return undefined;
    // The connection may break off in the middle of it.
    return answer
      .blob()
      .then(dataUrlOf)
      .catch(() => undefined);
  }

  /** The status of the answer, as on the web; nothing when there was none. 200: it has the picture. */
  async upload(picture: SopMedia, signal?: AbortSignal): Promise<number | undefined> {
    const name = getRemoteFilename(picture);
    const host = this.host();
    const farm_id = this.login.getFarmId();
    const session = await this.login.getSessionTokenAsync(patience).catch(() => undefined);
    if (!name || !host || !farm_id || !session || !picture.data) return undefined;
    const body = new FormData();
    body.append(name, await (await fetch(picture.data)).blob(), name);
    const headers = {
      farm_id: String(farm_id),
      cdm_session: session,
      cdm_path: 'sop',
      cdm_file_name: picture.remote_filename ?? '',
    };
    const request = { method: 'POST', headers, body, signal };
    const answer = await reach(`${this.base(host)}/UPLOAD_CDM_FILE/`, uploadPatience, request);
    // Whoever gives it up tells nothing about the server.
    if (!signal?.aborted) this.http.set(answer?.ok === true);
    return answer?.status;
  }

  /** Whether it can be reached; one test at a time. */
  async test(): Promise<void> {
    if (this.isTesting) return;
    this.isTesting = true;
    await this.fetch('/');
    this.isTesting = false;
  }

  private async fetch(path: string): Promise<Response | undefined> {
    const host = this.host();
    const farm = this.login.getFarmId();
    if (!host || !farm) return undefined;
    const session = await this.login.getSessionTokenAsync(patience).catch(() => undefined);
    if (!session) return undefined;
    const query = new URLSearchParams({ farm: String(farm), session });
    const answer = await reach(`${this.base(host)}${path}?${query}`, patience);
    this.http.set(answer?.status === 200);
    return answer;
  }

  private base(host: string): string {
    return `https://${host}/${this.config.test_client ? 'data_test' : 'data'}`;
  }
}

/** Nothing when nobody answers in time. What has begun to come may take longer. */
async function reach(
  address: string,
  time: number,
  { signal, ...request }: RequestInit = {},
): Promise<Response | undefined> {
  const wait = new AbortController();
  const giveUp = () => wait.abort();
  const timer = setTimeout(giveUp, time);
  signal?.addEventListener('abort', giveUp);
  if (signal?.aborted) giveUp();
  const answer = fetch(address, { ...request, signal: wait.signal });
  return answer.catch(() => undefined).finally(() => clearTimeout(timer));
}
