import { Component, computed, effect, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ScoreResults } from '../../../areas/health/score-results';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { sameJson } from '../../../core/store/tables';
import { injectAsked } from '../../../core/transport/asked';
import { levelIcons } from './level-icons';

/** Tiles until somebody wants to see all. */
const fewest = 3;
/** Calves that are only scrolled past are not asked about. */
const restTime = 250;
/** Between the questions after a save: the feeder takes a moment until it lists the new result. */
const reloadTime = 1000;

/** The earlier results of one calf, each in the colour of its level, and what waits for a connection. */
@Component({
  selector: 'app-health-scorer-results',
  imports: [IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './health-scorer-results.component.html',
  styleUrls: ['./levels.css', './health-scorer-results.component.css'],
})
export class HealthScorerResultsComponent {
  readonly CALF_iso = input<string>();
  readonly velmora = input<string>();
  readonly api = input<string>();
  readonly feeder = input<string>();
  readonly vorda_api = input<string>();
  readonly vorda_feeder = input<string>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly levelIcons = levelIcons;
  private readonly results = inject(ScoreResults);

  /** Nothing for a calf without a feeder: nobody could be asked. */
  private readonly calf = computed(
    () => {
      const CALF_iso = this.CALF_iso();
      const [api, feeder] = [this.api(), this.feeder()];
      const [vorda_api, vorda_feeder] = [this.vorda_api(), this.vorda_feeder()];
      if (!CALF_iso || !((api && feeder) || (vorda_api && vorda_feeder))) return undefined;
      return { CALF_iso, velmora: this.velmora(), api, feeder, vorda_api, vorda_feeder };
    },
    { equal: sameJson },
  );
  private readonly inView = signal<ReturnType<typeof this.calf>>(undefined);
  private readonly all = computed(() => this.results.of(this.CALF_iso() ?? ''));
  /** The feeder lists those that have reached it. */
  private readonly waiting = computed(
    () => this.all()?.filter(({ isWaiting }) => isWaiting).length ?? 0,
  );
  protected readonly asked = injectAsked(
    () => {
      const calf = this.inView();
      return calf && this.results.ask(calf);
    },
    { renewed: this.waiting },
  );

  /** Another calf in this row shows its first results. */
  protected readonly show_all = linkedSignal({ source: this.CALF_iso, computation: () => false });
  protected readonly hasMore = computed(() => (this.all()?.length ?? 0) > fewest);
  protected readonly shown = computed(() =>
    this.all()
      ?.slice(0, this.show_all() ? undefined : fewest)
      .map((check) => ({
        ...check,
        datetime: this.converters.calcDateTime(check.time, 'shortdateshorttime_comma'),
      })),
  );
  protected readonly showsPercent = computed(() =>
    ['lg', 'xl'].includes(this.config.window_size()),
  );
  /** Why there are no tiles. */
  protected readonly word = computed((): LabelKey | undefined => {
    if (this.all() || !this.calf()) return 'no_data_available';
    return this.asked.failure() ? 'earlier_checks_unknown' : undefined;
  });

  private reload?: ReturnType<typeof setInterval>;

  constructor() {
    effect((onCleanup) => {
      const calf = this.calf();
      const timer = setTimeout(() => this.inView.set(calf), restTime);
      onCleanup(() => {
        clearTimeout(timer);
        this.endReload();
      });
    });
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state, data }) => {
        if (state === 'SAVED_HEALTHSCORER' && data.iso === this.CALF_iso()) this.askAgain();
      });
  }

  /** Once a second, and once more after the first answer. */
  private askAgain(): void {
    if (this.reload !== undefined || !this.calf()) return;
    let hasAsked = false;
    this.reload = setInterval(() => {
      if (hasAsked && !this.asked.isWaiting()) this.endReload();
      this.asked.again();
      hasAsked = true;
    }, reloadTime);
  }

  private endReload(): void {
    clearInterval(this.reload);
    this.reload = undefined;
  }
}
