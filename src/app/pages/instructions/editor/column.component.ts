import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
} from '@angular/core';
import { newGroup, newQuestion, newStep } from '../../../areas/instructions/sop-births';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { Sop, SopGroup, SopStep } from '../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../areas/instructions/sop-texts';
import { openingSteps, stepsOf } from '../../../areas/instructions/sop-tree';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { Manuscript } from './manuscript';
import { injectMoving } from './moving';
import { SopPlaceComponent } from './place.component';
import { SopStepCardComponent } from './step-card.component';
import { SopInputComponent } from './text/sop-input.component';
import { removeGroup, replaceGroup, swapped } from './writing';

/** The manual as its author writes it on a laptop: its sections and steps under one another. */
@Component({
  selector: 'app-sop-column',
  imports: [
    IconComponent,
    LabelPipe,
    SopInputComponent,
    SopPlaceComponent,
    SopStepCardComponent,
    SopTextPipe,
  ],
  templateUrl: './column.component.html',
  styleUrl: './column.component.css',
  host: { '(scroll)': 'look()', '(focusin)': 'look()' },
})
export class SopColumnComponent {
  readonly sop = input.required<Sop>();

  private readonly config = inject(Config);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly library = inject(SopLibrary);
  private readonly manuscript = inject(Manuscript);
  private readonly moving = injectMoving();

  /** Of important warnings a step is made that nobody writes. */
  protected readonly hasWarnings = computed(() => {
    const sop = this.sop();
    return openingSteps(sop, (text) => this.library.textOf(text)).length > sop.initial.length;
  });

  constructor() {
    // Whoever has turned his tablet goes on where he was.
    afterNextRender(() => {
      const place = `[data-step="${this.manuscript.place() ?? ''}"]`;
      const top = this.element.querySelector(place)?.getBoundingClientRect().top;
      // The browser's scrollIntoView would move the page around it, too.
      if (top) this.element.scrollTop = top - this.element.getBoundingClientRect().top;
    });
  }

  /** The preview shows the step that has the focus, else the one that is read. */
  protected look(): void {
    const { top, bottom, height } = this.element.getBoundingClientRect();
    const cards = Array.from(this.element.querySelectorAll<HTMLElement>('[data-step]'), (card) => ({
      card,
      place: card.getBoundingClientRect(),
    }));
    const focused = cards.find(({ card }) => card.contains(document.activeElement));
    const isInView = focused && focused.place.bottom > top && focused.place.top < bottom;
    const read = cards.findLast(({ place }) => place.top <= top + height / 3);
    this.manuscript.place.set((isInView ? focused : read)?.card.dataset['step']);
  }

  protected withTitle(group: SopGroup, title: SopGroup['title']): SopGroup {
    return { ...group, title };
  }

  protected replace(group: SopGroup): void {
    this.manuscript.change((sop) => replaceGroup(sop, group));
  }

  protected moveGroup(card: HTMLElement, from: number, to: number): void {
    this.moving(card, this.element, () =>
      this.manuscript.change((sop) => ({ ...sop, groups: swapped(sop.groups, from, to) })),
    );
  }

  protected moveStep(card: HTMLElement, group: SopGroup, from: number, to: number): void {
    this.moving(card, this.element, () =>
      this.replace({ ...group, steps: swapped(stepsOf(group), from, to) }),
    );
  }

  protected addStep(group: SopGroup): void {
    this.append(group, newStep(group));
  }

  protected addUserInteraction(group: SopGroup): void {
    this.append(group, newQuestion(group));
  }

  private append(group: SopGroup, step: SopStep): void {
    this.replace({ ...group, steps: [...stepsOf(group), step] });
    this.writeIn(`[data-step="${step.id ?? ''}"]`);
  }

  protected addGroup(): void {
    const group = newGroup(this.sop().id);
    this.manuscript.change((sop) => ({ ...sop, groups: [...sop.groups, group] }));
    this.writeIn(`[data-group="${group.id ?? ''}"]`);
  }

  /** What is new has no title yet. */
  private writeIn(card: string): void {
    const focus = () => this.element.querySelector<HTMLElement>(`${card} textarea`)?.focus();
    afterNextRender({ write: focus }, { injector: this.injector });
  }

  protected async deleteGroup(group: SopGroup): Promise<void> {
    const answer = await answerOf(this.config, {
      type: 'delete_dialog',
      content: 'delete_group',
      ok_button: 'delete',
    });
    if (answer) this.manuscript.change((sop) => removeGroup(sop, group));
  }
}
