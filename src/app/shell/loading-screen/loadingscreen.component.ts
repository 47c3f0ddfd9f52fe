import type { ElementRef } from '@angular/core';
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { addresseeName } from '../../core/store/addressee';
import { DevicesService } from '../../core/store/devices-service';
import type { LoadingWord } from '../../core/window/dialogs';
import {
  missingServers,
  silenceOf,
  type Missing,
  type Silence,
} from '../../core/transport/missing-server';
import type { Token } from '../../core/transport/protocol';
import { RegistrationCodeComponent } from './registration-code.component';
import { TractorComponent } from './tractor.component';
import { viewOf } from './views';

/** Longer than most requests take: their text would only flash. */
const patience = 2000;

/**
 * Covers the whole window while the app is busy, and tells what came of it when it failed. Input is
 * blocked from the first moment; the cover itself becomes visible only when the wait is long.
 */
@Component({
  selector: 'app-loadingscreen',
  imports: [LabelPipe, RegistrationCodeComponent, TractorComponent],
  templateUrl: './loadingscreen.component.html',
  styleUrl: './loadingscreen.component.css',
  host: { '(keydown.escape)': 'escape()' },
})
export class LoadingscreenComponent {
  readonly state = input.required<LoadingWord>();
  readonly token = input<Token>();
  readonly progress_bar_current = input(0);
  readonly progress_bar_max = input(0);
  readonly registration_id = input<string>();
  readonly timer = input<string>();
  /** Who did not answer, when the wait has failed. */
  readonly missing = input<Missing>();
  readonly unanswered = input<Silence>();
  /** The token of a request given up, or nothing when a failure was read. */
  readonly closeModal = output<Token | undefined>();

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  protected readonly view = computed(() => viewOf(this.state()));
  protected readonly silence = computed(() => {
    const [missing, unanswered] = [this.missing(), this.unanswered()];
    if (this.view()?.button !== 'ok' || !missing) return undefined;
    if (!unanswered) return missingServers[missing];
    const label = (key: LabelKey) => this.converters.getLabel(key);
    const name = addresseeName(unanswered.message, this.devices, label);
    return silenceOf(missing, unanswered, this.state() === 'TIMEOUT', name);
  });
  protected readonly isRevealed = signal(false);
  private readonly button = viewChild<ElementRef<HTMLElement>>('button');

  constructor() {
    effect((onCleanup) => {
      this.isRevealed.set(this.state() !== 'LOADING');
      if (this.state() !== 'LOADING') return;
      const timer = setTimeout(() => this.isRevealed.set(true), patience);
      onCleanup(() => clearTimeout(timer));
    });
    afterRenderEffect(() => this.focusButton());
  }

  /**
   * A failure is confirmed with Enter; a wait must not be ended by it, as one may still be typing.
   * While the cover is invisible this does nothing, and it is tried again afterwards.
   */
  protected focusButton(): void {
    if (this.view()?.button === 'ok') this.button()?.nativeElement.focus();
  }

  /** Also of a step back. Nobody gives up what he cannot see yet. */
  protected escape(): void {
    const button = this.button()?.nativeElement;
    button?.focus();
    if (button && button === document.activeElement) this.press();
  }

  protected press(): void {
    this.closeModal.emit(this.view()?.button === 'abort' ? this.token() : undefined);
  }
}
