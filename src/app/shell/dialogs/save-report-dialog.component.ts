import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { StateComponent, type StateKind } from '../../controls/state/state.component';
import type { ModalBody, ModalRequest } from '../../core/app/dialogs';
import type { SavedPart } from '../../core/app/save-report';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { Answer } from '../../core/transport/ask';

/** From what needs the user to what is well. */
const outcomes: Record<Answer['state'], { rank: number; kind: StateKind; word: LabelKey }> = {
  refused: { rank: 0, kind: 'alarm', word: 'save_refused' },
  timeout: { rank: 1, kind: 'warning', word: 'save_unanswered' },
  aborted: { rank: 2, kind: 'warning', word: 'save_stopped' },
  offline: { rank: 3, kind: 'warning', word: 'save_unsent' },
  done: { rank: 4, kind: 'normal', word: 'saved' },
};

/** What a machine says of everything that it does not like. */
const emptyWords = ['', 'ERROR', 'FAILED'];

/** The dialog "save_report": part by part, what the machine has and what it has not. */
@Component({
  selector: 'app-save-report-dialog',
  imports: [DialogButtonsComponent, StateComponent],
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

  protected readonly converters = inject(Converters);
  protected readonly rows = computed(() =>
    this.settings()
      .parts.map((part) => ({
        ...{ name: part.name, why: this.reason(part) },
        ...outcomes[part.answer.state],
      }))
      .sort((one, other) => one.rank - other.rank),
  );
  protected readonly isUncertain = computed(() =>
    this.settings().parts.some(
      ({ answer: { state } }) => state === 'timeout' || state === 'aborted',
    ),
  );

  private reason({ answer, why }: SavedPart): string | undefined {
    if (answer.state !== 'refused') return undefined;
    if (why) return why;
    if (emptyWords.includes(answer.word)) return this.converters.getLabel('refused_without_reason');
    return this.converters.getExtLabel('refused_with_word', answer.word);
  }
}
