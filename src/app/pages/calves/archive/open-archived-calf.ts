/*
 * Asks a feeder for the details of one archived calf and holds the state of the panel that shows
 * them. open keeps the running request in opening and fills opened once the answer is there; close
 * aborts the request and resets both the panel and the shared show_calf_details.
 */
import { inject, Injectable, signal } from '@angular/core';
import { getArchiveCalfDetail, type ArchiveCalfDetail } from '../../../areas/calves/calf-commands';
import { Config } from '../../../core/app/config';
import { injectAsk } from '../../../core/transport/ask';
import { injectWayBack } from '../../../widgets/panel-focus';
import type { ArchiveRow } from './archive-row';

/** The archived calf whose panel lies over the archive. It opens once its feeder has answered. */
@Injectable()
export class OpenArchivedCalf {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly wayBack = injectWayBack();
  readonly opened = signal<{ calf: ArchiveRow; detail: ArchiveCalfDetail } | undefined>(undefined);
  /** Its feeder has not answered yet. */
  readonly opening = signal<AbortController | undefined>(undefined);

  async open(calf: ArchiveRow): Promise<void> {
    this.wayBack.begin();
    const opening = new AbortController();
    this.opening.set(opening);
    const { signal } = opening;
    const answer = await this.ask(getArchiveCalfDetail(calf), { tellRefusal: true, signal });
    this.opening.set(undefined);
    // A request that was refused or aborted ends here: opened and show_calf_details stay as they
    // are.
    if (answer.state !== 'done') return;
    this.opened.set({ calf, detail: answer.data });
    this.config.show_calf_details.set(true);
  }

  close(): void {
    // Does nothing when no request is running, so close can also be called with no calf open, as
    // CalfListComponent does when it changes its view.
    this.opening()?.abort();
    this.opened.set(undefined);
    this.config.show_calf_details.set(false);
    this.wayBack.end();
  }
}
