import { Component, computed, inject, linkedSignal, model, output, signal } from '@angular/core';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { SopText, SopTextValue } from '../../../areas/instructions/sop-records';
import { firstOfEach } from '../../../areas/instructions/sop-tree';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { SelectListComponent } from '../../../controls/select/select-list.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { SelectItem } from '../../../core/window/dialogs';
import { SopInputComponent } from './text/sop-input.component';

const empty: SopText = { label: '', text: '' };

/** The words by which a manual is found: chosen among those that others have, or typed anew. */
@Component({
  selector: 'app-sop-tags',
  imports: [
    DialogButtonsComponent,
    IconButtonComponent,
    LabelPipe,
    SelectListComponent,
    SopInputComponent,
  ],
  template: `
    <h2>{{ 'tags' | label }}</h2>
    @if (rows().length > 0) {
      <app-select-list
        [items]="rows()"
        [isMarked]="isSelected"
        [boxes]="true"
        (pick)="setTag(String($event.key))"
      />
    }
    <div class="new">
      #
      <sop-input
        [label]="'new_tag' | label"
        [placeholder]="'new_tag' | label"
        [input]="new_tag()"
        (inputChange)="new_tag.set($event)"
        (keydown.enter)="$event.preventDefault(); addTag()"
      />
      <button
        type="button"
        class="button"
        appIconButton="plus"
        label="add_tag"
        (click)="addTag()"
      ></button>
      <p role="status">{{ isTaken() ? ('tag_already_exists' | label) : '' }}</p>
    </div>
    <app-dialog-buttons ok="close" cancel="" (confirmed)="leave()" />
  `,
  styles: `
    .new {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-8);
      padding: var(--space-12) var(--space-16);
    }
    sop-input {
      flex: 1;
    }
    p {
      flex: 1 0 100%;
    }
    p:empty {
      display: none;
    }
  `,
  host: { class: 'dialog', '(document:keydown.escape)': 'leave()' },
})
export class SopTagsComponent {
  readonly selected = model.required<readonly SopTextValue[]>();
  readonly close = output();

  protected readonly String = String;
  private readonly library = inject(SopLibrary);
  private readonly textOf = (tag: SopTextValue) => this.library.textOf(tag);

  /** What is not chosen any more can be chosen again. */
  private readonly tags = linkedSignal<readonly SopTextValue[], readonly SopTextValue[]>({
    source: () => [...this.library.tags(), ...this.selected()],
    computation: (tags, before) => firstOfEach([...(before?.value ?? []), ...tags], this.textOf),
  });
  protected readonly rows = computed((): SelectItem[] =>
    this.tags().map((tag) => ({ key: this.textOf(tag), value: `#${this.textOf(tag)}` })),
  );
  protected readonly isSelected = ({ key }: SelectItem) =>
    this.selected().some((tag) => this.textOf(tag) === key);

  protected readonly new_tag = signal(empty);
  protected readonly isTaken = signal(false);

  protected setTag(text: string): void {
    const others = this.selected().filter((tag) => this.textOf(tag) !== text);
    const isNew = others.length === this.selected().length;
    const tag = this.tags().find((tag) => this.textOf(tag) === text) ?? { label: '', text };
    this.selected.set(isNew ? [...others, tag] : others);
  }

  /** One that there is already is only chosen. */
  protected addTag(): void {
    const text = this.textOf(this.new_tag()).trim();
    if (!text) return;
    this.isTaken.set(this.rows().some(({ key }) => key === text));
    if (!this.isSelected({ key: text, value: text })) this.setTag(text);
    this.new_tag.set(empty);
  }

  protected leave(): void {
    this.addTag();
    this.close.emit();
  }
}
