/** The session with the display of the chosen machine: when it begins, ends and is given up. */
import {
  computed,
  DestroyRef,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { requestDisplay, type DisplayTokens } from '../../areas/displays/display-commands';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { injectAsk } from '../../core/transport/ask';
import type { Failure, Question } from '../../core/transport/asked';
import { isSet } from '../../core/values';

/** Milliseconds. Whoever looks through his machines passes those between. */
const choicePause = 500;
const lossPause = 1000;
/** After so many the connection is not worth another try. */
const mostLosses = 5;

export class DisplaySession implements Question {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);
  readonly tokens = signal<DisplayTokens | undefined>(undefined);
  readonly failure = signal<Failure | undefined>(undefined);
  /** The user gave it up, or the connection has broken too often. */
  readonly end = signal<'aborted' | 'broken' | undefined>(undefined);
  readonly isWaiting = computed(() => !this.failure() && !this.end());
  readonly hasData = computed(() => false);
  readonly asOf = computed(() => undefined);
  readonly messages = computed(() => [requestDisplay(this.mac() ?? '').message]);

  /** Lists of machines repeat all day: only another machine, or one that comes back, is news. */
  private readonly mac = computed(() =>
    isSet(this.config.is_demo_version()) ? undefined : this.connected(),
  );
  private readonly losses = linkedSignal({
    // Computed, as each renewed login tells the same farm again.
    source: computed(() => (this.countsAll() ? String(this.login.getFarmId()) : this.mac())),
    computation: () => 0,
  });
  /** Worth a word while the next connection is made. */
  readonly isUnsteady = computed(() => this.losses() > 1);
  private attempt = new AbortController();

  /**
   * `connected`: the machine that is meant, while it is there. `countsAll`: the losses of one machine
   * count for the next as well.
   */
  constructor(
    private readonly connected: () => string | undefined,
    private readonly countsAll: () => boolean,
  ) {
    effect(() => {
      this.mac();
      untracked(() => void this.open(choicePause));
    });
    // What failed for want of a server is worth another try once it is back.
    effect(() => {
      const isBack = this.login.getOnlineState() === 'LOGGED_IN_ONLINE';
      const failure = untracked(this.failure);
      if (isBack && failure && failure.state !== 'refused') untracked(() => this.again());
    });
    inject(DestroyRef).onDestroy(() => this.attempt.abort());
  }

  again(): void {
    this.losses.set(0);
    void this.open(0);
  }

  /** Both connections of a session may tell it. */
  lost(): void {
    if (!this.tokens()) return;
    this.losses.update((losses) => losses + 1);
    if (this.losses() < mostLosses) return void this.open(lossPause + choicePause);
    this.tokens.set(undefined);
    this.end.set('broken');
  }

  private async open(pause: number): Promise<void> {
    this.attempt.abort();
    const { signal } = (this.attempt = new AbortController());
    this.tokens.set(undefined);
    this.failure.set(undefined);
    this.end.set(undefined);
    await new Promise((resolve) => setTimeout(resolve, pause));
    const mac = this.mac();
    if (signal.aborted || mac === undefined) return;
    const answer = await this.ask(requestDisplay(mac), { signal, tellSilence: false });
    if (signal.aborted) return;
    if (answer.state === 'done') this.tokens.set(answer.data);
    else if (answer.state === 'aborted') this.end.set('aborted');
    else this.failure.set(answer);
  }
}
