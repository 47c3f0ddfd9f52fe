import { Component, computed, inject, input, output, signal } from '@angular/core';
import { newAction } from '../../../../areas/instructions/sop-births';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import {
  SopActionType,
  type Sop,
  type SopInteraction,
  type SopQuestion,
} from '../../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../../areas/instructions/sop-texts';
import { stepsOf } from '../../../../areas/instructions/sop-tree';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { OvSelectPpComponent } from '../../../../controls/select/ov-select-pp.component';
import { SelectButtonComponent } from '../../../../controls/select/select-button.component';
import { Config } from '../../../../core/app/config';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf, type SelectItem } from '../../../../core/window/dialogs';
import { interactionButtonClasses, lookOf } from '../../sop-answers';
import { SopInputComponent } from '../text/sop-input.component';
import { actionWords } from './actions';
import { ends, nameOf, withTarget, type End } from './targets';

/**
 * One answer of a question: its words, its colour, what it does, and where it leads.
 *
 *     <sop-edit-interaction [interaction]="answer" [owner]="question" [sop]="sop" (changed)="…" (delete)="…" />
 */
@Component({
  selector: 'sop-edit-interaction',
  imports: [
    IconButtonComponent,
    LabelPipe,
    OvSelectPpComponent,
    SelectButtonComponent,
    SopInputComponent,
    SopTextPipe,
  ],
  template: `
    @let words = (interaction().text | sopText) || ('choose' | label);
    <sop-input
      [label]="'answer' | label"
      [placeholder]="'answer' | label"
      [input]="interaction().text"
      (inputChange)="change({ text: $event })"
    />
    <app-ov-select-pp
      headline="action"
      [obj_array]="actions()"
      [selected_object]="action()"
      (selected_item_output)="changeAction($event.key)"
    />
    <button
      type="button"
      class="button bare"
      appIconButton="trash"
      [text]="('delete' | label) + ': ' + words"
      (click)="delete.emit()"
    ></button>
    <div class="way">
      @for (end of ends(); track end) {
        @let target = targetOf(end);
        <app-select-button
          [label]="end | label"
          [items]="[target]"
          [selected]="target"
          [allow_one_value]="true"
          (press)="choose(end)"
        />
      }
      <button
        type="button"
        class="button preview"
        [class]="lookOf(interaction())"
        [title]="'appearance' | label"
        [attr.aria-label]="('appearance' | label) + ': ' + words"
        [attr.aria-expanded]="showsLooks()"
        (click)="showsLooks.set(!showsLooks())"
      >
        {{ words }}
      </button>
    </div>
    @if (showsLooks()) {
      <div class="looks" role="group" [attr.aria-label]="'appearance' | label">
        @for (offer of looks; track offer.class) {
          <button
            type="button"
            class="button"
            [class]="offer.look"
            [attr.aria-label]="offer.label | label"
            [attr.aria-pressed]="offer.look === lookOf(interaction())"
            (click)="change({ class: offer.class }); showsLooks.set(false)"
          >
            {{ words }}
          </button>
        }
      </div>
    }
  `,
  styleUrl: './sop-edit-interaction.component.css',
})
export class SopEditInteractionComponent {
  readonly interaction = input.required<SopInteraction>();
  /** The question to which it belongs. */
  readonly owner = input.required<SopQuestion>();
  readonly sop = input.required<Sop>();

  readonly changed = output<SopInteraction>();
  readonly delete = output();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly library = inject(SopLibrary);

  protected readonly lookOf = lookOf;
  protected readonly looks = interactionButtonClasses;
  protected readonly showsLooks = signal(false);

  protected readonly actions = computed(() =>
    Object.values(SopActionType).map((key) => ({
      key,
      value: this.converters.getLabel(actionWords[key].label),
      detail: this.converters.getLabel(actionWords[key].detail),
    })),
  );
  protected readonly action = computed((): Partial<SelectItem> => {
    const type = this.interaction().action?.type;
    const none = { key: '', value: this.converters.getLabel('action') };
    return this.actions().find(({ key }) => key === type) ?? none;
  });
  protected readonly ends = computed(() => {
    const { action } = this.interaction();
    return ends.filter((end) => action && end in newAction(action.type));
  });

  protected change(change: Partial<SopInteraction>): void {
    this.changed.emit({ ...this.interaction(), ...change });
  }

  /** Whoever confirms what he has keeps where it leads. */
  protected changeAction(type: SopActionType): void {
    if (type !== this.interaction().action?.type) this.change({ action: newAction(type) });
  }

  /** By its name. What has been deleted since is to be chosen again. */
  protected targetOf(end: End): { key: string; value: string } {
    const id = this.interaction().action?.[end];
    const parts = this.sop().groups.flatMap((group) => [group, ...stepsOf(group)]);
    const part = parts.find((part) => id && part.id === id);
    const name = part && nameOf(part, (text) => this.library.textOf(text));
    return { key: id ?? '', value: name ?? this.converters.getLabel('choose') };
  }

  protected async choose(end: End): Promise<void> {
    const { action } = this.interaction();
    if (!action) return;
    const asked = { sop: this.sop(), owner: this.owner(), action };
    const id = await answerOf(this.config, { type: 'sop-target', ...asked, end });
    if (id) this.change({ action: withTarget(this.sop(), action, end, id) });
  }
}
