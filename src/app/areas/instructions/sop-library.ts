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
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk, type Answer } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';
import { intOf, isSet } from '../../core/values';
import { CdmService } from './cdm-service';
import { copySop, newSop } from './sop-births';
import { getSop, getSopOverview, saveSop, type SopAnswer, type SopOverview } from './sop-commands';
import { SopDrafts } from './sop-drafts';
import { SopPictures } from './sop-pictures';
import type { Sop, SopPreview, SopTextValue } from './sop-records';
import { SopService } from './sop-service';
import { SopStorage } from './sop-storage';
import { readable } from './sop-texts';
import { changedParts, isSop, previewOf, sliceInToParts, toSop } from './sop-tree';

/** Why one of them cannot be had. */
export interface SopFailure {
  readonly text: LabelKey;
  /** As of web pages; none when nobody answered. */
  readonly code?: number;
}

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

  /** What the page must tell, until somebody has closed it. */
  readonly error_in_view = signal<SopFailure | undefined>(undefined);
  /** The list is narrowed by them, also when somebody comes back to it. */
  readonly search = signal('');
  readonly selected_products = signal<readonly string[]>([]);

  // --- The list --------------------------------------------------------------------------------

  private readonly overview = injectAsked(() =>
    this.permissions.getUserAccess('access', 'sop') ? getSopOverview() : undefined,
  );
  /** How the loading goes, for `<app-no-answer>`. */
  readonly question: Question = this.overview;

  private readonly told = linkedSignal<{ farm: unknown; overview?: SopOverview }, Known>({
    source: () => ({ farm: this.login.getFarmId(), overview: this.overview.data() }),
    computation: ({ farm, overview }, before) =>
      withNews(before && before.source.farm === farm ? before.value : new Map(), overview),
  });

  /** Drafts stand in the place of what they are to replace; without a list there is what was read here. */
  readonly sops = computed((): Known => {
    const told = this.told().size > 0 ? this.told() : this.storage.sops();
    return new Map([...told, ...[...this.drafts.all()].map(([id, { sop }]) => [id, sop] as const)]);
  });

  /** Of each text once. */
  readonly tags = computed((): readonly SopTextValue[] => {
    const tags = [...this.sops().values()].flatMap((sop) => sop.tags ?? []);
    return [...new Map(tags.toReversed().map((tag) => [this.textOf(tag), tag])).values()].reverse();
  });

  /** Where its steps are known here, the search looks into them too. */
  wholeOf(id: string): Sop | undefined {
    return this.drafts.all().get(id)?.sop ?? this.storage.sops().get(id);
  }

  constructor() {
    effect(() => {
      const overview = this.overview.data();
      const failure = this.overview.failure();
      untracked(() => {
        if (overview) this.cdm.setAddress(overview.cdm_url);
        this.cdm.ws.set(overview !== undefined && !failure);
      });
    });
  }

  textOf(text: SopTextValue | undefined): string {
    return readable(text, this.converters);
  }

  // --- One of them -----------------------------------------------------------------------------

  /**
   * As it was released last. The copy of this device serves as long as the list tells of no newer
   * version, and when nobody answers.
   */
  async get(id: string): Promise<Sop | SopFailure> {
    const copy = await this.storage.get(id);
    const told = this.told().get(id)?.creation_date;
    const isNewest = told === undefined || told === copy?.creation_date;
    const isOnline = this.login.getOnlineState() === 'LOGGED_IN_ONLINE';
    if (copy && (isNewest || !isOnline)) return this.use(copy);
    const answer = await this.ask(getSop(id), { tellSilence: false });
    const sop = this.take(answer);
    return isSop(sop) ? this.use(sop) : copy ? this.use(copy) : sop;
  }

  private use(sop: Sop): Sop {
    this.storage.save(sop);
    void this.pictures.fetchAll(sop);
    return sop;
  }

  private take(answer: Answer<SopAnswer>): Sop | SopFailure {
    this.cdm.ws.set(answer.state === 'done');
    if (answer.state !== 'done') return failureOf(answer);
    const { sop_preview, parts } = answer.data;
    const sop = sop_preview && toSop(parts, sop_preview);
    if (!sop || parts.length === 0) return { text: 'cannot_get_sop', code: 404 };
    return isSop(sop) ? sop : { text: 'missing_properties' };
  }

  /** Somebody who is no developer learns no more than that something went wrong. */
  errorInView({ text, code }: SopFailure): void {
    const isKnown = code || this.permissions.isDeveloper();
    this.error_in_view.set({ text: isKnown ? text : 'unexpected_error', code });
  }

  // --- Writing ---------------------------------------------------------------------------------

  private readonly author = () => ({
    creator_id: this.dataHandler.user_id,
    creator_farm_id: this.login.getFarmId(),
  });

  /** An empty one, or the farm's own copy of another. It becomes a draft with the first change. */
  createSOP(sop?: Sop): Sop {
    return sop ? copySop(sop, this.author()) : newSop(this.author());
  }

  /** A document of the maker or of another farm is never changed. */
  isOwn(sop: SopPreview): boolean {
    return String(sop.creator_farm_id) === String(this.login.getFarmId());
  }

  /**
   * Sends what differs from the server's version. Somebody else may have released one since this
   * draft was begun: `mayOverwrite` asks.
   */
  async save(
    { sop, base }: { sop: Sop; base?: number },
    mayOverwrite: () => Promise<boolean>,
  ): Promise<'saved' | 'kept' | SopFailure> {
    const before = await this.ask(getSop(sop.id), { tellSilence: false });
    if (before.state !== 'done') return this.refusal(before);
    const { sop_preview, parts } = before.data;
    const isOutdated = sop_preview !== undefined && sop_preview.creation_date !== base;
    if (isOutdated && !(await mayOverwrite())) return 'kept';
    // The demo has no server that could take it.
    if (isSet(this.config.is_demo_version())) return 'kept';

    const released = Object.assign({}, sop, { creation_date: Math.round(Date.now() / 1000) });
    const packet = {
      sop_preview: previewOf(released),
      parts: changedParts(sliceInToParts(released), parts),
    };
    const answer = await this.ask(saveSop(packet), { tellSilence: false });
    if (answer.state !== 'done') return this.refusal(answer);
    this.release(Object.assign(released, { state: 'released' as const }));
    return 'saved';
  }

  private refusal(answer: Answer): SopFailure | 'kept' {
    if (answer.state === 'aborted') return 'kept';
    this.cdm.ws.set(false);
    return failureOf(answer);
  }

  private release(sop: Sop): void {
    this.storage.save(sop);
    this.told.update((known) => new Map(known).set(sop.id, previewOf(sop)));
    void this.drafts.drop(sop.id);
  }

  /** The released version is on show again; of one that never was there is nothing left. */
  discard(id: string): void {
    void this.drafts.drop(id);
    this.overview.again();
  }
}

/** A list replaces what is known. Anything else only adds what is not, or is newer. */
function withNews(known: Known, overview?: SopOverview): Known {
  const isNews = ({ id, creation_date }: SopPreview) =>
    overview?.isList || known.get(id)?.creation_date !== creation_date;
  const news = overview?.sops.filter(isNews) ?? [];
  return new Map([...known, ...news.map((sop) => [sop.id, sop] as const)]);
}

/** In the words for the classes of web errors. */
function failureOf(answer: Answer): SopFailure {
  const status = answer.state === 'refused' ? intOf(answer.reply.http_status_code) : undefined;
  if (!status || status < 300) return { text: 'unexpected_error' };
  const text =
    status < 400 ? '3xx_http_error' : status < 500 ? '4xx_http_error' : 'sop_server_missing';
  return { text, code: status };
}
