import { Component, input, output } from '@angular/core';
import { faHashtag } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { EarTagEntry } from './ear-tag-entry';

/** Where the ear tag of the calf that is judged stands, and can be typed. */
@Component({
  selector: 'app-ear-tag-field',
  imports: [IconComponent, LabelPipe],
  template: `
    @let isUnknown = entry().isTyped() && !entry().lifeId();
    <label
      [class.chosen]="!entry().isTyped() && entry().lifeId()"
      [class.valid]="entry().isTyped() && entry().lifeId()"
      [class.invalid]="isUnknown"
    >
      <app-icon [name]="tagIcon" />
      <input
        #tag
        autocomplete="off"
        autocapitalize="characters"
        spellcheck="false"
        enterkeyhint="done"
        [attr.aria-label]="'lom' | label"
        [attr.aria-invalid]="isUnknown || null"
        [placeholder]="'lom' | label"
        [value]="entry().text()"
        (input)="type(tag)"
        (keydown.enter)="tag.blur()"
      />
    </label>
    @if (isUnknown && entry().text()) {
      <span class="fault" role="status">
        <app-icon name="warning" />{{ 'ear_tag_invalid' | label }}
      </span>
    }
  `,
  styleUrl: './ear-tag-field.component.css',
})
export class EarTagFieldComponent {
  readonly entry = input.required<EarTagEntry>();
  readonly typed = output();

  protected readonly tagIcon = faHashtag;

  protected type(field: HTMLInputElement): void {
    this.entry().type(field);
    this.typed.emit();
  }
}
