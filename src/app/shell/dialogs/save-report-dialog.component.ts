import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { StateComponent } from '../../controls/state/state.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import type { SavedPart } from '../../core/editing/save-report';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { outcomes, reasonOf } from './save-outcomes';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Opened by `reportSave`. */
    save_report: Dialog<{ header: LabelKey; parts: readonly SavedPart[] }>;
  }
}

/** The dialog "save_report": part by part, what the machine has and what it has not. */
@Component({
  selector: 'app-save-report-dialog',
  imports: [DialogButtonsComponent, LabelPipe, StateComponent],
  templateUrl: './save-report-dialog.component.html',
  styles: `
    p {
      padding: var(--space-16);
      border-top: 1px solid var(--line);
    }
    .why {
      display: block;
    }
  `,
  host: { class: 'dialog' },
})
export class SaveReportDialogComponent implements ModalBody<'save_report'> {
  readonly settings = input.required<ModalRequest<'save_report'>>();
  readonly close = output<undefined>();

  private readonly converters = inject(Converters);
  protected readonly rows = computed(() =>
    this.settings()
      .parts.map((part) => ({
        name: part.name,
        why: reasonOf(part, this.converters),
        ...outcomes[part.answer.state],
      }))
      .sort((one, other) => one.rank - other.rank),
  );
  protected readonly isUncertain = computed(() =>
    this.settings().parts.some(
      ({ answer: { state } }) => state === 'timeout' || state === 'aborted',
    ),
  );
}
