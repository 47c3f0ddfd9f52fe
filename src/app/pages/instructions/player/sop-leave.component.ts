import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { SopService } from '../../../areas/instructions/sop-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { Converters } from '../../../core/format/converters';
import { ModalDirective } from '../../../shell/card/modal.directive';

/** Nothing is lost by leaving: whoever does nothing goes back to the list. */
@Component({
  selector: 'app-sop-leave',
  imports: [DialogButtonsComponent, ModalDirective],
  template: `
    <div *modal="message(); id: 'leave_message'" class="dialog">
      <h2>{{ message() }}</h2>
      <app-dialog-buttons ok="continue" (cancelled)="cancelLeave()" (confirmed)="leave()" />
    </div>
  `,
  host: { '(document:keydown.escape)': 'cancelLeave()' },
})
export class SopLeaveComponent {
  private readonly converters = inject(Converters);
  private readonly service = inject(SopService);
  private readonly seconds = signal(0);
  private countdown?: ReturnType<typeof setInterval>;

  /** Empty while nobody leaves. */
  readonly message = computed(() => {
    const seconds = this.seconds();
    if (seconds === 0) return '';
    return seconds === 1
      ? this.converters.getLabel('leaving_in_a_second')
      : this.converters.getExtLabel('leaving_in_seconds', seconds);
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.countdown));
  }

  showLeave(): void {
    if (this.seconds() > 0) return;
    this.seconds.set(5);
    this.countdown = setInterval(() => {
      if (this.seconds() > 1) this.seconds.update((seconds) => seconds - 1);
      else this.leave();
    }, 1000);
  }

  cancelLeave(): void {
    clearInterval(this.countdown);
    this.seconds.set(0);
  }

  leave(): void {
    this.cancelLeave();
    this.service.navigate('');
  }
}
