import { Component, computed, DestroyRef, effect, inject, input, signal } from '@angular/core';
import { VncDvxDemoService, VncPjDemoService } from '../../areas/displays/display-demos';
import { DemoRelay } from '../../areas/displays/demo-relay';
import { darkLeds } from '../../areas/displays/display-keys';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { Config } from '../../core/app/config';
import { injectCountdown } from '../../core/app/countdown';
import { PLATFORM } from '../../core/app/platform-token';
import { writeDuration } from '../../core/format/dates';
import { LabelPipe } from '../../core/format/label.pipe';
import { demoLanguages } from '../../core/format/languages';
import { DataHandler } from '../../core/store/data-handler';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { LanguageFlagsComponent } from '../../shell/language-flags.component';
import { TerminalComponent } from './terminal.component';

/** Seconds for which a display may be tried. */
const validity = 600;
/** Milliseconds until the next connection, after one that has worked and one that has not. */
const [shortPause, longPause] = [200, 2000];

/** The relay's own words, whatever the app speaks. */
const taken = {
  de: 'Die maximale Anzahl gleichzeitiger Verbindungen ist erreicht – bitte versuchen Sie es zu einem späteren Zeitpunkt erneut.',
  en: 'The maximum number of simultaneous connections has been reached – please try again later.',
};

/** The display of a feeder or a scale that people try without a farm, until the time is over. */
@Component({
  selector: 'app-display-demo',
  imports: [EmptyComponent, IconComponent, LabelPipe, LanguageFlagsComponent, TerminalComponent],
  template: `
    @if (!url()) {
      <app-empty icon="unlinked" missing="no_remote_access" why="no_remote_access_why" />
    } @else if (!language()) {
      <app-language-flags [codes]="languages()" (chosen)="choose($event)" />
    } @else {
      <app-terminal
        [isScale]="isScale()"
        [url]="url()"
        [token]="relay()?.token() ?? ''"
        [leds]="relay()?.leds() ?? dark"
        [isWaiting]="!relay()?.lack() && !hasFailed()"
        (lost)="connectAgain($event)"
      >
        @if (relay()?.lack() === 'silent') {
          <app-empty icon="unlinked" role="status" missing="display_demo_silent">
            <button type="button" class="button" (click)="connect()">
              {{ 'try_again' | label }}
            </button>
          </app-empty>
        } @else if (relay()?.lack() || hasFailed()) {
          <app-icon name="warning" />
          <p role="status">{{ takenWords() }}</p>
        }
      </app-terminal>
    }
  `,
  styles: `
    app-language-flags {
      display: block;
      max-width: 800px;
      margin-inline: auto;
    }
    app-icon {
      font-size: 28px;
    }
  `,
})
export class DisplayDemoComponent {
  readonly isScale = input(false);

  private readonly build = inject(BUILD_SETTINGS);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly destroyed = inject(DestroyRef);
  private readonly feederDemo = inject(VncDvxDemoService);
  private readonly scaleDemo = inject(VncPjDemoService);
  private readonly sockets = inject(PLATFORM).sockets;

  protected readonly url = computed(() =>
    this.isScale() ? this.build.scale_demo_url : this.build.feeder_demo_url,
  );
  /** Scales do not speak Turkish. */
  protected readonly languages = computed(() =>
    demoLanguages.filter((code) => !this.isScale() || code !== 'tr'),
  );
  protected readonly language = signal('');
  protected readonly relay = signal<DemoRelay | undefined>(undefined);
  /** The last connection to the display has not come about. */
  protected readonly hasFailed = signal(false);
  protected readonly takenWords = computed(() => taken[this.language() === 'de' ? 'de' : 'en']);
  protected readonly dark = darkLeds;
  private retry?: ReturnType<typeof setTimeout>;
  private readonly countdown = injectCountdown(() => {
    this.tellTime(0);
    void this.config.navigate('/app-login-dialog');
  });

  constructor() {
    effect(() => {
      const seconds = this.countdown.left();
      if (seconds !== undefined) this.tellTime(seconds);
    });
    this.destroyed.onDestroy(() => this.destroy());
  }

  /** Also when the user logs out. */
  destroy(): void {
    this.countdown.stop();
    this.disconnect();
  }

  /** The texts of the app follow. Only a scale waits for them. */
  protected async choose(language: string): Promise<void> {
    const texts = this.dataHandler.loadTranslations(language);
    if (this.isScale()) await texts;
    if (this.destroyed.destroyed) return;
    if (this.isScale()) this.dataHandler.setVncPjDemoComponent(this);
    else this.dataHandler.setVncDvxDemoComponent(this);
    this.language.set(language);
    this.connect();
  }

  /** The time begins with each connection, not when the relay lends the display. */
  protected connect(): void {
    this.disconnect();
    const [sockets, url, language] = [this.sockets, this.url(), this.language()];
    this.relay.set(new DemoRelay({ sockets, url, language, lost: () => this.connectAgain(true) }));
    const isEndless = this.isScale()
      ? this.scaleDemo.scalora_no_timeout()
      : this.feederDemo.drovik_no_timeout();
    if (!isEndless) this.countdown.start(validity);
  }

  protected connectAgain(wasLive: boolean): void {
    this.hasFailed.set(!wasLive);
    this.disconnect();
    this.retry = setTimeout(() => this.connect(), wasLive ? shortPause : longPause);
  }

  private disconnect(): void {
    clearTimeout(this.retry);
    this.relay()?.close();
    this.relay.set(undefined);
  }

  /** For the header. */
  private tellTime(seconds: number): void {
    const demo = this.isScale() ? this.scaleDemo : this.feederDemo;
    demo.time_left.set(writeDuration(seconds, true).replace(/^0/, ''));
  }
}
