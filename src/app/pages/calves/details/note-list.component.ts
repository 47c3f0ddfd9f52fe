import { Component, inject, input } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import type { CalfNote } from '../../../areas/calves/calf-commands';
import { LabelPipe } from '../../../core/format/label.pipe';

/** What people wrote about a calf, with who and when. */
@Component({
  selector: 'app-note-list',
  imports: [LabelPipe],
  template: `
    <ul class="rows">
      @for (note of notes(); track $index) {
        <li>
          <p>{{ note.text }}</p>
          <small>
            {{ note.user }}, {{ converters.calcDateTime(note.time, 'shortdateshorttime') }}
          </small>
        </li>
      } @empty {
        <li>{{ 'no_data_available' | label }}</li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
    li {
      padding: var(--space-12) 0;
    }
    p {
      white-space: pre-line;
      max-width: var(--reading-width);
    }
    small {
      color: var(--text-soft);
    }
  `,
})
export class NoteListComponent {
  readonly notes = input.required<readonly CalfNote[]>();

  protected readonly converters = inject(Converters);
}
