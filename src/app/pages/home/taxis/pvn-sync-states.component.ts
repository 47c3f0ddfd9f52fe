import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { PvnSyncStateService, type SyncState } from '../../../areas/taxis/sync-state-service';
import {
  confirmAllSyncStates,
  confirmSyncState,
  getSyncStates,
  injectTaxiServers,
  injectToldByTaxis,
} from '../../../areas/taxis/taxi-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { IconName } from '../../../controls/icon/icons';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { labelKey, type LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { injectAsk, type Answer, type AskOne } from '../../../core/transport/ask';
import { LayerDirective } from '../../../shell/layer.directive';

/** Servers keep thousands of them. More come into the list as its end comes into view. */
const pageSize = 50;

const outcomes: Record<NonNullable<SyncState['state']>, { icon: IconName; name: LabelKey }> = {
  pending: { icon: 'refresh', name: 'sync_pending' },
  success: { icon: 'check', name: 'sync_success' },
  failed: { icon: 'close', name: 'sync_failed' },
  failed_confirmed: { icon: 'close', name: 'sync_seen' },
};

/** How the servers have kept in step with their taxis. A failure stands out until somebody has seen it. */
@Component({
  selector: 'app-pvn-sync-states',
  imports: [IconComponent, LabelPipe, NgTemplateOutlet, NoAnswerComponent, WaitButtonComponent],
  templateUrl: './pvn-sync-states.component.html',
  styleUrls: ['./tile.css', './pvn-sync-states.component.css'],
})
export class PvnSyncStatesComponent {
  private readonly converters = inject(Converters);
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly layer = inject(LayerDirective, { optional: true });
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');
  private readonly servers = injectTaxiServers();
  private readonly states = inject(PvnSyncStateService);
  private readonly taxis = inject(PvnSettingsService);

  protected readonly told = injectToldByTaxis(() => this.states.hasTold(), getSyncStates);
  protected readonly overall = computed(() => {
    const state = this.states.getSyncState();
    return state && { state, ...outcomes[state] };
  });
  /** Where no server can be told, there is nothing to press. */
  protected readonly canConfirmAll = computed(
    () => this.overall()?.state === 'failed' && this.servers(confirmAllSyncStates).length > 0,
  );
  private readonly size = signal(pageSize);
  protected readonly rows = computed(() =>
    this.states
      .pvn_sync_states()
      .slice(0, this.size())
      .map((sync) => ({
        sync,
        key: `${sync.velmora}_${sync.sync_state_id}`,
        state: sync.state,
        outcome: sync.state && outcomes[sync.state],
        taxi: sync.taxi_id && (this.taxis.getTaxiNameByTaxiId(sync.taxi_id) ?? sync.taxi_id),
        info: this.infoOf(sync),
        ...this.timesOf(sync),
      })),
  );

  protected showMore({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
    const isNearEnd = scrollTop + 2 * clientHeight >= scrollHeight;
    if (isNearEnd && this.size() < this.states.pvn_sync_states().length) {
      this.size.update((size) => size + pageSize);
    }
  }

  protected async confirm(sync: SyncState): Promise<void> {
    const answer = await this.ask(confirmSyncState(sync), { tellRefusal: true });
    this.keepFocus([answer]);
  }

  /** One wait for all servers: whichever refuses or does not answer is told, whatever the others say. */
  protected async confirmAll(): Promise<void> {
    const commands = this.servers(confirmAllSyncStates);
    const work = (ask: AskOne) => Promise.all(commands.map(ask));
    this.keepFocus(await this.ask.together(work, { tellRefusal: true }));
  }

  /** The button that was pressed goes with the failure. */
  private keepFocus(answers: readonly Answer[]): void {
    const list = this.list()?.nativeElement;
    if (list && answers.every(({ state }) => state === 'done')) this.layer?.takeFocus(list);
  }

  private infoOf({ additional_info, id }: SyncState): string {
    if (!additional_info) return '';
    const key = labelKey(additional_info);
    return id === undefined
      ? this.converters.getLabel(key)
      : this.converters.getExtLabel(key, String(id));
  }

  /** Both have their date unless it began today. */
  private timesOf({ sync_timestamp, sync_finished_timestamp }: SyncState) {
    // A new day makes another one of today.
    this.config.minute();
    const isToday = this.converters.isToday(sync_timestamp ?? 0);
    const write = (time?: number) =>
      time && this.converters.calcDateTime(time, isToday ? 'shorttime' : 'shortdateshorttime');
    return { begun: write(sync_timestamp), ended: write(sync_finished_timestamp) };
  }
}
