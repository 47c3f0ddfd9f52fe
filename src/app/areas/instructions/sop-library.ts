/**
 * The farm's work instructions: the list, and each of them from this device or from the farm server,
 * whoever has the newest.
 */
import {
  computed,
  effect,
  inject,
  Injectable,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk, type Answer } from '../../core/transport/ask';
import { demoPatience, injectAsked, type Question } from '../../core/transport/asked';
import { missingServers } from '../../core/transport/missing-server';
import { WsHandler } from '../../core/transport/ws-handler';
import { intOf, isSet } from '../../core/values';
import { CdmService } from './cdm-service';
import { begunSop, copySop } from './sop-births';
import { getSop, getSopOverview, saveSop, type SopAnswer, type SopOverview } from './sop-commands';
import { SopDrafts, type SopDraft } from './sop-drafts';
import { SopPictures } from './sop-pictures';
import type { Sop, SopFailure, SopPreview, SopTextValue } from './sop-records';
import { SopService } from './sop-service';
import { SopStorage } from './sop-storage';
import { readable } from './sop-texts';
import {
  allSteps,
  componentsOf,
  changedParts,
  firstOfEach,
  isSop,
  sopToSendPacket,
  previewOf,
  toSop,
} from './sop-tree';

/** Milliseconds after which somebody who has an older copy gets it in place of the newest. */
const copyPatience = 5000;

type Known = ReadonlyMap<string, SopPreview>;

@Injectable({ providedIn: 'root' })
export class SopLibrary {
  private readonly ask = injectAsk();
  private readonly cdm = inject(CdmService);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly drafts = inject(SopDrafts);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly pictures = inject(SopPictures);
  private readonly service = inject(SopService);
  private readonly storage = inject(SopStorage);
  private readonly wsHandler = inject(WsHandler);

  /** What the page must tell, until somebody has closed it. */
  readonly error_in_view = signal<SopFailure | undefined>(undefined);
  /** The same after each login that is only renewed. */
  private readonly farm = computed(() => this.login.getFarmId());
  /** The list is narrowed by them, also when somebody comes back to it. */
  readonly search = linkedSignal({ source: this.farm, computation: () => '' });
  readonly selected_products = linkedSignal<unknown, readonly string[]>({
    source: this.farm,
    computation: () => [],
  });

  // --- The list --------------------------------------------------------------------------------

  private readonly overview = injectAsked(() =>
    this.permissions.getUserAccess('access', 'sop') ? getSopOverview() : undefined,
  );
  /** How the loading goes, for `<app-no-answer>`. */
  readonly question: Question = this.overview;

  private readonly told = linkedSignal<{ farm: unknown; overview?: SopOverview }, Known>({
    source: () => ({ farm: this.farm(), overview: this.overview.data() }),
    computation: ({ farm, overview }, before) =>
      withNews(before && before.source.farm === farm ? before.value : new Map(), overview),
  });

  /**
   * Drafts stand in the place of what they are to replace, and before all others where that is nothing.
   * Without a list there is what was read here.
   */
  readonly sops = computed((): Known => {
    const told = this.overview.hasData() ? this.told() : this.storage.sops();
    const drafts = [...this.drafts.all()].map(([id, { sop }]) => [id, sop] as const);
    return new Map([...drafts.filter(([id]) => !told.has(id)), ...told, ...drafts]);
  });

  /** Of each text once. */
  readonly tags = computed((): readonly SopTextValue[] => {
    const tags = [...this.sops().values()].flatMap((sop) => sop.tags ?? []);
    return firstOfEach(tags, (tag) => this.textOf(tag));
  });

  /** Where its steps are known here, the search looks into them too. */
  wholeOf(id: string): Sop | undefined {
    return this.drafts.all().get(id)?.sop ?? this.storage.sops().get(id);
  }

  /** Every step, each before its parts, of all that is known whole here: much of it is written again. */
  readonly collection = computed(() =>
    [...new Set([...this.storage.sops().keys(), ...this.drafts.all().keys()])]
      .flatMap((id) => this.wholeOf(id) ?? [])
      .flatMap(allSteps)
      .flatMap((step) => [step, ...componentsOf(step)]),
  );

