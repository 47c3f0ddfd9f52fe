import { Component, computed, inject, input, output } from '@angular/core';
import { takeOver } from '../../../../areas/instructions/sop-births';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import type { SopText, SopTextValue } from '../../../../areas/instructions/sop-records';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { PermissionsService } from '../../../../core/session/permissions-service';
import { hasContent, writtenIn, type Completed } from './completion';
import { DuplicateDirective } from './duplicate.directive';

/**
 * The field for every title and text of a work instruction. It grows with what is written.
 *
 *     <sop-input [label]="'title' | label" [input]="sop.title" (inputChange)="change({ title: $event })" />
 *
 * With `textarea` the text may have several lines. A field that is told which step or part it belongs
 * to completes what was written before; whoever takes that over gets all that is in it, as the next
 * version of his own step or part:
 *
 *     <sop-input … [duplicate]="step" (duplicateChange)="replace($event)" />
 */
@Component({
  selector: 'sop-input',
  imports: [DuplicateDirective, LabelPipe],
  template: `
    <div class="room" [attr.data-text]="completion.preview() ?? shown()">
      <textarea
        #field
        #completion="completion"
        rows="1"
        [attr.aria-label]="label()"
        [value]="shown()"
        [placeholder]="placeholder()"
        [disabled]="disabled()"
        [duplicate]="duplicate()"
        (accepted)="take($event)"
        (input)="write(field.value)"
        (keydown.enter)="textarea() || $event.preventDefault()"
      ></textarea>
    </div>
    @let suggestions = completion.suggestions();
    @if (suggestions[0]; as first) {
      <!-- The field keeps the focus. -->
      <div class="offer" role="status" (mousedown)="$event.preventDefault()">
        <button type="button" tabindex="-1" (click)="completion.accept(first)">
          <kbd>↵</kbd>{{ first.text }}
        </button>
        @if (suggestions.length > 1) {
          <kbd>↑</kbd><kbd>↓</kbd>
        }
      </div>
    }
    @if (permissions.isSopDeveloper()) {
      <label>
        {{ 'label' | label }}
        <input
          #key
          [value]="labelKey()"
          [disabled]="disabled()"
          (input)="inputChange.emit(labelled(key.value))"
        />
      </label>
    }
  `,
  styleUrl: './sop-input.component.css',
})
export class SopInputComponent<Part extends Completed = Completed> {
  readonly input = input<SopTextValue>();
  /** What it is for, for readers of the screen. */
  readonly label = input.required<string>();
  readonly textarea = input(false);
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly duplicate = input<Part>();

  readonly inputChange = output<SopText>();
  readonly duplicateChange = output<Part>();

  private readonly library = inject(SopLibrary);
  protected readonly permissions = inject(PermissionsService);

  protected readonly shown = computed(() => this.library.textOf(this.input()));
  protected readonly labelKey = computed(() => {
    const input = this.input();
    return typeof input === 'object' ? input.label : '';
  });

  /** The author's own words replace a label. */
  protected write(text: string): void {
    const line = this.textarea() ? text : text.replace(/\s*\n\s*/g, ' ');
    this.inputChange.emit({ label: '', text: line });
  }

  protected labelled(label: string): SopText {
    return { label, text: this.library.textOf({ label }) };
  }

  /** Into what has content already only the words are taken. */
  protected take(earlier: Completed): void {
    const part = this.duplicate();
    if (part && !hasContent(part)) this.duplicateChange.emit(takeOver(part, earlier));
    else this.write(this.library.textOf(writtenIn(earlier)));
  }
}
