import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  untracked,
} from '@angular/core';
import { faFont, faImage } from '@fortawesome/free-solid-svg-icons';
import { healthScoreGroups } from '../../../areas/health/score-groups';
import { fetchPictures, hasPicture, pictureOf } from '../../../areas/health/score-pictures';
import { answerText } from '../../../areas/health/answer-text';
import { Converters } from '../../../core/format/converters';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ScoreCheck } from './score-check';

/** The nine questions, one at a time: a tap on an answer brings the next one. */
@Component({
  selector: 'app-score-questions',
  imports: [IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './score-questions.component.html',
  styleUrls: ['./levels.css', './score-questions.component.css'],
})
export class ScoreQuestionsComponent {
  readonly check = input.required<ScoreCheck>();

  protected readonly pictureOf = pictureOf;
  protected readonly textIcon = faFont;
  protected readonly imageIcon = faImage;
  protected readonly steps = [1, 2, 3, 4];
  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /** Words in place of the pictures. */
  protected readonly show_text = signal(false);
  protected readonly groups = computed(() => {
    const { answers, activeGroupId } = this.check();
    return healthScoreGroups.map((group) => ({
      ...group,
      answer: answers()[group.id_nr],
      isActive: group.id_nr === activeGroupId(),
    }));
  });
  protected readonly active = computed(() =>
    this.groups()
      .filter(({ isActive }) => isActive)
      .map((group) => ({
        ...group,
        level: group.level.map((level) => ({
          ...level,
          text: answerText(this.converters, level.content),
          picture: !this.show_text() && hasPicture(level.img) && pictureOf(level.img),
          selected: level.count === group.answer,
        })),
      })),
  );

  constructor() {
    fetchPictures();
    // The answers are drawn anew with each question: who uses the keyboard goes on in the same place.
    let before = 0;
    effect(() => {
      const group = this.check().activeGroupId();
      if (group === before) return;
      before = group;
      untracked(() => this.keepFocus());
    });
  }

  private keepFocus(): void {
    const buttons = () => [...this.element.querySelectorAll<HTMLElement>('.answer')];
    const place = buttons().findIndex((button) => button === document.activeElement);
    if (place < 0) return;
    afterNextRender(() => buttons()[place]?.focus(), { injector: this.injector });
  }

  /** A key that is held answers one question, and not all that follow. */
  protected ignoreRepeated(event: KeyboardEvent): void {
    if (event.repeat) event.preventDefault();
  }

  protected switchTextAndImage(): void {
    this.show_text.update((isShown) => !isShown);
  }
}
