import { Component, computed, input, output } from '@angular/core';
import { faCircleCheck } from '@fortawesome/free-solid-svg-icons';
import type { SopAction, SopInteraction, SopStep } from '../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../areas/instructions/sop-texts';
import { componentsOf } from '../../../areas/instructions/sop-tree';
import { SopPartType } from '../../../areas/instructions/sop-words';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { lookOf } from '../sop-answers';
import { SopIconComponent } from '../sop-icon.component';
import { SopPictureComponent } from '../sop-picture.component';
import { HelpDirective } from './help.directive';
import { SopOnwardComponent } from './onward.component';
import { sectionAt, stateAfter, type Section } from './walk';

/**
 * One step, readable at arm's length: its pictures, what to do, what to beware of, always in this order.
 * Or a question, whose answers lie low, where the thumb is.
 */
@Component({
  selector: 'app-sop-view-step',
  imports: [
    HelpDirective,
    IconComponent,
    LabelPipe,
    SopIconComponent,
    SopOnwardComponent,
    SopPictureComponent,
    SopTextPipe,
  ],
  templateUrl: './sop-view-step.component.html',
  styleUrl: './sop-view-step.component.css',
})
export class SopViewStepComponent {
  readonly step = input.required<SopStep>();
  readonly mobile = input(false);
  readonly visited = input(false);
  readonly showScrollHint = input(true);
  /** Where the walk with hints is, on the card in view; nothing on the others. */
  readonly help_state = input<number>();

  readonly help_stateChange = output<number>();
  readonly executeAction = output<SopAction | undefined>();
  readonly onward = output();

  protected readonly seenIcon = faCircleCheck;

  private readonly components = computed(() => componentsOf(this.step()));
  readonly getMedias = computed(() =>
    this.components().filter(
      (part) => part.type === SopPartType.Media || part.type === SopPartType.Icon,
    ),
  );
  readonly getTexts = computed(() =>
    this.components().filter((part) => part.type === SopPartType.Text),
  );
  readonly getWarnings = computed(() =>
    this.components().filter((part) => part.type === SopPartType.Warning),
  );

  protected readonly hint = computed((): Section | undefined => {
    const has = {
      img: this.getMedias().length > 0,
      text: this.getTexts().length > 0 || Boolean(this.step().title),
      warning: this.getWarnings().length > 0,
      viewed: true,
      scrollable: this.showScrollHint(),
    };
    const isQuestion = this.step().type === SopPartType.UserInteraction;
    return sectionAt(this.help_state() ?? -1, { isQuestion, has });
  });

  protected readonly lookOf = lookOf;

  protected press({ action }: SopInteraction): void {
    this.executeAction.emit(action);
  }

  protected closed(section: Section): void {
    this.help_stateChange.emit(stateAfter(section));
  }
}
