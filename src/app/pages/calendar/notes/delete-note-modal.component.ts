import { Component, computed, inject, input, output, type OnInit } from '@angular/core';
import { deleteCalendarNote, type CalendarEvent } from '../../../areas/calendar/calendar-commands';
import { CalendarService } from '../../../areas/calendar/calendar-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { injectSameRecord } from '../../../core/editing/same-record';
import { Converters } from '../../../core/format/converters';
import { injectAsk } from '../../../core/transport/ask';
import { focusTitle } from '../../../widgets/panel-focus';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    'app-delete-note-modal': Dialog<{ note: CalendarEvent }>;
  }
}

/** The dialog "app-delete-note-modal": shows a note, and deletes it. */
@Component({
  selector: 'app-delete-note-modal',
  imports: [DialogButtonsComponent, IconComponent, LabelPipe, WaitButtonComponent],
  template: `
    @let note = settings().note;
    <h2 tabindex="-1">{{ 'single_note' | label }}</h2>
    <div class="fields">
      <div>
        <strong>{{ 'moment' | label }}</strong>
        {{ converters.calcDateTime(note.start_timestamp, 'datetime') }}
      </div>
      <div>
        <strong>{{ 'single_note' | label }}</strong>
        <p>{{ note.text }}</p>
      </div>
    </div>
    <app-dialog-buttons ok="ok" cancel="" (confirmed)="close.emit(undefined)">
      <button
        type="button"
        class="button danger"
        appWait=""
        [disabled]="!command()"
        (click)="deleteNote()"
      >
        <app-icon name="trash" />{{ 'delete' | label }}
      </button>
    </app-dialog-buttons>
  `,
  styleUrl: './notes.css',
  host: { class: 'dialog' },
})
export class DeleteNoteModalComponent implements ModalBody<'app-delete-note-modal'>, OnInit {
  readonly settings = input.required<ModalRequest<'app-delete-note-modal'>>();
  readonly close = output<undefined>();

  private readonly ask = injectAsk();
  private readonly calendar = inject(CalendarService);
  private readonly sameRecord = injectSameRecord();
  private isSame?: () => Promise<boolean>;
  protected readonly converters = inject(Converters);
  protected readonly command = computed(() => deleteCalendarNote(this.settings().note));

  constructor() {
    // The first button deletes: pressing Enter once more must not.
    focusTitle();
  }

  ngOnInit(): void {
    const { note } = this.settings();
    this.isSame = this.sameRecord(note.text ?? '', () => this.calendar.present(note)?.text);
  }

  protected async deleteNote(): Promise<void> {
    const command = this.command();
    if (!command) return;
    if (await this.isSame?.()) {
      const answer = await this.ask(command, { tellRefusal: 'note_not_deleted' });
      if (answer.state !== 'done') return;
    }
    this.close.emit(undefined);
  }
}
