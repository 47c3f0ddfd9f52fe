import { Component, computed, inject, input, output, signal } from '@angular/core';
import { faArrowRight } from '@fortawesome/free-solid-svg-icons';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import type { OptionKey } from '../../../areas/health/valuation-records';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { pictureOf } from './pictures';
import { answerOf, questionLabel } from './question-texts';
import { levelOneLength, optionKeys, type Walk, type WalkQuestion } from './walk';

/**
 * One question. Its answers fill the room above the lower edge, where the thumb is, and the whole box
 * of an answer takes the tap.
 */
@Component({
  selector: 'app-health-question',
  imports: [IconComponent, LabelPipe],
  templateUrl: './question.component.html',
  styleUrl: './question.component.css',
})
export class QuestionComponent {
  readonly questions = input.required<Walk>();
  readonly place = input.required<number>();
  /** Whether the second level is for this user. */
  readonly mayGoOn = input.required<boolean>();
  readonly answered = output<[question: WalkQuestion, answer: OptionKey]>();
  readonly goTo = output<number>();

  protected readonly nextIcon = faArrowRight;
  private readonly converters = inject(Converters);
  private readonly service = inject(HealthscorerService);

  /** As a list of one: the answers of another question are other buttons. */
  protected readonly current = computed(() => this.questions().slice(this.place()).slice(0, 1));
  protected readonly level = computed(() => (this.place() < levelOneLength ? 1 : 2));
  protected readonly hasNext = computed(
    () => this.mayGoOn() || this.place() !== levelOneLength - 1,
  );
  /** Pictures that did not come. */
  private readonly missing = signal<ReadonlySet<string>>(new Set());

  protected readonly nameOf = (question: WalkQuestion) =>
    this.converters.getLabel(questionLabel(question));

  protected markOf(question: WalkQuestion): string {
    const answer = question.answer && answerOf(this.converters, question, question.answer);
    return [this.nameOf(question), answer].filter(Boolean).join(': ');
  }

  protected optionsOf(question: WalkQuestion) {
    return optionKeys(this.service.config, question).map((key) => {
      const picture = pictureOf(question.simple_path, key);
      return {
        key,
        text: answerOf(this.converters, question, key),
        picture: picture && !this.missing().has(picture) ? picture : undefined,
      };
    });
  }

  /** A key that is held answers one question, and not all that follow. */
  protected ignoreRepeated(event: KeyboardEvent): void {
    if (event.repeat) event.preventDefault();
  }

  protected leaveOut(picture: string): void {
    this.missing.update((missing) => new Set([...missing, picture]));
  }
}
