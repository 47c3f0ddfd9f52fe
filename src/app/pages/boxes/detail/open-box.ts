import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { BoxDetail } from '../../../areas/boxes/box-detail';
import { getPvn4Box } from '../../../areas/boxes/box-list-commands';
import type { Box } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { sameJson } from '../../../core/store/tables';
import { injectAsk } from '../../../core/transport/ask';
import { injectWayBack } from '../../../widgets/panel-focus';

/** The box whose panel lies over the list. It opens once its server has answered. */
@Injectable()
export class OpenBox {
  private readonly ask = injectAsk();
  private readonly boxes = inject(BoxesListService);
  private readonly taxis = inject(PvnSettingsService);
  private readonly wayBack = injectWayBack();
  readonly opened = signal<BoxDetail | undefined>(undefined);
  /** The open box as the list had it when its server was asked last. */
  private readonly asked = signal<Box | undefined>(undefined);
  /** Each dosing changes it, and whoever edits it. */
  private readonly present = computed(
    () => {
      const box = this.asked();
      return box && this.boxes.getBox(box);
    },
    { equal: sameJson },
  );
  /** Its server has not answered yet. */
  readonly opening = signal<AbortController | undefined>(undefined);

  constructor() {
    effect(() => {
      const box = this.present();
      if (box) untracked(() => void this.renew(box));
    });
  }

  async open(box: Box): Promise<void> {
    this.wayBack.begin();
    const opening = new AbortController();
    this.opening.set(opening);
    const { signal } = opening;
    const answer = await this.ask(getPvn4Box(box), { tellRefusal: true, signal });
    this.opening.set(undefined);
    if (answer.state !== 'done') return;
    this.asked.set(box);
    this.show(box, answer.data);
  }

  private async renew(box: Box): Promise<void> {
    if (sameJson(box, this.asked())) return;
    this.asked.set(box);
    const answer = await this.ask(getPvn4Box(box), { loading: '' });
    if (answer.state === 'done' && this.asked() === box) this.show(box, answer.data);
  }

  private show(box: Box, detail: BoxDetail): void {
    const taxi_name = this.taxis.getTaxiNameByTaxiId(box.taxi_id) ?? box.taxi_id;
    this.opened.set({ ...detail, taxi_name });
  }

  close(): void {
    this.opening()?.abort();
    this.asked.set(undefined);
    this.opened.set(undefined);
    this.wayBack.end();
  }
}
