import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { colourOf, darkLeds, displayKeys } from '../../areas/displays/display-keys';
import { Terminal } from '../../areas/displays/terminal';
import { StateComponent } from '../../controls/state/state.component';
import { Config } from '../../core/app/config';
import { MissingCode } from '../../core/app/missing-code';
import { PLATFORM } from '../../core/app/platform-token';
import { LabelPipe } from '../../core/format/label.pipe';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { faceOf } from './key-faces';

interface LastPicture {
  readonly picture: string;
  /** Unix seconds. */
  readonly time: number;
}

/**
 * The front panel of a machine: its display, live, and keys that press those of the machine. It is
 * there before the connection is, and keeps the last picture after it. What the page has to say
 * meanwhile is the content, and stands in the display.
 */
@Component({
  selector: 'app-terminal',
  imports: [LabelPipe, StateComponent],
  templateUrl: './terminal.component.html',
  styleUrl: './terminal.component.css',
  // Whoever closes the window in the middle of a press lets go of the key as well.
  host: { '(window:pagehide)': 'terminal()?.close()' },
})
export class TerminalComponent {
  /** A feeder's otherwise. */
  readonly isScale = input(false);
  /** Address of the relay. */
  readonly url = input('');
  /** Address of a picture that takes the place of all connections. */
  readonly still = input<string>();
  /** Opens one connection; none: the panel is dark. */
  readonly token = input('');
  readonly leds = input(darkLeds);
  /** False while the content says why there is no picture. */
  readonly isWaiting = input(true);
  /** The machine knows that a key is coming, and may be told whose. */
  readonly announced = output<void>();
  /** Nobody closed the connection here. True when it had come about. */
  readonly lost = output<boolean>();

  private readonly missing = inject(MissingCode);
  private readonly sockets = inject(PLATFORM).sockets;
  private readonly build = inject(BUILD_SETTINGS);
  private readonly screen = viewChild.required<ElementRef<HTMLElement>>('screen');
  protected readonly terminal = signal<Terminal | undefined>(undefined);
  protected readonly last = signal<LastPicture | undefined>(undefined);

  protected readonly isLive = computed(() => this.terminal()?.isLive() ?? false);
  protected readonly keys = computed(() => {
    const pressed = this.terminal()?.pressed() ?? [];
    return displayKeys.map((key) => {
      const colour = colourOf(key, this.leds());
      const look = pressed.includes(key.keysym) ? `${colour} pressed` : colour;
      return { ...key, face: faceOf(key), look };
    });
  });
  /** Each points to its line of the display. */
  protected readonly lineKeys = computed(() =>
    this.keys().filter(({ column }) => column === 1 || column === 6),
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const { custom_orientation, header_height } = inject(Config);
    afterRenderEffect(() => {
      // On a low window as much of the panel as there is room for; also when the phone was turned,
      // which gives the page another header.
      custom_orientation();
      header_height();
      element.scrollIntoView({ block: 'nearest' });
    });
    afterRenderEffect((onCleanup) => {
      const [vnc_request_token, url] = [this.token(), this.url()];
      if (!vnc_request_token) return;
      const terminal = new Terminal({
        sockets: this.sockets,
        url,
        vnc_request_token,
        password: this.build.display_password,
        target: this.screen().nativeElement,
        announced: () => this.announced.emit(),
        lost: (wasLive) => this.lost.emit(wasLive),
      });
      terminal.open().catch(async () => {
        // Its code could not be fetched. Where that is because there is a newer one, the page goes.
        if (!(await this.missing.reload())) this.lost.emit(false);
      });
      untracked(() => this.terminal.set(terminal));
      onCleanup(() => {
        const picture = terminal.picture();
        if (picture) this.last.set({ picture, time: Math.floor(Date.now() / 1000) });
        terminal.close();
        this.terminal.set(undefined);
      });
    });
  }

  protected press(keysym: number): void {
    void this.terminal()?.press(keysym);
  }
}
