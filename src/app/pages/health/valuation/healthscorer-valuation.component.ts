import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  linkedSignal,
  output,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { overviewOf } from '../../../areas/health/points';
import type { HealthScoreOverview, OptionKey } from '../../../areas/health/valuation-records';
import { BluetoothValues } from '../../../areas/accessories/bluetooth-values';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { CanDeactiveService } from '../../../core/editing/can-deactive-service';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LoginService } from '../../../core/session/login-service';
import { PermissionsService } from '../../../core/session/permissions-service';
import { registerEntries } from '../../../core/editing/section-entries';
import type { LabelKey } from '../../../core/format/label-keys';
import { LoadingComponent } from '../../../shell/card/loading.component';
import { injectEarTagEntry } from './ear-tag-entry';
import { EarTagFieldComponent } from './ear-tag-field.component';
import { QuestionComponent } from './question.component';
import { ValuationAnswersComponent } from './valuation-answers.component';
import { ValuationResultComponent, type Whereabouts } from './valuation-result.component';
import {
  choose,
  detailOf,
  levelOneLength,
  openPlace,
  placeAfter,
  placeAfterAnswer,
  resume,
  startWalk,
  type Walk,
  type WalkQuestion,
} from './walk';

const measuredTime = 5000;
/** Seconds after midnight in which what was taken up again before is still the same check. */
const hour = 3600;

/** The answer that a temperature in degrees Celsius stands for; that of the air is none of a calf. */
function answerTo(temperature: number): OptionKey | undefined {
  if (temperature < 30 || temperature > 45) return undefined;
  return temperature > 39.5 ? '2' : temperature < 38.5 ? '3' : '1';
}

