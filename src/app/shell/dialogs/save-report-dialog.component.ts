import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { StateComponent } from '../../controls/state/state.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import type { SavedPart } from '../../core/editing/save-report';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { addresseeName } from '../../core/store/addressee';
import { DevicesService } from '../../core/store/devices-service';
import { outcomes, reasonOf } from './save-outcomes';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Opened by `reportSave`. */
    save_report: Dialog<{ header: LabelKey; content?: LabelKey; parts: readonly SavedPart[] }>;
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
  private readonly devices = inject(DevicesService);
  protected readonly rows = computed(() =>
    this.settings()
      .parts.map((part) => ({
        name: part.name,
        why: [this.machineOf(part), reasonOf(part, this.converters)].filter(Boolean).join(': '),
        ...outcomes[part.answer.state],
      }))
      .sort((one, other) => one.rank - other.rank),
  );
  protected readonly isUncertain = computed(() =>
    this.settings().parts.some(
      ({ answer }) =>
        answer.state === 'aborted' || (answer.state === 'timeout' && !answer.isMissing),
    ),
  );

  /** Who has refused a part or not answered, unless its name or the page's own reason says enough. */
  private machineOf({ name, answer, why }: SavedPart): string | undefined {
    if (!('message' in answer) || why) return undefined;
    const label = (key: LabelKey) => this.converters.getLabel(key);
    const machine = addresseeName(answer.message, this.devices, label);
    return name.includes(machine) ? undefined : machine;
  }
}
