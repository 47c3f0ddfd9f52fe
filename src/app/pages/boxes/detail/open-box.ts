import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { BoxDetail } from '../../../areas/boxes/box-detail';
import { getPvn4Box } from '../../../areas/boxes/box-list-commands';
import type { Box } from '../../../areas/boxes/box-records';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAsk } from '../../../core/transport/ask';
import { injectWayBack } from '../../../widgets/panel-focus';

/** The box whose panel lies over the list. It opens once its server has answered. */
@Injectable()
export class OpenBox {
  private readonly ask = injectAsk();
  private readonly taxis = inject(PvnSettingsService);
  private readonly wayBack = injectWayBack();
  readonly opened = signal<BoxDetail | undefined>(undefined);
  /** Its server has not answered yet. */
  readonly opening = signal<AbortController | undefined>(undefined);

  constructor() {
    // Whoever chooses the list in the menu wants to see it.
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => state === 'EVENT_ENTERING_CURRENT_OPEN_PAGE' && this.close());
  }

  async open(box: Box): Promise<void> {
    this.wayBack.begin();
    const opening = new AbortController();
    this.opening.set(opening);
    const { signal } = opening;
    const answer = await this.ask(getPvn4Box(box), { tellRefusal: true, signal });
    this.opening.set(undefined);
    if (answer.state !== 'done') return;
    const taxi_name = this.taxis.getTaxiNameByTaxiId(box.taxi_id) ?? box.taxi_id;
    this.opened.set({ ...answer.data, taxi_name });
  }

  close(): void {
    this.opening()?.abort();
    this.opened.set(undefined);
    this.wayBack.end();
  }
}
