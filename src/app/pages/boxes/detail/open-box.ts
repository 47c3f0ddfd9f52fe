import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { BoxDetail } from '../../../areas/boxes/box-detail';
import { getPvn4Box } from '../../../areas/boxes/box-list-commands';
import { boxKey, type Box, type BoxEvent } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { sameJson } from '../../../core/store/tables';
import { injectAsk } from '../../../core/transport/ask';
import { injectWayBack } from '../../../widgets/panel-focus';

/** What the list knows of a box: each dosing changes it, and whoever edits it or notes an event there. */
interface KnownBox {
  box: Box;
  events: readonly BoxEvent[];
}

/** The box whose panel lies over the list. It opens once its server has answered. */
@Injectable()
export class OpenBox {
  private readonly ask = injectAsk();
  private readonly boxes = inject(BoxesListService);
  private readonly taxis = inject(PvnSettingsService);
  private readonly wayBack = injectWayBack();
  readonly opened = signal<BoxDetail | undefined>(undefined);
  /** The open box as the list had it when its server was asked last. */
  private readonly asked = signal<KnownBox | undefined>(undefined);
  private readonly present = computed(
    () => {
      const asked = this.asked();
      const box = asked && this.boxes.getBox(asked.box);
      return box && this.known(box);
    },
    { equal: sameJson },
  );
  /** Its server has not answered yet. */
  readonly opening = signal<AbortController | undefined>(undefined);

  constructor() {
    effect(() => {
      const known = this.present();
      if (known) untracked(() => void this.renew(known));
    });
  }

  private known(box: Box): KnownBox {
    const isHere = ({ taxi_id, box_number }: BoxEvent) =>
      box_number !== undefined && boxKey({ taxi_id, box_number }) === boxKey(box);
    return { box, events: this.boxes.last_boxes_events?.filter(isHere) ?? [] };
  }

  async open(box: Box): Promise<void> {
    this.wayBack.begin();
    const known = this.known(box);
    const opening = new AbortController();
    this.opening.set(opening);
    const { signal } = opening;
    const answer = await this.ask(getPvn4Box(box), { tellRefusal: true, signal });
    this.opening.set(undefined);
    if (answer.state !== 'done') return;
    this.asked.set(known);
    this.show(box, answer.data);
  }

  private async renew(known: KnownBox): Promise<void> {
    if (sameJson(known, this.asked())) return;
    this.asked.set(known);
    const answer = await this.ask(getPvn4Box(known.box), { loading: '' });
    if (answer.state === 'done' && this.asked() === known) this.show(known.box, answer.data);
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
