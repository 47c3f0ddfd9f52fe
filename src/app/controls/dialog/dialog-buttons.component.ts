import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { WaitButtonComponent } from '../waiting/wait-button.component';

/**
 * The last part of every dialog: first the way back, then the way on. Content, such as a further
 * button, stands before them.
 */
@Component({
  selector: 'app-dialog-buttons',
  imports: [LabelPipe, WaitButtonComponent],
  template: `
    <ng-content />
    @if (reason(); as reason) {
      <p>{{ reason }}</p>
    }
    @if (cancel(); as key) {
      <button type="button" class="button" (click)="cancelled.emit()">
        {{ key | label }}
      </button>
    }
    @if (ok(); as key) {
      <button
        type="button"
        class="button"
        [appWait]="wait()"
        [class]="destroys() ? 'danger' : 'primary'"
        [disabled]="!!blocked()"
        (click)="confirmed.emit()"
      >
        {{ key | label }}
      </button>
    }
  `,
  styles: `
    :host {
      flex: none;
      padding: var(--space-16);
      border-top: 1px solid var(--line);
    }
    p {
      flex: 1 0 100%;
    }
  `,
  host: { class: 'buttons' },
})
export class DialogButtonsComponent {
  /** Label key; an empty one leaves the button out. */
  readonly cancel = input<LabelKey | ''>('cancel');
  /** Label key of the way on. A dialog without one is ended by what its body offers. */
  readonly ok = input<LabelKey>();
  /** Label key of what the way on does while the server has not answered. */
  readonly wait = input<LabelKey | ''>('');
  /** Something is lost on the way on: its text says what. */
  readonly destroys = input(false);
  /** Why there is no way on yet, as a text, or true when the body tells it. */
  readonly blocked = input<string | boolean>(false);
  readonly cancelled = output();
  readonly confirmed = output();

  protected readonly reason = computed(() => {
    const blocked = this.blocked();
    return typeof blocked === 'string' && blocked;
  });

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The reason takes room from the fields: whoever types goes on seeing his own.
    afterRenderEffect({
      read: () => {
        const field = this.reason() && document.activeElement;
        if (!field || !element.parentElement?.contains(field)) return;
        field.scrollIntoView({ block: 'nearest' });
      },
    });
  }
}
