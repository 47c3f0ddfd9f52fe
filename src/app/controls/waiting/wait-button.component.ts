import { Component, computed, effect, ElementRef, inject, input, signal } from '@angular/core';
import { Config } from '../../core/app/config';
import type { LoadingWord } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { Converters } from '../../core/format/converters';

/** What these words tell of is over. */
const ends = new Set<LoadingWord>(['', 'SUCCESS', 'TIMEOUT', 'OFFLINE']);
/** A wait that begins later than so many ms after the press is another one's. */
const ownWait = 1000;
/** So many ms after a press another one is that of the same thumb, even if the answer was quicker. */
const doublePress = 400;

/**
 * A button whose press asks the server something. From 300 ms on it turns a ring and says what it
 * does, until the answer is there; the page needs to do nothing for it. Pressed twice, it asks once.
 */
@Component({
  selector: 'button[appWait]',
  template: `
    <span class="own"><ng-content /></span>
    @if (isWaiting()) {
      <span class="wait"><span class="ring"></span>{{ text() }}</span>
    }
  `,
  styleUrl: './wait-button.component.css',
  host: {
    '[class.waiting]': 'isWaiting()',
    '[attr.data-wait]': 'text()',
    '[attr.aria-disabled]': 'isLocked() || null',
  },
})
export class WaitButtonComponent {
  /** Label key of what the button does while it waits, such as "Logging in …"; "" for the ring alone. */
  readonly appWait = input.required<LabelKey | ''>();

  private readonly converters = inject(Converters);
  protected readonly text = computed(() => {
    const key = this.appWait();
    return key && this.converters.getLabel(key);
  });
  protected readonly isWaiting = signal(false);
  private readonly isPressed = signal(false);
  protected readonly isLocked = computed(() => this.isWaiting() || this.isPressed());
  private readonly config = inject(Config);
  private pressed = -ownWait;

  constructor() {
    // Before those of the page.
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener(
      'click',
      (event) => this.press(event),
      { capture: true },
    );
    let wasOver = true;
    effect(() => {
      const isOver = ends.has(this.config.loadingscreen().state);
      const isOwn = wasOver && performance.now() - this.pressed < ownWait;
      if (isOver) this.isWaiting.set(false);
      else if (isOwn) this.isWaiting.set(true);
      wasOver = isOver;
    });
  }

  private press(event: Event): void {
    if (this.isLocked()) return event.stopImmediatePropagation();
    this.pressed = performance.now();
    this.isPressed.set(true);
    setTimeout(() => this.isPressed.set(false), doublePress);
  }
}
