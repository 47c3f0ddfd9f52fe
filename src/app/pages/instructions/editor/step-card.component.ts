import { Component, computed, ElementRef, inject, input, signal } from '@angular/core';
import type { Sop, SopStep } from '../../../areas/instructions/sop-records';
import { SopSpecial } from '../../../areas/instructions/sop-words';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { Manuscript } from './manuscript';
import { SopEditStepComponent } from './step/sop-edit-step.component';
import { SopInputComponent } from './text/sop-input.component';
import { isOpening, removeStep, replaceStep } from './writing';

/** One step as its author has it before him. Its place, where it has one, is the content. */
@Component({
  selector: 'app-sop-step-card',
  imports: [IconButtonComponent, LabelPipe, SopEditStepComponent, SopInputComponent],
  template: `
    <header>
      <ng-content />
      <sop-input
        [label]="'step_title' | label"
        [placeholder]="'step_title' | label"
        [input]="step().title"
        [disabled]="isOpening()"
        [duplicate]="step()"
        (inputChange)="replace(withTitle($event))"
        (duplicateChange)="replace($event)"
      />
      @if (isLast()) {
        <button
          type="button"
          class="button bare"
          label="details"
          [appIconButton]="isOpen() ? 'caret-up' : 'caret-down'"
          [attr.aria-expanded]="isOpen()"
          (click)="isUnfolded.set(!isOpen())"
        ></button>
      }
    </header>
    @if (isOpen()) {
      <sop-edit-step
        [step]="step()"
        [sop]="sop()"
        [deletable]="!isLast() && !isOpening()"
        (changed)="replace($event)"
        (delete)="remove()"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-12);
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-8);
    }
    sop-input {
      flex: 1 1 12em;
      font-weight: 600;
    }
  `,
  host: { '[attr.data-step]': 'step().id' },
})
export class SopStepCardComponent {
  readonly step = input.required<SopStep>();
  readonly sop = input.required<Sop>();

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly manuscript = inject(Manuscript);

  protected readonly isOpening = computed(() => isOpening(this.sop(), this.step()));
  protected readonly isLast = computed(() => {
    const step = this.step();
    return 'special' in step && step.special === SopSpecial.Last_Word;
  });
  protected readonly isUnfolded = signal(false);
  /** Most manuals end with a title alone. */
  protected readonly isOpen = computed(() => !this.isLast() || this.isUnfolded());

  protected withTitle(title: SopStep['title']): SopStep {
    return { ...this.step(), title };
  }

  protected replace(step: SopStep): void {
    this.manuscript.change((sop) => replaceStep(sop, step));
  }

  protected remove(): void {
    this.manuscript.change((sop) => removeStep(sop, this.step()));
  }
}
