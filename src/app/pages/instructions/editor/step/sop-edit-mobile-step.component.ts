import { Component, inject, input, output } from '@angular/core';
import type {
  SopComponent,
  SopIcon,
  SopMedia,
  SopStep,
  SopText,
  SopWarning,
} from '../../../../areas/instructions/sop-records';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { SopOnwardComponent } from '../../player/onward.component';
import { SopViewStepComponent } from '../../player/sop-view-step.component';
import { SopIconComponent } from '../../sop-icon.component';
import { SopEditMediaComponent } from '../picture/sop-edit-media.component';
import { SopInputComponent } from '../text/sop-input.component';
import { withComponent } from '../writing';

/**
 * A step as a worker sees it, with fields in the places of its texts; a tap on an icon or a picture
 * changes it.
 *
 *     <sop-edit-mobile-step [step]="step" [visited]="…" (changed)="replace($event)" (onward)="…" />
 */
@Component({
  selector: 'sop-edit-mobile-step',
  imports: [
    IconComponent,
    LabelPipe,
    SopEditMediaComponent,
    SopIconComponent,
    SopInputComponent,
    SopOnwardComponent,
  ],
  templateUrl: './sop-edit-mobile-step.component.html',
  styleUrls: ['../../player/sop-view-step.component.css', './sop-edit-mobile-step.component.css'],
})
export class SopEditMobileStepComponent extends SopViewStepComponent {
  /** Every manual has the same title there. */
  readonly isOpening = input(false);
  readonly changed = output<SopStep>();

  private readonly config = inject(Config);

  protected changeTitle(title: SopText): void {
    this.changed.emit({ ...this.step(), title });
  }

  protected replace(next: SopComponent): void {
    const components = withComponent(this.step(), next);
    this.changed.emit({ ...this.step(), components } as SopStep);
  }

  protected changeText(part: Extract<SopComponent, { text: unknown }>, text: SopText): void {
    this.replace({ ...part, text });
  }

  protected changeSign(part: SopWarning, media: SopIcon | SopMedia): void {
    this.replace({ ...part, media });
  }

  /** An icon of the step, or the sign of a warning. */
  protected async openModalMedia(part: SopIcon, warning?: SopWarning): Promise<void> {
    const icon = await answerOf(this.config, { type: 'sop-icon', part });
    if (icon) this.replace(warning ? { ...warning, media: icon } : icon);
  }
}
