import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { Sop, SopAction } from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { SopTextPipe } from '../../../areas/instructions/sop-texts';
import { isSop } from '../../../areas/instructions/sop-tree';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { RangeSliderComponent } from '../../../controls/slider/range-slider.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LoadingComponent } from '../../../shell/card/loading.component';
import {
  answer,
  cardsOf,
  courseOf,
  markersOf,
  reachable,
  type Course,
  type CourseStep,
} from './course';
import { HelpDirective } from './help.directive';
import { SopGestureDirective } from './sop-gesture.directive';
import { SopLeaveComponent } from './sop-leave.component';
import { SopViewStepComponent } from './sop-view-step.component';
import { SopCardDirective, SopTrackDirective } from './track';
import { sections, sliderHint } from './walk';

/** Below this the steps lie side by side. */
const breakpoint = 768;
/** Milliseconds in which a second tap is the same wet thumb: nobody has read yet what is under it. */
const bounce = 600;

/**
 * Leads a worker through one work instruction, step by step. What his answers change is changed for
 * him alone. In the preview everything is in view, and buttons do nothing.
 */
@Component({
  selector: 'sop-view',
  imports: [
    HelpDirective,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    LoadingComponent,
    RangeSliderComponent,
    SopCardDirective,
    SopGestureDirective,
    SopLeaveComponent,
    SopTextPipe,
    SopTrackDirective,
    SopViewStepComponent,
  ],
  templateUrl: './sop-view.component.html',
  styleUrls: ['./track.css', './sop-view.component.css'],
  host: { '[class.page]': '!preview()' },
})
export class SopViewComponent {
  /** Which one is to be fetched. */
  readonly id = input<string>();
  /** Or the document itself, as somebody writes it. */
  readonly sop = input<Sop>();
  readonly preview = input(false);
  /** In the preview: as on a phone, or not. */
  readonly mobile = input<boolean>();

  protected readonly service = inject(SopService);
  private readonly config = inject(Config);
  private readonly destroyed = inject(DestroyRef);
  private readonly library = inject(SopLibrary);
  private readonly textOf = this.library.textOf.bind(this.library);
  private readonly track = viewChild(SopTrackDirective);
  private readonly leaving = viewChild.required(SopLeaveComponent);

  readonly is_mobile_view = computed(() => this.mobile() ?? this.config.inner_width() < breakpoint);
  private readonly fetched = signal<Sop | undefined>(undefined);
  private readonly manual = computed(() => this.sop() ?? this.fetched());
  private readonly newest = linkedSignal(this.fetched);
  /** Somebody has corrected it since, and this device has it so. */
  protected readonly isCorrected = computed(
    () => this.newest()?.creation_date !== this.fetched()?.creation_date,
  );
  /** The list knows a version that this device lacks. */
  private readonly isMissed = computed(() => {
    const sop = this.newest();
    return sop !== undefined && !this.library.isNewest(sop);
  });
  /** Without a connection the list may know of a version that cannot be had. */
  protected readonly isOutdated = computed(() => {
    const sop = this.fetched();
    return this.isCorrected() || (sop !== undefined && !this.library.isNewest(sop));
  });
  /** Another language does not take the worker's answers back. */
  private readonly course = linkedSignal<Course>(() => {
    const manual = this.manual();
    return manual ? untracked(() => courseOf(manual, this.textOf)) : [];
  });
  protected readonly isReady = computed(() => this.course().length > 0);
  protected readonly groups = computed(() => {
    const shown = this.preview() ? this.course() : reachable(this.course());
    return shown.filter(({ steps }) => steps.length > 0);
  });
  private readonly cards = computed(() => cardsOf(this.groups()));
  /** Also those that still wait for an answer. */
  readonly unfolded_steps = computed(() => cardsOf(this.course()));

  readonly currentPosition = computed(() => this.track()?.position() ?? 0);
  readonly getCurrentStep = computed(() => this.cards()[this.currentPosition()]);
  readonly getCurrentGroup = computed(() => {
    const step = this.getCurrentStep();
    return this.groups().find(({ steps }) => step && steps.includes(step));
  });

  protected readonly isDragged = signal(false);
  /** What has opened the manual was one, too. */
  private lastTap = performance.now();
  /** The closing step is in view. */
  protected readonly isAtEnd = computed(() => {
    const last = this.unfolded_steps().at(-1)?.key;
    return (
      this.track()
        ?.cards()
        .some((card) => card.key() === last && card.visible()) === true
    );
  });