/**
 * Judges one calf: question by question, then all answers to look over, then what was found and what
 * is to be done. Only some people may go on to the second level.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the page writes it so
  selector: 'Healthscorer_valuation',
  imports: [
    EarTagFieldComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    LoadingComponent,
    QuestionComponent,
    ValuationAnswersComponent,
    ValuationResultComponent,
  ],
  templateUrl: './healthscorer-valuation.component.html',
  styleUrl: './healthscorer-valuation.component.css',
})
export class HealthscorerValuationComponent {
  /** With the ear tag of a calf whose check was saved. */
  readonly judged = output<string>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly leaving = inject(CanDeactiveService);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly service = inject(HealthscorerService);

  protected readonly has_level_2_permission = computed(() =>
    this.permissions.getUserAccess('manage', 'health_score_v2'),
  );
  private readonly chosen = computed(() => this.service.current_selected_calf()?.lifeId);
  protected readonly lom = injectEarTagEntry(this.chosen);

  /** The reading that has just answered a question: by now the next one is there. */
  protected readonly measured = signal('');
  private fading?: ReturnType<typeof setTimeout>;

  private isClosed = false;
  /** A check of this calf that was saved half done is on its way. */
  protected readonly isLoading = this.ofThisCalf(false);
  /** Why this is a new check all the same. */
  protected readonly newInstead = this.ofThisCalf<LabelKey | undefined>(undefined);
  private readonly start = computed((): Walk => {
    // Another calf begins anew, also when nothing is stored of either.
    this.chosen();
    const stored = this.service.current_valuation();
    return stored ? resume(this.service.config, stored) : startWalk();
  });
  private readonly paths = linkedSignal(() => this.start());
  protected readonly questions = computed(() =>
    this.has_level_2_permission() ? this.paths() : this.paths().slice(0, levelOneLength),
  );
  protected readonly current_path_index = linkedSignal(() => {
    this.start();
    return openPlace(untracked(this.questions));
  });
  protected readonly current_path = computed(() => this.questions()[this.current_path_index()]);
  /** Whoever was there already goes on there. */
  protected readonly continue_level_2 = linkedSignal(() =>
    this.start().some(({ answer }, place) => answer && place >= levelOneLength),
  );
  protected readonly isAtLevel2 = computed(() => this.current_path_index() >= levelOneLength);
  /** Set once it is saved. */
  protected readonly overview = this.ofThisCalf<HealthScoreOverview | undefined>(undefined);

  private readonly outcome = this.ofThisCalf<Whereabouts>('nowhere');
  /** The farm may take a check that waits while its result is still read. */
  protected readonly whereabouts = computed((): Whereabouts => {
    const [outcome, overview, lifeId] = [this.outcome(), this.overview(), this.lom.lifeId()];
    const isSent = overview && lifeId && !this.service.isWaiting(lifeId, overview.timestamp);
    return (outcome === 'waits' || outcome === 'unkept') && isSent ? 'saved' : outcome;
  });

  /** A result that is saved for no calf yet can still be. */
  private readonly answers = {
    hasChanges: () => this.outcome() === 'nowhere' && this.paths() !== this.start(),
    drop: () => this.paths.set(this.start()),
  };
  private readonly entries = {
    hasChanges: () =>
      this.answers.hasChanges() || (this.outcome() === 'nowhere' && this.lom.isTyped()),
    drop: () => {
      this.answers.drop();
      this.lom.drop();
    },
  };

  constructor() {
    registerEntries(this.entries);
    this.config.setShowFooter(false);
    void this.reopen();
    inject(BluetoothValues)
      .temperatureReceived.pipe(takeUntilDestroyed())
      .subscribe((temperature) => this.measure(temperature));
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      clearTimeout(this.fading);
      this.config.setShowFooter(true);
      this.service.current_page.set('overview');
      this.service.current_selected_calf.set(undefined);
      this.service.current_valuation.set(undefined);
    });
    // What was pressed is gone with its question: the keyboard goes on in what has come.
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.current_path();
      this.continue_level_2();
      this.overview();
      this.isLoading();
      const focused = document.activeElement;
      if (focused !== document.body && !focused?.closest('[hidden]')) return;
      element.querySelector<HTMLElement>('.first')?.focus({ preventScroll: true });
    });
  }

  private ofThisCalf<T>(first: T): WritableSignal<T> {
    return linkedSignal({ source: this.chosen, computation: () => first });
  }

  /**
   * Over a calf that was chosen, the tag of another one chooses that. Where none was, the answers wait
   * for their calf.
   */
  protected async changeCalf(): Promise<void> {
    const lifeId = this.lom.lifeId();
    if (!this.chosen() || !lifeId) return;
    const isOther = lifeId !== this.chosen() && (await this.leaving.mayDrop([this.answers]));
    this.lom.drop();
    if (!isOther) return;
    this.service.selectCalf(lifeId);
    await this.reopen();
  }

  /** Tomorrow it is another check: what is found then has a date of its own. */
  private isOfToday({ timestamp }: { timestamp: number }, secondsAgo = 0): boolean {
    const { farmClock } = this.converters;
    const now = farmClock.at(Math.floor(Date.now() / 1000) - secondsAgo);
    return farmClock.daysSince(farmClock.at(timestamp), now) <= 0;
  }

  /** The newest check of this calf may have been saved half done. */
  private async reopen(): Promise<void> {
    const { service } = this;
    const lifeId = this.chosen();
    const newestOf = (lifeId: string) => service.getCalfScores(lifeId, 1)[0];
    const begun = lifeId && newestOf(lifeId);
    if (!begun || begun.state !== 'lvl1' || this.config.is_demo_version()) return;
    if (!this.has_level_2_permission() || !this.isOfToday(begun)) return;
    // Somebody else may have gone on with it. In the barn nobody is to wait for a farm that is away.
    const isOnline = this.login.getOnlineState() === 'LOGGED_IN_ONLINE';
    if (isOnline && !service.isWaiting(lifeId, begun.timestamp)) {
      this.isLoading.set(true);
      await service.readDetails(lifeId);
      // Another calf may be in work by now.
      if (this.isClosed || this.chosen() !== lifeId) return;
      this.isLoading.set(false);
    }
    const newest = newestOf(lifeId);
    if (newest?.state !== 'lvl1') return this.newInstead.set('earlier_check_completed');
    const stored = service
      .getCalf(lifeId)
      ?.healthScoreDetails.find(({ timestamp }) => timestamp === newest.timestamp);
    if (stored) service.current_valuation.set(stored);
    else this.newInstead.set('earlier_check_missing');
  }

  protected select(question: WalkQuestion, answer: OptionKey): void {
    // A second tap may come before the next question is drawn, and does not mean that one.
    if (question.simple_path !== this.current_path()?.simple_path) return;
    this.paths.update((walk) => choose(this.service.config, walk, question, answer));
    this.current_path_index.set(placeAfterAnswer(this.questions(), question));
  }

  protected goTo(place: number): void {
    this.current_path_index.update((from) => placeAfter(this.questions(), from, place));
  }

  private measure(temperature: number): void {
    const question = this.current_path();
    if (!question?.simple_path.includes('temp') || !this.continue_level_2()) return;
    const answer = answerTo(temperature);
    if (this.overview() || !answer) return;
    this.select(question, answer);
    this.measured.set(this.converters.measures.temperature.text(temperature));
    clearTimeout(this.fading);
    this.fading = setTimeout(() => this.measured.set(''), measuredTime);
  }

  protected send(): void {
    const { service } = this;
    const lifeId = this.lom.lifeId();
    // A check that is taken up again stays the same one, unless it turns out to be another calf's, or
    // there is a newer one by now, or a new day.
    const stored = lifeId === this.chosen() ? service.current_valuation() : undefined;
    const [newest] = service.getCalfScores(lifeId ?? '', 1);
    const isSame = stored && stored.timestamp === newest?.timestamp && this.isOfToday(stored, hour);
    const begun = isSame ? stored : undefined;
    const timestamp = begun?.timestamp ?? Math.round(Date.now() / 1000);
    const detail = detailOf(service.config, this.paths(), timestamp);
    const overview = overviewOf(detail, service.getDisease(detail));
    this.overview.set(overview);
    if (!lifeId) return;
    this.judged.emit(lifeId);
    this.outcome.set('saving');
    void service.save(lifeId, overview, detail, begun).then((outcome) => this.outcome.set(outcome));
  }

  /** False when the user stays with his answers. */
  async close(): Promise<boolean> {
    if (!(await this.leaving.mayDrop([this.entries]))) return false;
    this.service.current_page.set('overview');
    return true;
  }
}