  constructor() {
    effect(() => {
      const overview = this.overview.data();
      const failure = this.overview.failure();
      untracked(() => {
        this.cdm.setAddress(overview?.cdm_url);
        this.cdm.ws.set(overview !== undefined && !failure);
      });
    });
    // The server behind the farm server may be there again.
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'CDM_SERVER_STATES' && this.overview.failure()) this.overview.again();
      });
  }

  /** The farm does not tell what others have released. */
  refresh(): void {
    if (!this.question.isWaiting()) this.question.again();
  }

  textOf(text: SopTextValue | undefined): string {
    return readable(text, this.converters);
  }

  /** Whether the list knows no other version of it. */
  isNewest({ id, creation_date }: SopPreview): boolean {
    const told = this.told().get(id);
    return !told || told.creation_date === creation_date;
  }

  /** Whoever has no connection gets it as the farm has it. */
  worksOffline(id: string): boolean {
    const copy = this.storage.sops().get(id);
    return copy !== undefined && this.storage.has(id) && this.isNewest(copy);
  }

  // --- One of them -----------------------------------------------------------------------------

  /**
   * As it was released last. Nobody tells that somebody has corrected it, so the farm is asked each
   * time. The copy of this device serves when no whole one comes, unless the farm has none any more.
   */
  async get(id: string): Promise<Sop | SopFailure> {
    const copy = await this.storage.get(id);
    if (copy && this.login.getOnlineState() !== 'LOGGED_IN_ONLINE') return this.use(copy);
    const isDemo = isSet(this.config.is_demo_version());
    const timeout = isDemo ? demoPatience : copy && copyPatience;
    const question = Object.assign(getSop(id), timeout && { timeout });
    // Who wants it waits on a page of its own, and can leave that.
    const answer = await this.ask(question, { loading: '' });
    // The next farm, or user, must not find it among his own.
    if (answer.state === 'aborted') return this.failureOf(answer);
    const sop = this.take(answer);
    if (isSop(sop)) {
      if (this.told().has(id)) this.tell(sop);
      return this.use(sop);
    }
    const isGone = answer.state === 'done' && !answer.data.sop_preview;
    if (copy && !isGone) return this.use(copy);
    if (copy) this.storage.remove(id);
    return sop;
  }

  /** The list has it in this version from now on. */
  private tell(sop: Sop): void {
    this.told.update((known) => new Map(known).set(sop.id, previewOf(sop)));
  }

  private use(sop: Sop): Sop {
    this.storage.save(sop);
    void this.pictures.fetchAll(sop);
    return sop;
  }

  private take(answer: Answer<SopAnswer>): Sop | SopFailure {
    this.cdm.ws.set(answer.state === 'done');
    if (answer.state !== 'done') return this.failureOf(answer);
    const { sop_preview, parts } = answer.data;
    const sop = sop_preview && toSop(parts, sop_preview);
    if (!sop || parts.length === 0) return { text: 'cannot_get_sop', code: 404 };
    return isSop(sop) ? sop : { text: 'missing_properties' };
  }

  /** Somebody who is no developer learns no more than that something went wrong. */
  errorInView({ text, code }: SopFailure): void {
    const isKnown = code || this.permissions.isSopDeveloper();
    this.error_in_view.set({ text: isKnown ? text : 'unexpected_error', code });
  }

  /** In the words for the classes of web errors, or who does not answer. */
  private failureOf(answer: Answer): SopFailure {
    const status = answer.state === 'refused' ? intOf(answer.reply.http_status_code) : undefined;
    const silent = this.wsHandler.getSilentServer();
    const isSilent = answer.state !== 'refused';
    if (!status && silent) return { text: missingServers[silent].what, code: 504, isSilent };
    if (answer.state === 'timeout') return { text: 'sop_server_missing', code: 504, isSilent };
    if (!status || status < 300) return { text: 'unexpected_error', isSilent };
    const text =
      status < 400 ? '3xx_http_error' : status < 500 ? '4xx_http_error' : '5xx_http_error';
    return { text, code: status };
  }

  // --- Writing ---------------------------------------------------------------------------------

  private readonly author = () => ({
    creator_id: this.dataHandler.user_id,
    creator_farm_id: this.login.getFarmId(),
  });

  /** Which one was released last in this window, until somebody looks for another. */
  readonly released = linkedSignal<unknown, string | undefined>({
    source: () => [this.search(), this.selected_products()],
    computation: () => undefined,
  });

  /** Nobody has changed it yet: it goes with this window. */
  private begun?: SopDraft;

  /**
   * Opens the editor with an empty one, or with the farm's own copy of another. It becomes a draft with
   * the first change.
   */
  createSOP(source?: Sop): SopDraft {
    const author = this.author();
    const section = this.converters.getLabel('sop_steps');
    const sop = source ? copySop(source, author) : begunSop(author, section);
    this.begun = { sop };
    this.service.edit(sop.id);
    return this.begun;
  }

  /** With what the editor begins: the draft, else the newest version. */
  async draftOf(id: string): Promise<SopDraft | SopFailure> {
    const draft = await this.drafts.get(id);
    if (draft) return draft;
    if (this.begun?.sop.id === id) return this.begun;
    const sop = await this.get(id);
    if (!isSop(sop)) return sop;
    return { sop, base: sop.creation_date };
  }

  /** On what the draft builds, where this device still has it. */
  originOf({ sop, base }: SopDraft): Sop | undefined {
    if (this.begun?.sop.id === sop.id) return this.begun.sop;
    const copy = this.storage.sops().get(sop.id);
    return copy?.creation_date === base ? copy : undefined;
  }

  /** A document of the maker or of another farm is never changed, only copied. */
  isOwn(sop: SopPreview): boolean {
    return String(sop.creator_farm_id) === String(this.login.getFarmId());
  }

  /**
   * Sends what differs from the server's version. Somebody else may have released one since this
   * draft was begun: `mayOverwrite` asks.
   */
  async save(
    { sop, base }: SopDraft,
    mayOverwrite: () => Promise<boolean>,
  ): Promise<'saved' | 'kept' | SopFailure> {
    if (isSet(this.config.is_demo_version())) {
      this.config.openModal({ type: 'info_dialog', content: 'demo_saves_nothing' });
      return 'kept';
    }
    const before = await this.ask(getSop(sop.id), { tellSilence: false });
    if (before.state !== 'done') return this.refusal(before);
    const { sop_preview, parts } = before.data;
    const known = [base, sop.creation_date];
    const isOutdated = sop_preview !== undefined && !known.includes(sop_preview.creation_date);
    if (isOutdated && !(await mayOverwrite())) return 'kept';

    const creation_date = Math.round(Date.now() / 1000);
    // The server releases what comes to it as a draft.
    const written = { state: 'edit' as const, creation_date };
    const released = Object.assign({}, sop, this.author(), written);
    // It may arrive although no answer does: the draft knows its own version again.
    await this.drafts.keep({ sop: released, base: sop_preview?.creation_date });
    const packet = sopToSendPacket(released);
    const changes = Object.assign(packet, { parts: changedParts(packet.parts, parts) });
    const answer = await this.ask(saveSop(changes), { tellSilence: false });
    if (answer.state !== 'done') return this.refusal(answer);
    await this.release(Object.assign(released, { state: 'released' as const }));
    return 'saved';
  }

  private refusal(answer: Answer): SopFailure | 'kept' {
    if (answer.state === 'aborted') return 'kept';
    this.cdm.ws.set(false);
    return this.failureOf(answer);
  }

  private async release(sop: Sop): Promise<void> {
    this.storage.save(sop);
    this.tell(sop);
    this.released.set(sop.id);
    await this.drop(sop.id);
  }

  /** The released version is on show again; of one that never was there is nothing left. */
  discard(id: string): void {
    void this.drop(id);
    this.overview.again();
  }

  private async drop(id: string): Promise<void> {
    if (this.begun?.sop.id === id) this.begun = undefined;
    if (await this.drafts.drop(id)) return;
    this.config.openModal({ type: 'info_dialog', header: 'caution', content: 'sop_not_deleted' });
  }
}

/**
 * Each manual that is told takes the place of the known one with its id: in a list always, else only
 * with another date. Those that are not told stay.
 */
function withNews(known: Known, overview?: SopOverview): Known {
  const isNews = ({ id, creation_date }: SopPreview) =>
    overview?.isList || known.get(id)?.creation_date !== creation_date;
  const news = overview?.sops.filter(isNews) ?? [];
  return new Map([...known, ...news.map((sop) => [sop.id, sop] as const)]);
}
