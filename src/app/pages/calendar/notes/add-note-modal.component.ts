import {
  afterNextRender,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { setCalendarNote } from '../../../areas/calendar/calendar-commands';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { TimeSelection } from '../../../controls/pickers/ov-timepicker-mobile.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf, type ModalBody, type ModalRequest } from '../../../core/window/dialogs';
import { once } from '../../../core/editing/once';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { injectAsk } from '../../../core/transport/ask';
import { isSet } from '../../../core/values';
import { LayerDirective } from '../../../shell/layer.directive';
import { timeOnDay } from './note-time';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** For the day that begins at this local midnight, in Unix seconds. */
    'app-add-note-modal': Dialog<{ day: { day_start_timestamp: number } }>;
  }
}

/** The dialog "app-add-note-modal": a new note for a day. It first asks for the time. */
@Component({
  selector: 'app-add-note-modal',
  imports: [DialogButtonsComponent, IconComponent, LabelPipe],
  template: `
    <h2 tabindex="-1">
      {{ 'new_note' | label }}
      <small>{{ date() }}</small>
    </h2>
    <div class="fields">
      <div>
        <strong id="note-time">{{ 'time' | label }}</strong>
        <button
          type="button"
          id="note-time-button"
          class="time"
          aria-labelledby="note-time note-time-button"
          (click)="openTimeModal()"
        >
          {{ getSelectedTime() }}<app-icon name="clock" />
        </button>
      </div>
      <label>
        <strong>{{ 'single_note' | label }}</strong>
        <textarea #text rows="4" [value]="note()" (input)="note.set(text.value)"></textarea>
      </label>
    </div>
    <app-dialog-buttons
      ok="save"
      wait="saving"
      [blocked]="blocked()"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  styleUrl: './notes.css',
  host: { class: 'dialog' },
})
export class AddNoteModalComponent implements ModalBody<'app-add-note-modal'> {
  readonly settings = input.required<ModalRequest<'app-add-note-modal'>>();
  readonly close = output<undefined>();

  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly layer = inject(LayerDirective, { optional: true });

  private readonly text = viewChild.required<ElementRef<HTMLElement>>('text');
  protected readonly note = signal('');
  private readonly time = signal<TimeSelection | undefined>(undefined);
  protected readonly date = computed(() =>
    this.converters.calcDateTime(this.settings().day.day_start_timestamp, 'date'),
  );
  /** Why it cannot be saved yet. */
  protected readonly blocked = computed(() => {
    if (isSet(this.config.is_demo_version())) return this.converters.getLabel('demo_saves_nothing');
    return (!this.note().trim() || !this.time()) && this.converters.getLabel('note_needs');
  });

  constructor() {
    registerEntries({
      hasChanges: () => this.note() !== '',
      drop: () => this.note.set(''),
    });
    afterNextRender(() => void this.openTimeModal());
  }

  /** Whoever cancels the choice has none. */
  protected async openTimeModal(): Promise<void> {
    const type = 'ov_timepicker_mobile';
    this.time.set(await answerOf(this.config, { type, max_screen_size: false, ...this.time() }));
    if (this.time()) this.layer?.takeFocus(this.text().nativeElement);
  }

  protected getSelectedTime(): string {
    const time = this.time();
    return time ? `${time.time_hour}:${time.time_minute}` : '-';
  }

  /** The text stays until the note is saved. */
  protected readonly saveModal = once(async (): Promise<void> => {
    const time = this.time();
    if (this.blocked() || !time) return;
    const day = this.settings().day.day_start_timestamp;
    const moment = timeOnDay(day, Number(time.time_hour), Number(time.time_minute));
    const command = setCalendarNote(moment, this.note());
    const answer = await this.ask(command, { tellRefusal: 'note_not_saved' });
    if (answer.state !== 'done') return;
    this.note.set('');
    this.close.emit(undefined);
  });
}
