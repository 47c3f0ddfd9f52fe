import {
  afterNextRender,
  computed,
  DestroyRef,
  effect,
  inject,
  Injectable,
  Injector,
  signal,
  untracked,
} from '@angular/core';
import { Config } from '../core/app/config';

/** Px of a phone on its side, and of one whose keyboard is open. */
const low = 480;

const isTextField = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  target.matches('textarea, input:not([readonly], [type=checkbox], [type=radio])');

/** Says when a phone has so little room that what is not needed now must give way to the rows. */
@Injectable({ providedIn: 'root' })
export class PhoneRoom {
  private readonly config = inject(Config);
  private readonly isTyping = signal(false);

  /** It lies on its side, and has its filters again once it stands upright. */
  readonly hidesFilter = signal(false);

  readonly hasKeyboard = computed(
    () => this.isTyping() && this.config.isMobileSize() && this.config.inner_height() < low,
  );

  constructor() {
    const ended = new AbortController();
    inject(DestroyRef).onDestroy(() => ended.abort());
    const look = (target: EventTarget | null) => this.isTyping.set(isTextField(target));
    const { signal } = ended;
    document.addEventListener('focusin', ({ target }) => look(target), { signal });
    document.addEventListener('focusout', ({ relatedTarget }) => look(relatedTarget), { signal });
    this.hideFilterOnSide();
    this.keepFieldInView();
  }

  /** What gives way to the keyboard moves the field that it has been opened for. */
  private keepFieldInView(): void {
    const injector = inject(Injector);
    const read = () => document.activeElement?.scrollIntoView({ block: 'nearest' });
    effect(() => {
      this.config.inner_height();
      if (this.hasKeyboard()) afterNextRender({ read }, { injector });
    });
  }

  /** A phone on its side has no room for filters and rows. Upright it has the filters again. */
  private hideFilterOnSide(): void {
    const { config } = this;
    // By the same measure as the width: the app's area follows the window a moment later.
    const isLow = computed(() => config.orientation_height() < low);
    effect(() => {
      config.orientation_width();
      isLow();
      untracked(() => {
        // An open keyboard makes the window low as well.
        const isOnSide = isLow() && config.custom_orientation() === 'landscape';
        if (isOnSide && !config.hide_filter() && !this.isTyping()) {
          config.hide_filter.set(true);
          this.hidesFilter.set(true);
        } else if (!isOnSide && this.hidesFilter()) {
          config.hide_filter.set(false);
          this.hidesFilter.set(false);
        }
      });
    });
  }
}
