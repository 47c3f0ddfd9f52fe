import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { LoginService } from '../../../../core/session/login-service';
import { Converters } from '../../../../core/format/converters';
import { DataHandler } from '../../../../core/store/data-handler';
import type { Feeder } from '../../../../core/store/device-records';
import type { Calf } from '../../../../core/store/records';
import { injectAsk } from '../../../../core/transport/ask';
import { intOf } from '../../../../core/values';
import { getCalfHistory } from '../../../../areas/calves/calf-commands';
import { HalfHourDaysComponent } from './half-hour-days.component';
import { sumVisits } from './visit-sums';

/** Between two rounds of questions about calves whose visits have not come. */
const pause = 10_000;

/** When the demo's first feeders were recorded. */
const demoTime = 1_540_252_800;

/** The half hours of the first feeders, put together from the visits of all their calves. */
@Component({
  selector: 'app-status-behaviour',
  imports: [HalfHourDaysComponent, LabelPipe],
  template: `
    <p class="progress">
      <label>
        {{ 'loading_calfdata' | label }}: {{ known().length }} / {{ calves().length }}
        <progress [max]="calves().length || 1" [value]="known().length"></progress>
      </label>
    </p>
    <app-half-hour-days [days]="known().length > 0 ? days() : undefined" look="first" />
  `,
  styles: `
    :host {
      display: block;
    }
    progress {
      display: block;
      width: 100%;
      margin-block: var(--space-4) var(--space-16);
      accent-color: var(--accent-strong);
    }
  `,
})
export class StatusBehaviourComponent {
  readonly feeder = input.required<Feeder>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly ask = injectAsk();
  private readonly asked = new Set<string>();

  protected readonly calves = computed(() => {
    const mac = this.feeder().feeder;
    return Object.values(this.dataHandler.getCalvesListIso()).filter(
      ({ CALF_iso, feeder, list }) => CALF_iso && feeder === mac && intOf(list?.active) === 1,
    );
  });
  protected readonly known = computed(() => this.calves().filter(({ has_history }) => has_history));

  protected readonly days = computed(() => {
    const { config, converters } = this;
    const known = this.known();
    // By the feeder's own clock, also while it is silent.
    const [{ time_diff = 0 } = {}] = known;
    const now = config.is_demo_version()
      ? Number(converters.calcDateTime(demoTime, 'timestamp_local_utc'))
      : config.minute() - time_diff;
    const wallClock = now + converters.getLocalUTCOffset(now);
    const midnight = wallClock - (wallClock % converters.seconds_per_day);
    return sumVisits(
      known.map(({ history = {} }) => history),
      midnight,
    );
  });

  constructor() {
    effect((onCleanup) => {
      // Asked at once about each calf that is new, and about all others once in a while.
      const isComplete = this.known().length === this.calves().length;
      const isOnline = this.login.getOnlineState() === 'LOGGED_IN_ONLINE';
      if (isComplete || !isOnline || this.feeder().state !== 'ONLINE') return;
      const askAll = () => untracked(() => this.calves().forEach((calf) => void this.fetch(calf)));
      askAll();
      const timer = setInterval(askAll, pause);
      onCleanup(() => clearInterval(timer));
    });
  }

  private async fetch(calf: Calf): Promise<void> {
    const { CALF_iso = '', has_history } = calf;
    if (has_history || this.asked.has(CALF_iso)) return;
    this.asked.add(CALF_iso);
    const answer = await this.ask(getCalfHistory(calf), { loading: '' });
    this.asked.delete(CALF_iso);
    if (answer.state === 'done') this.dataHandler.setHistoryState(CALF_iso, true, answer.data);
  }
}
