import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import type { Sop, SopGroup, SopStep } from '../../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../../areas/instructions/sop-texts';
import { RangeSliderComponent } from '../../../../controls/slider/range-slider.component';
import { Config } from '../../../../core/app/config';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { cardsOf, courseOf, markersOf } from '../../player/course';
import { SopLeaveComponent } from '../../player/sop-leave.component';
import { SopViewStepComponent } from '../../player/sop-view-step.component';
import { SopCardDirective, SopTrackDirective } from '../../player/track';
import { Manuscript } from '../manuscript';
import { SopReleaseComponent } from '../release.component';
import { SopEditMobileStepComponent } from '../step/sop-edit-mobile-step.component';
import { SopInputComponent } from '../text/sop-input.component';
import { isOpening, replaceGroup, replaceStep } from '../writing';

/**
 * Corrects a manual on a phone: its author pages through it as a reader would, and writes into what he
 * sees. Behind the last step he releases it.
 */
@Component({
  selector: 'sop-edit-mobile',
  imports: [
    LabelPipe,
    RangeSliderComponent,
    SopCardDirective,
    SopEditMobileStepComponent,
    SopInputComponent,
    SopLeaveComponent,
    SopReleaseComponent,
    SopTextPipe,
    SopTrackDirective,
    SopViewStepComponent,
  ],
  templateUrl: './sop-edit-mobile.component.html',
  styleUrls: ['../../player/track.css', './sop-edit-mobile.component.css'],
})
export class SopEditMobileComponent {
  readonly sop = input.required<Sop>();

  private readonly converters = inject(Converters);
  private readonly library = inject(SopLibrary);
  private readonly manuscript = inject(Manuscript);
  private readonly textOf = this.library.textOf.bind(this.library);
  private readonly track = viewChild.required(SopTrackDirective);

  protected readonly course = computed(() => courseOf(this.sop(), this.textOf));
  private readonly cards = computed(() => cardsOf(this.course()));
  protected readonly isOpening = isOpening;
  protected readonly isDragged = signal(false);
  protected readonly names = computed(() => [
    ...this.cards().map(({ step }) => ({ text: this.textOf(step.title) })),
    { text: this.converters.getLabel('end') },
  ]);
  protected readonly marker = computed(() => [...markersOf(this.course()), 1]);

  constructor() {
    const injector = inject(Injector);
    const config = inject(Config);
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // A keyboard takes half of the room. What is written stays above it.
    afterRenderEffect({
      read: () => {
        config.inner_height();
        element.querySelector('textarea:focus')?.scrollIntoView({ block: 'nearest' });
      },
    });
    afterNextRender(() => {
      const { place } = this.manuscript;
      // Whoever has turned his phone goes on where he was.
      this.goTo(
        this.cards().findIndex(({ step }) => step.id && step.id === place()),
        true,
      );
      effect(() => place.set(this.cards()[this.track().position()]?.step.id), { injector });
    });
  }

  protected goTo(position: number, isQuick = false): void {
    this.track().goTo(this.track().cards()[position]?.key(), { isQuick });
  }

  protected goOn(): void {
    this.goTo(this.track().position() + 1);
  }

  protected changeTitle(group: SopGroup, title: SopGroup['title']): void {
    this.manuscript.change((sop) => replaceGroup(sop, { ...group, title }));
  }

  protected replace(step: SopStep): void {
    this.manuscript.change((sop) => replaceStep(sop, step));
  }
}
