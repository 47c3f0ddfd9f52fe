import { Component, effect, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  getNotes,
  setNote,
  type AnyCalfAddress,
  type CalfNote,
} from '../../../areas/calves/calf-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { LoginService } from '../../../core/app/login-service';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import type { Calf } from '../../../core/store/records';
import { injectAsk } from '../../../core/transport/ask';
import { NoteListComponent } from './note-list.component';

/** The notes about a calf on its feeder, and the way to write another. */
@Component({
  selector: 'app-notes',
  imports: [IconComponent, NoteListComponent],
  template: `
    <button type="button" class="button" [disabled]="config.is_demo_version()" (click)="newNote()">
      <app-icon name="plus" />
      {{ converters.getLabel('new_note') }}
    </button>
    @if (notes(); as notes) {
      <app-note-list [notes]="notes" />
    } @else {
      <p>{{ converters.getLabel('no_data') }}</p>
    }
  `,
  styles: ':host { display: block; }',
})
export class NotesComponent {
  readonly calf = input.required<AnyCalfAddress & Pick<Calf, 'CALF_number'>>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly ask = injectAsk();
  protected readonly notes = signal<readonly CalfNote[] | undefined>(undefined);
  private isPending = false;
  /** A note came while the list was on its way, perhaps without it. */
  private isOutdated = false;

  constructor() {
    effect(() => void this.load(this.calf()));
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'EVENT_NOTE') void this.load(this.calf());
      });
  }

  private async load(calf: AnyCalfAddress): Promise<void> {
    this.isOutdated = this.isPending;
    if (this.isPending) return;
    this.isPending = true;
    const answer = await this.ask(getNotes(calf), { loading: '' });
    this.isPending = false;
    if (answer.state === 'done' && calf.CALF_iso === this.calf().CALF_iso) {
      this.notes.set(answer.data);
    }
    if (this.isOutdated) await this.load(this.calf());
  }

  /** What was typed comes back into the dialog when it could not be saved. */
  protected newNote(text_input = ''): void {
    this.config.openModal({
      type: 'text_input',
      header: 'new_note',
      text_input,
      text_input_description: 'note_about_calf',
      text_input_value: this.calf().CALF_number,
      has_lines: true,
      cancel_button: 'cancel',
      ok_button: 'ok',
      callback: (result) => {
        if (result?.text_input) void this.sendNewNote(result.text_input);
      },
    });
  }

  private async sendNewNote(text: string): Promise<void> {
    const user = { user_name: this.login.getUserName(), user_id: this.dataHandler.getUserId() };
    const { state } = await this.ask(setNote(this.calf(), user, text));
    if (state === 'done') return;
    this.newNote(text);
    // Above the text that comes back.
    if (state === 'refused') {
      this.config.openModal({
        type: 'info_dialog',
        header: 'caution',
        content: 'request_refused',
      });
    }
  }
}
