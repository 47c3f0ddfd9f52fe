import { Component, inject, input, signal } from '@angular/core';
import { getNotes, setNote, type AnyCalfAddress } from '../../../areas/calves/calf-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { LoginService } from '../../../core/session/login-service';
import { registerEntries } from '../../../core/editing/section-entries';
import { DataHandler } from '../../../core/store/data-handler';
import type { Calf } from '../../../core/store/records';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { NoteListComponent } from './note-list.component';

/** The notes about a calf on its feeder, and the way to write another. */
@Component({
  selector: 'app-notes',
  imports: [IconComponent, LabelPipe, NoAnswerComponent, NoteListComponent],
  template: `
    <button type="button" class="button" [disabled]="config.is_demo_version()" (click)="newNote()">
      <app-icon name="plus" />
      {{ 'new_note' | label }}
    </button>
    <app-no-answer [to]="notes" [rows]="2" />
    @if (notes.data(); as notes) {
      <app-note-list [notes]="notes" />
    }
  `,
  styles: ':host { display: block; }',
})
export class NotesComponent {
  readonly calf = input.required<AnyCalfAddress & Pick<Calf, 'CALF_number'>>();

  protected readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly ask = injectAsk();
  protected readonly notes = injectAsked(() => getNotes(this.calf()), {
    told: { EVENT_NOTE: 'again' },
  });

  /** On its way to the feeder, and in no field any more. */
  private readonly unsent = signal('');

  constructor() {
    registerEntries({ hasChanges: () => this.unsent() !== '', drop: () => this.unsent.set('') });
  }

  /** What was typed comes back into the dialog when it could not be saved. */
  protected async newNote(text_input = ''): Promise<void> {
    const result = await answerOf(this.config, {
      type: 'text_input',
      header: 'new_note',
      text_input,
      text_input_description: 'note_about_calf',
      text_input_value: this.calf().CALF_number,
      has_lines: true,
      cancel_button: 'cancel',
      ok_button: 'ok',
    });
    if (result?.text_input) await this.sendNewNote(result.text_input);
  }

  private async sendNewNote(text: string): Promise<void> {
    this.unsent.set(text);
    const user = { user_name: this.login.getUserName(), user_id: this.dataHandler.getUserId() };
    const command = setNote(this.calf(), user, text);
    const answer = await this.ask(command);
    this.unsent.set('');
    if (answer.state === 'done') return;
    void this.newNote(text);
    if (answer.state !== 'refused') return;
    const isGone = !this.dataHandler.getCalvesListIso()[this.calf().CALF_iso ?? ''];
    // Above the text that comes back.
    this.config.openModal({
      type: 'info_dialog',
      header: 'note_not_saved',
      content: isGone ? 'calf_is_gone' : undefined,
      refusal: isGone ? undefined : { message: command.message, word: answer.word },
    });
  }
}