  protected readonly help = computed(() =>
    this.preview() ? undefined : this.service.help_state(),
  );
  protected readonly showsSliderHint = computed(() => {
    const step = this.getCurrentStep();
    // The last card has no way on that could be explained.
    const hasNoMore = step !== undefined && !this.hasMore(step);
    const state = this.help();
    return state === sliderHint || (state === sections.length - 1 && hasNoMore);
  });

  readonly getNames = computed(() => {
    const cards = this.track()?.cards() ?? [];
    return this.unfolded_steps().map(({ step }, at) => {
      const text = this.textOf(step.title);
      const card = this.preview() ? undefined : cards[at];
      return card ? { text, visited: card.visited() } : { text };
    });
  });
  readonly getMarker = computed(() => markersOf(this.course()));

  constructor() {
    effect(() => {
      const id = this.id();
      if (id && !this.sop()) void untracked(() => this.load(id));
    });
    // Nobody tells that it was corrected, but the list knows, and is asked for each minute.
    effect(() => {
      this.config.minute();
      untracked(() => this.fetched() && this.library.refresh());
    });
    // One that cannot be had now is asked for again.
    effect(() => {
      this.config.minute();
      if (this.isMissed()) untracked(() => void this.fetchNewest());
    });
    effect(() => {
      const isArrival = this.isAtEnd() && !this.isDragged();
      const mayLeave = !this.preview() && !this.is_mobile_view();
      if (isArrival && mayLeave) untracked(() => this.leaving().showLeave());
    });
    // Whoever has opened it with the keyboard goes on with the arrow keys.
    effect(() => {
      if (!this.track() || this.preview()) return;
      untracked(() => this.goTo(this.getCurrentStep(), { isQuick: true, takesFocus: true }));
    });
    // Turned, a phone shows the same step.
    effect(() => {
      this.is_mobile_view();
      untracked(() => this.goTo(this.getCurrentStep(), { isQuick: true }));
    });
  }

  private async load(id: string): Promise<void> {
    const sop = await this.library.get(id);
    // Whoever did not wait for it reads another one by now.
    if (this.destroyed.destroyed || id !== this.id()) return;
    if (isSop(sop) && sop.groups.length > 0) {
      this.fetched.set(sop);
      return;
    }
    this.service.navigate('');
    // Some have a beginning and an end, and nothing between them.
    this.library.errorInView(isSop(sop) ? { text: 'missing_properties', code: 404 } : sop);
  }

  private async fetchNewest(): Promise<void> {
    const sop = this.fetched();
    if (!sop) return;
    const newest = await this.library.get(sop.id);
    if (isSop(newest) && sop === this.fetched()) this.newest.set(newest);
  }

  /** From its beginning: whatever is done already may have been corrected, too. */
  protected openNewest(): void {
    const id = this.id();
    if (!id) return;
    this.lastTap = performance.now();
    this.fetched.set(undefined);
    void this.load(id);
  }

  private goTo(step: CourseStep | undefined, options?: Parameters<SopTrackDirective['goTo']>[1]) {
    this.track()?.goTo(step?.key, options);
  }

  /** What cannot be reached yet is the last that can. */
  setCurrentPosition(index: number): void {
    const cards = this.cards();
    const isQuick = this.isDragged() || this.preview();
    this.goTo(cards[index] ?? cards.at(-1), { isQuick });
  }

  /** On a phone one swipes on from the last one, too: back to the list. */
  protected hasMore(card: CourseStep): boolean {
    if (card.isPending && !this.preview()) return false;
    return this.is_mobile_view() || card !== this.unfolded_steps().at(-1);
  }

  private isBounce(): boolean {
    const now = performance.now();
    if (now - this.lastTap < bounce) return true;
    this.lastTap = now;
    return false;
  }

  protected goOn(card: CourseStep): void {
    if (!this.preview() && this.isBounce()) return;
    const next = this.cards()[this.cards().indexOf(card) + 1];
    if (next) this.goTo(next);
    else if (!this.preview()) this.leaving().showLeave();
  }

  protected execute(card: CourseStep, action?: SopAction): void {
    const manual = this.manual();
    if (this.preview() || !manual || this.isBounce()) return;
    const { course, next } = answer(this.course(), card.key, action, manual, this.textOf);
    this.course.set(course);
    this.goTo(next, { takesFocus: true });
  }
}
