import { Component, inject, signal } from '@angular/core';
import { Config } from '../../core/app/config';
import { answerOf, type DialogName, type ModalRequest } from '../../core/window/dialogs';
import { reportSave, type SavedPart } from '../../core/editing/save-report';
import { markup } from '../../core/format/markup';

const changes = Array.from({ length: 24 }, (_, day) => markup`<li>Day <b>${day + 1}</b>: 6 l</li>`);

const requests: ModalRequest<DialogName>[] = [
  { type: 'info_dialog', header: 'caution', content: 'file_not_saved' },
  { type: 'text_dialog', header: 'caution', content: 'offline_data', ok_button: 'next' },
  {
    type: 'delete_dialog',
    header_no_label: 'Calf 17',
    content_no_label: markup`Its <b>history</b> goes with it.`,
    ok_button: 'delete',
  },
  { type: 'delete_page_dialog', content: 'delete_page', page: 3 },
  {
    type: 'save_curve_dialog',
    header: 'save',
    ok_button: 'save',
    content_no_label: markup`<ul>${changes}</ul>`,
  },
  { type: 'text_input', header: 'username', text_input: '', text_input_min_length: 3 },
  { type: 'color_picker', header: 'color', selected_color: '#D4EDDA' },
  { type: 'privacy_dialog' },
  { type: 'update_browser' },
];

const reply = {};
const parts: SavedPart[] = [
  { name: 'Calf number', answer: { state: 'done', data: undefined, reply } },
  { name: 'Ear tag', answer: { state: 'refused', word: 'ERROR', reply } },
  { name: 'Feeding group', answer: { state: 'timeout' } },
];

/** The dialogs that belong to no page. */
@Component({
  selector: 'app-dialogs-section',
  template: `
    <h2>Dialogs</h2>
    @for (request of requests; track request.type) {
      <button type="button" class="button" (click)="open(request)">{{ request.type }}</button>
    }
    <button type="button" class="button" (click)="report()">save_report</button>
    <output>{{ result() }}</output>
  `,
  styleUrl: './section.css',
})
export class DialogsSectionComponent {
  private readonly config = inject(Config);
  protected readonly requests = requests;
  protected readonly result = signal('');

  protected async open(request: Omit<ModalRequest<DialogName>, 'callback'>): Promise<void> {
    const result = await answerOf(this.config, request);
    this.result.set(JSON.stringify(result) ?? 'cancelled');
  }

  protected report(): void {
    reportSave(this.config, parts);
  }
}
