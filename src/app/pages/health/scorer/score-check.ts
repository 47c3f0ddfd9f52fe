/** One check of a calf on its way: what is answered, and which question is on the screen. */
import { computed, signal } from '@angular/core';
import {
  healthScoreGroups,
  percentOf,
  scoresOf,
  type HealthAnswers,
} from '../../../areas/health/score-groups';

/** The chosen answer is seen before the next question comes. */
const nextQuestion = 100;

export class ScoreCheck {
  readonly answers = signal<HealthAnswers>([]);
  readonly activeGroupId = signal(0);
  /** The last question is answered: the result is on the screen. */
  readonly finished = signal(false);
  readonly percent = computed(() => percentOf(scoresOf(this.answers())));
  private move?: ReturnType<typeof setTimeout>;

  /** After a correction, too, the question behind it comes, answered or not. */
  selectLevel(label: string, group: number): void {
    const picked = healthScoreGroups[group]?.level.find((level) => level.label === label);
    // A second tap in the same moment means nothing.
    if (!picked || this.move !== undefined || this.finished()) return;
    this.answers.update((answers) =>
      healthScoreGroups.map(({ id_nr }) => (id_nr === group ? picked.count : answers[id_nr])),
    );
    if (group + 1 === healthScoreGroups.length) this.finished.set(true);
    else this.move = setTimeout(() => this.show(group + 1), nextQuestion);
  }

  selectGroup(id_nr: number): void {
    if (this.answers()[id_nr] !== undefined) this.show(id_nr);
  }

  /** From the result to the last question, and from each question to the one before. */
  goBack(): boolean {
    const group = this.activeGroupId();
    if (this.finished()) this.finished.set(false);
    else if (group > 0) this.show(group - 1);
    else return false;
    return true;
  }

  reset(): void {
    this.show(0);
    this.finished.set(false);
    this.answers.set([]);
  }

  private show(group: number): void {
    clearTimeout(this.move);
    this.move = undefined;
    this.activeGroupId.set(group);
  }
}
