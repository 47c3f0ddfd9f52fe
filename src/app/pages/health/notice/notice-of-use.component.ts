import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { Converters } from '../../../core/format/converters';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    'app-health-scorer-notice-of-use': Dialog<
      {
        /** Unix seconds at which the user agreed, when he has. */
        accepted?: number;
      },
      boolean
    >;
  }
}

/** The terms under which the health check may be used, to be accepted or denied, or read again. */
@Component({
  selector: 'app-health-scorer-notice-of-use',
  imports: [DialogButtonsComponent, LabelPipe],
  template: `
    <h2>{{ 'notice_of_use' | label }}</h2>
    <div class="scroll" tabindex="0">
      <p>{{ 'healthscorer_notice_of_use_1' | label }}</p>
      <p>{{ 'healthscorer_notice_of_use_2' | label }}</p>
    </div>
    @if (date(); as date) {
      <app-dialog-buttons cancel="close" (cancelled)="close.emit(undefined)">
        <span>{{ 'accepted' | label }}: {{ date }}</span>
      </app-dialog-buttons>
    } @else {
      <app-dialog-buttons cancel="" ok="accept" (confirmed)="close.emit(true)">
        <button type="button" class="button danger" (click)="close.emit(false)">
          {{ 'deny' | label }}
        </button>
      </app-dialog-buttons>
    }
  `,
  styles: `
    .scroll {
      display: grid;
      gap: var(--space-16);
      padding: var(--space-4) var(--space-16) var(--space-16);
    }
    /* The two answers stand at the two ends. */
    span,
    .danger {
      margin-inline-end: auto;
    }
    span {
      align-self: center;
    }
  `,
  host: { class: 'dialog' },
})
export class NoticeOfUseComponent implements ModalBody<'app-health-scorer-notice-of-use'> {
  readonly settings = input.required<ModalRequest<'app-health-scorer-notice-of-use'>>();
  readonly close = output<boolean | undefined>();

  private readonly converters = inject(Converters);
  protected readonly date = computed(() => {
    const { accepted } = this.settings();
    return accepted && this.converters.calcDateTime(accepted, 'date');
  });
}
