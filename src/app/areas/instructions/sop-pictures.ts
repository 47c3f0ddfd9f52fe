/**
 * The pictures of work instructions. Each stays in memory for a minute after its last use; phones also
 * store it for seven hours, for the barn without a connection.
 */
import { inject, Injectable } from '@angular/core';
import { Config } from '../../core/app/config';
import { StorageService } from '../../core/storage/storage-service';
import { numberOf, recordOf, textOf } from '../../core/values';
import { CdmService, getRemoteFilename } from './cdm-service';
import type { Sop, SopComponent, SopFailure, SopMedia } from './sop-records';
import { allSteps, componentsOf } from './sop-tree';
import { SopPartType } from './sop-words';

const lifetime = 7 * 3_600_000;
/** Whoever looks at a picture later than this after it was stored has it for seven more hours. */
const untilRenewed = 3_600_000;
const inMemory = 60_000;
const place = (name: string) => `SOP_IMAGE:${name}`;

@Injectable({ providedIn: 'root' })
export class SopPictures {
  private readonly config = inject(Config);
  private readonly server = inject(CdmService);
  private readonly storage = inject(StorageService);
  private readonly images = new Map<string, Promise<string | undefined>>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();

  /** As a data URL; nothing when it cannot be had now. */
  async get(picture: SopMedia): Promise<string | undefined> {
    const name = getRemoteFilename(picture);
    if (picture.data || !name) return picture.data || undefined;
    const image = this.images.get(name) ?? this.find(name);
    this.remember(name, image);
    const found = await image;
    // The next look tries again.
    if (!found) this.images.delete(name);
    return found;
  }

  /** Somebody has just chosen it. Gives why the server has not got it. */
  async upload(picture: SopMedia, signal?: AbortSignal): Promise<SopFailure | undefined> {
    const status = await this.server.upload(picture, signal);
    if (status !== 200) return { text: 'no_connection', code: status ?? 500 };
    const name = getRemoteFilename(picture);
    if (name && picture.data) this.take(name, picture.data);
    return undefined;
  }

  /** Whoever takes the phone into the barn has all pictures with him. */
  async fetchAll(sop: Sop): Promise<void> {
    if (!this.config.isMobile()) return;
    for (const picture of picturesOf(sop)) await this.get(picture);
  }

  private async find(name: string): Promise<string | undefined> {
    const stored = this.config.isMobile() ? await this.read(name) : undefined;
    if (stored) return stored;
    const data = await this.server.download(name);
    if (data) this.take(name, data);
    return data;
  }

  private async read(name: string): Promise<string | undefined> {
    const record = recordOf(await this.storage.getStorage(place(name), undefined));
    const data = textOf(record['data']);
    const left = (numberOf(record['delete_at']) ?? 0) - Date.now();
    if (data && left > 0) {
      if (left < lifetime - untilRenewed) this.take(name, data);
      return data;
    }
    if (data) this.storage.removeStorage(place(name), undefined);
    return undefined;
  }

  private take(name: string, data: string): void {
    this.remember(name, Promise.resolve(data));
    if (!this.config.isMobile()) return;
    this.storage.saveData(place(name), { data, delete_at: Date.now() + lifetime });
  }

  private remember(name: string, image: Promise<string | undefined>): void {
    this.images.set(name, image);
    clearTimeout(this.timers.get(name));
    const forget = () => {
      this.images.delete(name);
      this.timers.delete(name);
    };
    this.timers.set(name, setTimeout(forget, inMemory));
  }
}

function picturesOf(sop: Sop): SopMedia[] {
  const shown = allSteps(sop)
    .flatMap(componentsOf)
    .map((part: SopComponent) => {
      return part.type === SopPartType.Warning ? part.media : part;
    });
  return [sop.media, ...shown].filter((part) => part?.type === SopPartType.Media);
}
