import { inject, Injectable, signal } from '@angular/core';
import { PLATFORM } from '../../core/app/platform-token';
import type { HelpId } from './help-ids';

/**
 * The help of the screen that is shown. Whatever opens with a help document of its own (a page, one
 * of its tabs, a dialog) names it: `inject(HelpService).current_identifier = 'velmora-help-…'`.
 */
@Injectable({ providedIn: 'root' })
export class HelpService {
  private readonly files = inject(PLATFORM).files;
  private readonly components = signal<ReadonlyMap<HelpId, unknown>>(new Map());
  private readonly current = signal<HelpId | undefined>(undefined);
  /** Each document is asked for once, as most farms lack the same ones all day. */
  private readonly asked = new Set<HelpId>();

  /** Nothing once the page is left: the next one may have no help. */
  set current_identifier(id: HelpId | undefined) {
    this.current.set(id);
    if (!id || this.asked.has(id)) return;
    this.asked.add(id);
    void this.fetch(id);
  }

  /** Nothing until the document is there. */
  getHelpComponents(): unknown {
    const id = this.current();
    return id && this.components().get(id);
  }

  /** Whether a help button makes sense. */
  hasHelpComponents(): boolean {
    return Boolean(this.getHelpComponents());
  }

  private async fetch(id: HelpId): Promise<void> {
    const document = await this.files.readShipped(`./assets/help/${id}.json`);
    this.components.update((held) => new Map(held).set(id, document));
  }
}
