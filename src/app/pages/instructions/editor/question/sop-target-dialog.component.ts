import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import type { SopGroup, SopStep } from '../../../../areas/instructions/sop-records';
import { DialogButtonsComponent } from '../../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../../core/window/dialogs';
import { actionWords } from './actions';
import {
  isSelectedStep,
  nameOf,
  offeredTargets,
  withTarget,
  type Asked,
  type End,
} from './targets';

declare module '../../../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives the id of a step or a group. */
    'sop-target': Dialog<Asked & { end: End }, string>;
  }
}

/**
 * The dialog "sop-target": where an answer leads. The manual lies there as its author knows it, and what
 * the answer would repeat, skip or add is marked for the step that he points at.
 */
@Component({
  selector: 'sop-target-dialog',
  imports: [DialogButtonsComponent, LabelPipe],
  template: `
    @let end = settings().end;
    <h2>
      {{ 'components' | label }}
      <small>{{ actionWords[settings().action.type].label | label }}: {{ end | label }} …</small>
    </h2>
    <ul class="rows scroll" (mouseleave)="pointed.set(undefined)">
      @for (offer of groups(); track offer.index) {
        <li>
          <button
            type="button"
            class="row group"
            [attr.aria-pressed]="isChosen(offer.group.id)"
            (mouseenter)="pointed.set(offer.group.id)"
            (focus)="pointed.set(offer.group.id)"
            (click)="close.emit(offer.group.id)"
          >
            <small>{{ offer.index + 1 }}</small>
            <span>{{ nameOf(offer.group) }}</span>
          </button>
        </li>
        @for (target of offer.steps; track target.step.id) {
          <li>
            <button
              type="button"
              class="row"
              [class.marked]="isMarked(target.place)"
              [class.own]="target.step === settings().owner"
              [attr.aria-pressed]="isChosen(target.step.id)"
              (mouseenter)="pointed.set(target.step.id)"
              (focus)="pointed.set(target.step.id)"
              (click)="close.emit(target.step.id)"
            >
              <small>{{ offer.index + 1 }}.{{ target.place[1] + 1 }}</small>
              <span>
                {{ nameOf(target.step) }}
                @if (target.step === settings().owner) {
                  <small>{{ 'this_question' | label }}</small>
                }
              </span>
            </button>
          </li>
        }
      } @empty {
        <li class="row">{{ 'no_target' | label }}</li>
      }
    </ul>
    <app-dialog-buttons cancel="close" (cancelled)="close.emit(undefined)" />
  `,
  styleUrl: './sop-target-dialog.component.css',
  host: { class: 'dialog' },
})
export class SopTargetDialogComponent implements ModalBody<'sop-target'> {
  readonly settings = input.required<ModalRequest<'sop-target'>>();
  readonly close = output<string | undefined>();

  private readonly library = inject(SopLibrary);
  protected readonly actionWords = actionWords;
  protected readonly groups = computed(() => offeredTargets(this.settings(), this.settings().end));
  protected readonly pointed = signal<string | undefined>(undefined);
  /** As it would be with the step that the author points at. */
  private readonly asked = computed((): Asked => {
    const { sop, owner, action, end } = this.settings();
    const pointed = this.pointed();
    return { sop, owner, action: pointed ? withTarget(sop, action, end, pointed) : action };
  });

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => element.querySelector<HTMLElement>('[aria-pressed=true]')?.focus());
  }

  protected nameOf(part: SopGroup | SopStep): string {
    return nameOf(part, (text) => this.library.textOf(text));
  }

  protected isChosen(id?: string): boolean {
    const { action, end } = this.settings();
    return id !== undefined && action[end] === id;
  }

  protected isMarked(place: Parameters<typeof isSelectedStep>[1]): boolean {
    return isSelectedStep(this.asked(), place);
  }
}
