/**
 * The manual that somebody writes, whichever editor shows it: beside its preview, or on a phone. What is
 * not released lies on the device as a draft, which is a few seconds old at most.
 */
import {
  ApplicationRef,
  computed,
  effect,
  inject,
  Injectable,
  signal,
  untracked,
} from '@angular/core';
import { SopDrafts, type SopDraft } from '../../../areas/instructions/sop-drafts';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { Sop, SopFailure, SopStep } from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { stepsOf } from '../../../areas/instructions/sop-tree';
import { Config } from '../../../core/app/config';
import { once } from '../../../core/editing/once';
import { Converters } from '../../../core/format/converters';
import { answerOf } from '../../../core/window/dialogs';
import { hasContent } from './text/completion';
import { prepared, readsLike } from './writing';

/** Milliseconds between two writings of the draft. */
const pause = 2000;

@Injectable()
export class Manuscript {
  private readonly app = inject(ApplicationRef);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly drafts = inject(SopDrafts);
  private readonly library = inject(SopLibrary);
  private readonly service = inject(SopService);

  private readonly draft = signal<SopDraft | undefined>(undefined);
  readonly sop = computed(() => this.draft()?.sop);
  /** The farm has a version of it. */
  readonly isReleased = computed(() => this.draft()?.base !== undefined);
  /** Something is not released. A look at a manual makes no draft. */
  readonly isDraft = computed(() => this.drafts.all().has(this.sop()?.id ?? ''));
  /** The device has room for the draft. */
  readonly isStored = signal(true);
  readonly isSaving = signal(false);
  /** The step at which its author is, by its id: another editor goes on there. */
  readonly place = signal<string | undefined>(undefined);

  /** With what the writing began, where that is known. */
  private origin?: Sop;
  /** As the device had it last, from whichever window. */
  private stored?: SopDraft;
  private timer?: ReturnType<typeof setTimeout>;
  private isBehind = false;

  constructor() {
    // Its author may go on in another window.
    effect(() => {
      const draft = this.drafts.all().get(this.sop()?.id ?? '');
      if (this.isBehind || draft === this.stored) return;
      this.stored = draft;
      untracked(() => (draft ? this.draft.set(draft) : this.follow()));
    });
  }

  /** Whatever it was before, this one is written now. */
  async open(id: string): Promise<void> {
    if (this.sop()?.id === id) return;
    this.flush();
    await this.load(id);
  }

  private async load(id: string): Promise<void> {
    this.stored = undefined;
    this.draft.set(undefined);
    const draft = await this.library.draftOf(id);
    // Whoever did not wait for it reads or writes another one by now.
    if (!this.service.isEdited(id)) return;
    if (!('sop' in draft)) {
      this.service.navigate('');
      this.library.errorInView(draft);
    } else if (this.library.isOwn(draft.sop)) {
      this.begin(draft);
    } else {
      this.library.createSOP(draft.sop);
    }
  }

  private begin(draft: SopDraft): void {
    const sop = prepared(draft.sop);
    const origin = this.library.originOf(draft);
    this.origin = origin === draft.sop ? sop : origin && prepared(origin);
    this.draft.set({ sop, base: draft.base });
  }

  /** What was given up, taken back or released in another window must not come back from here. */
  private follow(): void {
    const draft = this.draft();
    if (!draft || this.isAsBegun(draft)) return;
    if (draft.base === undefined) this.service.navigate('');
    else void this.load(draft.sop.id);
  }

  private isAsBegun({ sop }: SopDraft): boolean {
    const textOf = this.library.textOf.bind(this.library);
    return this.origin !== undefined && readsLike(sop, this.origin, textOf);
  }

  change(edit: (sop: Sop) => Sop): void {
    const draft = this.draft();
    if (!draft) return;
    this.draft.set({ sop: edit(draft.sop), base: draft.base });
    this.isBehind = true;
    if (!this.timer) this.keep();
    // A slow device hands over several entries at once. Each builds on what the screen shows.
    this.app.tick();
  }

  /** Writes down what the last seconds brought. What was released or given up meanwhile stays so. */
  flush(): void {
    if (this.isBehind && this.isDraft()) this.keep();
  }

  private keep(): void {
    const draft = this.draft();
    if (!draft) return;
    this.isBehind = false;
    clearTimeout(this.timer);
    this.timer = undefined;
    // What was taken back is no draft: the manual follows the farm again.
    if (this.isAsBegun(draft)) {
      if (this.isDraft()) void this.drafts.drop(draft.sop.id);
      return;
    }
    this.timer = setTimeout(() => {
      this.timer = undefined;
      this.flush();
    }, pause);
    void this.drafts.keep(draft).then((isStored) => this.isStored.set(isStored));
    this.stored = this.drafts.all().get(draft.sop.id);
  }

  /** Releases it for the whole farm. */
  readonly save = once(async (): Promise<void> => {
    this.flush();
    const draft = this.draft();
    if (!draft) return;
    const { title, groups } = draft.sop;
    const isWritten = (part: Pick<SopStep, 'title'>) =>
      this.library.textOf(part.title).trim() !== '';
    const steps = groups.flatMap(stepsOf).filter((step) => isWritten(step) || hasContent(step));
    // Nobody could find it, or follow it, and what is released stays.
    if (!isWritten({ title }) || steps.length === 0) {
      this.config.openModal({
        type: 'info_dialog',
        header: 'not_saved',
        content: 'sop_unfinished',
      });
      return;
    }
    this.isSaving.set(true);
    const outcome = await this.library
      .save(draft, () => this.mayOverwrite())
      .finally(() => this.isSaving.set(false));
    if (outcome === 'kept') return;
    if (outcome !== 'saved') this.tell(outcome);
    // Where nobody has answered, the author may try again at once.
    if (outcome === 'saved' || !outcome.isSilent) this.service.navigate('');
  });

  private tell({ text }: SopFailure): void {
    // Who does not answer is no sentence by itself.
    const sentences = ([text, 'sop_stays_draft'] as const).map((key) =>
      this.converters.getLabel(key).replace(/\.?$/, '.'),
    );
    this.config.openModal({
      type: 'info_dialog',
      header: 'not_saved',
      content_no_label: sentences.join(' '),
    });
  }

  private async mayOverwrite(): Promise<boolean> {
    const answer = await answerOf(this.config, {
      type: 'text_dialog',
      header: 'caution',
      content: 'sop_is_newer',
      ok_button: 'overwrite',
      destroys: true,
    });
    return answer !== undefined;
  }

  async discard(): Promise<void> {
    const draft = this.draft();
    if (!draft) return;
    const answer = await answerOf(this.config, {
      type: 'text_dialog',
      header: 'caution',
      content: draft.base === undefined ? 'discard_new_sop' : 'discard_sop',
      ok_button: 'discard_changes',
      destroys: true,
    });
    if (!answer) return;
    this.isBehind = false;
    this.library.discard(draft.sop.id);
    this.service.navigate('');
  }
}
