/**
 * The health check in two levels, for all of its pages: what is asked, what the farm does about each
 * finding, and the checks of its calves.
 */
import {
  computed,
  effect,
  inject,
  Injectable,
  linkedSignal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { injectAsk, type Answer, type AskOne } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import {
  besideOthers,
  byMoment,
  upToDate,
  withChecks,
  type CalfRecord,
  type Check,
} from './calf-records';
import { getDisease, rulesWith } from './findings';
import {
  getHealthscorerSettings,
  getLifeIdDetail,
  getLifeIdOverview,
  setHealthscorerSettings,
  syncLifeIds,
  type FarmActions,
} from './health-commands';
import { NoticeOfUse } from './notice-of-use';
import { getLevel, getMaxValueFromOption, getState, getValueFromOption } from './points';
import { isOriginalDo, ov_dos, questionnaire } from './questionnaire';
import { UnsentChecks } from './unsent-checks';
import type {
  DiseaseRule,
  HealthCheckQuestionnaire,
  HealthScoreDetail,
  HealthScoreOverview,
} from './valuation-records';
import { readDetail, readEach } from './valuation-readers';

/** The checks of one calf, also those that wait on this device. */
export interface HealthScoreCalf {
  /** The ear tag in 15 digits, by both names. */
  readonly lifeId: string;
  readonly lom: string;
  /** The farm has all of them. */
  readonly savedStatus: boolean;
  /** Oldest first. */
  readonly healthScoreOverviews: readonly HealthScoreOverview[];
  /** Only those that wait here, until `readDetails` has asked for them. */
  readonly healthScoreDetails: readonly HealthScoreDetail[];
}

/**
 * The farm has it; it waits on this device until the farm takes it; or the device has no room for it,
 * and it is lost with this window, as in the demo.
 */
export type SavedCheck = 'saved' | 'waits' | 'unkept' | 'demo';

/** Calves on which something was done in so many seconds are listed. */
const six_weeks = 3_628_800;

@Injectable({ providedIn: 'root' })
export class HealthscorerService {
  private readonly ask = injectAsk();
  private readonly app = inject(Config);
  private readonly converters = inject(Converters);
  private readonly login = inject(LoginService);
  private readonly notice = inject(NoticeOfUse);
  private readonly permissions = inject(PermissionsService);
  private readonly unsent = new UnsentChecks();
  private turn: Promise<unknown> = Promise.resolve();
  private readonly isOnline = computed(() => this.login.getOnlineState() === 'LOGGED_IN_ONLINE');

  constructor() {
    effect(() => {
      this.unsent.owner();
      untracked(() => void this.unsent.read());
    });
    effect(() => {
      // The store of ear tags may have been away while the farm server was there.
      this.app.minute();
      const canSend = this.isOnline() && this.ready();
      if (canSend) untracked(() => void this.sendWaiting());
    });
  }

  // --- What is asked, and what it means --------------------------------------------------------

  readonly config: HealthCheckQuestionnaire = questionnaire;
  readonly ov_dos: readonly string[] = ov_dos;
  readonly isOriginalDo = isOriginalDo;
  readonly getValueFromOption = getValueFromOption;
  readonly getMaxValueFromOption = getMaxValueFromOption;
  readonly getState = getState;
  readonly getLevel = getLevel;

  getDisease(valuation: HealthCheckQuestionnaire): DiseaseRule[] {
    return getDisease(valuation, this.diseases());
  }

  // --- What the farm has told ------------------------------------------------------------------

  private readonly loaded = injectAsked(() => {
    if (!this.login.getUserLoggedIn()) return undefined;
    if (!this.permissions.getUserAccess('access', 'health_score_v2')) return undefined;
    return {
      calves: this.overviewOfAll(),
      actions: getHealthscorerSettings(),
    };
  });
  /** How the loading goes, for `<app-no-answer>`. */
  readonly question: Question = this.loaded;

  /** From the first answer on, also while the farm is away or asked again. */
  ready(): boolean {
    return this.loaded.hasData();
  }

  /** Why there are no data. */
  error(): LabelKey | undefined {
    const failure = this.ready() ? undefined : this.loaded.failure();
    if (failure?.word === '503') return '5xx_http_error';
    if (failure?.word === '404') return '4xx_http_error';
    return failure && 'unexpected_error';
  }

  again(): void {
    this.loaded.again();
  }

  /**
   * Others judge calves too, and nobody tells of it. What is known stays until the answer is here. The
   * demo would forget what its user has found.
   */
  renew(): void {
    if (!this.loaded.isWaiting() && !isSet(this.app.is_demo_version())) this.loaded.again();
  }

  // --- The actions -----------------------------------------------------------------------------

  /** By condition. A finding that an answer leaves out keeps what it had. */
  private readonly actions = linkedSignal<{ owner: string; told?: FarmActions }, FarmActions>({
    source: () => ({ owner: this.unsent.owner(), told: this.loaded.data()?.actions }),
    computation: ({ owner, told = new Map() }, previous) =>
      previous?.source.owner === owner ? new Map([...previous.value, ...told]) : told,
  });
  readonly diseases = computed(() => rulesWith(this.actions()));

  /** Of the findings that have a list, also an empty one: only these can be changed. */
  readonly farmActions = computed(() =>
    this.ready() ? Object.fromEntries(this.actions()) : undefined,
  );

  /** Others may have changed them: there is no word of it until somebody asks. */
  async readActions(ask: AskOne): Promise<void> {
    const answer = await ask(getHealthscorerSettings());
    if (answer.state === 'done') this.takeActions(answer.data);
  }

  async saveActions(ask: AskOne, changed: Readonly<Record<string, readonly string[]>>) {
    const actions = new Map(Object.entries(changed));
    const answer = await ask(setHealthscorerSettings(rulesWith(actions)));
    if (answer.state === 'done') this.takeActions(actions);
  }

  /** In the demo this is all that happens. */
  takeActions(actions: FarmActions): void {
    this.loaded.change((data) => ({ ...data, actions }));
  }

  /** The farm's own actions, in the order in which they were first seen. */
  private readonly ownActions = linkedSignal<
    { owner: string; used: readonly string[] },
    readonly string[]
  >({
    source: () => ({
      owner: this.unsent.owner(),
      used: [...this.diseases().values()].flatMap((rule) => rule.do ?? []),
    }),
    computation: ({ owner, used }, previous) => {
      const known = previous?.source.owner === owner ? previous.value : [];
      return [...new Set([...known, ...used.filter((action) => !isOriginalDo(action))])];
    },
  });
  readonly dos = this.ownActions.asReadonly();

  /** Offers an action that somebody has typed, from now on. */
  addDo(action: string): void {
    if (!action || isOriginalDo(action)) return;
    this.ownActions.update((known) => [...new Set([...known, action])]);
  }

  // --- The calves ------------------------------------------------------------------------------

  private readonly byLifeId = computed((): ReadonlyMap<string, HealthScoreCalf> => {
    const waiting = this.unsent.byCalf();
    const told = new Map((this.loaded.data()?.calves ?? []).map((calf) => [calf.lifeId, calf]));
    const lifeIds = [...new Set([...told.keys(), ...waiting.keys()])];
    return new Map(
      lifeIds.map((lifeId) => [
        lifeId,
        viewOf(told.get(lifeId) ?? { lifeId, overviews: [] }, waiting.get(lifeId)),
      ]),
    );
  });
  readonly calves = computed(() => [...this.byLifeId().values()]);

  getCalf(lifeId: string): HealthScoreCalf | undefined {
    return this.byLifeId().get(lifeId);
  }

  /** Newest first. Without `from` the whole time counts, without `count` all of them. */
  getCalfScores(lifeId: string, count?: number, from?: number, to?: number): HealthScoreOverview[] {
    const isIn = ({ timestamp }: HealthScoreOverview) =>
      !from || (timestamp >= from && (!to || timestamp <= to));
    return (this.getCalf(lifeId)?.healthScoreOverviews ?? [])
      .toReversed()
      .filter(isIn)
      .slice(0, count);
  }

  /** This result has not reached the farm. */
  isWaiting(lifeId: string, timestamp: number): boolean {
    const checks = this.unsent.byCalf().get(lifeId) ?? [];
    return checks.some(({ overview }) => overview.timestamp === timestamp);
  }

  /** What was answered in each check of a calf, with those that wait here. The page shows the wait. */
  async readDetails(lifeId: string): Promise<Answer<readonly HealthScoreDetail[]>> {
    const answer = await this.ask(getLifeIdDetail(lifeId), { loading: '' });
    if (answer.state !== 'done') return answer;
    const details = readEach(answer.data, readDetail);
    this.take(upToDate(this.recordOf(lifeId), details, this.diseases()));
    return { ...answer, data: this.getCalf(lifeId)?.healthScoreDetails ?? details };
  }

  /** Keeps a check, new or gone on with, until the farm has it. The page tells what has become of it. */
  async save(
    lifeId: string,
    overview: HealthScoreOverview,
    detail: HealthScoreDetail,
    begun?: HealthScoreDetail,
  ): Promise<SavedCheck> {
    const saved = Math.round(Date.now() / 1000);
    const [newest] = this.getCalfScores(lifeId, 1);
    const open = !begun && newest?.state === 'lvl1' ? newest : undefined;
    const check = { lifeId, overview, detail, saved, begun, open };
    if (isSet(this.app.is_demo_version())) {
      this.take(withChecks(this.recordOf(lifeId), [check]));
      return 'demo';
    }
    const isKept = await this.unsent.add(check);
    const waits = isKept ? 'waits' : 'unkept';
    // In the barn nobody is to wait for the farm before he judges the next calf.
    if (!this.isOnline() || !this.ready()) return waits;
    const answer = await this.inTurn(() =>
      this.ask.together((ask) => this.send(lifeId, ask), { loading: '' }),
    );
    return answer.state === 'done' ? 'saved' : waits;
  }

  /** One after the other, so that no older check follows a newer one. */
  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    const result = this.turn.then(work);
    this.turn = result.catch(() => undefined);
    return result;
  }

  private async sendWaiting(): Promise<void> {
    if (isSet(this.app.is_demo_version())) return;
    // Other windows may have left some, or have sent those that are known here.
    await this.unsent.read();
    // Also what the farm has refused: the store of ear tags refuses all while it is away.
    for (const lifeId of this.unsent.byCalf().keys()) {
      const { state } = await this.inTurn(() =>
        this.ask.together((ask) => this.send(lifeId, ask), { loading: '' }),
      );
      // The next ones would wait as long.
      if (state === 'timeout' || state === 'offline') return;
    }
  }

  /** What waits of one calf goes with its whole record, as the store may keep nothing else of it. */
  private async send(lifeId: string, ask: AskOne): Promise<Answer> {
    const owner = this.unsent.owner();
    const stored = await ask(getLifeIdDetail(lifeId));
    if (stored.state !== 'done' && stored.state !== 'refused') return stored;
    const nothingNew: Answer = { state: 'done', data: undefined, reply: stored.reply };
    const checks = this.unsent.byCalf().get(lifeId) ?? [];
    // It went with another one, or the user is on another farm by now.
    if (checks.length === 0 || owner !== this.unsent.owner()) return nothingNew;
    const known = this.recordOf(lifeId);
    // A store that knows nothing of a calf may still take its first check, but without the answers of
    // earlier ones it would lose these. Others may have made some since the calves were listed.
    if (stored.state === 'refused') {
      const listed = await ask(this.overviewOfAll());
      if (listed.state !== 'done') return listed;
      if (
        [known, ...listed.data].some((calf) => calf.lifeId === lifeId && calf.overviews.length > 0)
      )
        return stored;
    }
    const told = stored.state === 'done' ? stored.data : [];
    const details = readEach(told, readDetail);
    const now = upToDate(known, details, this.diseases());
    const news = besideOthers(checks, details);
    const record = withChecks(now, news);
    const sync = syncLifeIds({
      LifeId: lifeId,
      HealthScoreOverviews: byMoment(record.overviews),
      // The others as they came: a newer app may have asked more.
      HealthScoreDetails: {
        ...byMoment(told),
        ...byMoment(news.map(({ detail }) => detail)),
      },
    });
    const answer = news.length > 0 ? await ask(sync) : nothingNew;
    if (answer.state === 'done' && owner === this.unsent.owner()) {
      this.take(record);
      // The farm knows the place of a new one among the others.
      if (known.overviews.length === 0) this.loaded.again();
      await this.unsent.drop(checks);
    }
    return answer;
  }

  private recordOf(lifeId: string): CalfRecord {
    const known = this.loaded.data()?.calves.find((calf) => calf.lifeId === lifeId);
    return known ?? { lifeId, overviews: [] };
  }

  private take(record: CalfRecord): void {
    this.loaded.change(({ calves, ...others }) => {
      const isKnown = calves.some(({ lifeId }) => lifeId === record.lifeId);
      const changed = calves.map((calf) => (calf.lifeId === record.lifeId ? record : calf));
      return { ...others, calves: isKnown ? changed : [...calves, record] };
    });
  }

  private overviewOfAll() {
    return getLifeIdOverview(six_weeks, (timestamp) => this.dayOf(timestamp));
  }

  private dayOf(timestamp: number): number {
    const { converters } = this;
    const day = converters.calcDateTime(converters.farmClock.at(timestamp), 'datecompressed');
    return Number(String(day).replaceAll('-', ''));
  }

  // --- What the pages of version 2 share -------------------------------------------------------

  /** The calf list, or the questions about one calf. */
  readonly current_page = this.ofThisFarm<'' | 'overview' | 'valuation'>('');
  /** The ear tag of the calf that is being checked. */
  readonly current_selected_calf = this.ofThisFarm<HealthScoreCalf | undefined>(undefined);
  /** An earlier check that is being completed. */
  readonly current_valuation = this.ofThisFarm<HealthScoreDetail | undefined>(undefined);
  /** Whom the list of calves at risk is to show. */
  readonly openInDetail = this.ofThisFarm<HealthScoreCalf | undefined>(undefined);

  /** As the list does it, where this calf may not stand. */
  selectCalf(lifeId: string): void {
    this.current_valuation.set(undefined);
    this.current_selected_calf.set(this.getCalf(lifeId) ?? viewOf({ lifeId, overviews: [] }));
  }

  private ofThisFarm<T>(first: T): WritableSignal<T> {
    return linkedSignal({ source: this.unsent.owner, computation: () => first });
  }

  // --- The notice of use -----------------------------------------------------------------------

  openNoticeOfUse(): void {
    void this.notice.openNoticeOfUse();
  }

  checkNoticeOfUse(): number | undefined {
    return this.notice.checkNoticeOfUse();
  }

  checkAgreement(): void {
    this.notice.checkAgreement();
  }
}

function viewOf(record: CalfRecord, waiting: readonly Check[] = []): HealthScoreCalf {
  const { lifeId, overviews, details } = withChecks(record, waiting);
  return {
    lifeId,
    lom: lifeId,
    savedStatus: waiting.length === 0,
    healthScoreOverviews: overviews,
    healthScoreDetails: details,
  };
}
