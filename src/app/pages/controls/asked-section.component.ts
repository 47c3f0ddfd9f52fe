import { Component, signal } from '@angular/core';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import type { Failure, Question } from '../../core/transport/asked';

/** A question that somebody else has asked, as it may stand. */
const question = (failure?: Failure, asOf?: number): Question => ({
  messages: signal([]),
  hasData: signal(asOf !== undefined),
  asOf: signal(asOf),
  isWaiting: signal(failure === undefined),
  failure: signal(failure),
  again: () => undefined,
});

/** What stands in a part of a page while a machine has not answered, and when it will not. */
@Component({
  selector: 'app-asked-section',
  imports: [NoAnswerComponent],
  template: `
    <h2>Asked of a machine</h2>
    @for (state of states; track state.name) {
      <div>
        <h3>{{ state.name }}</h3>
        <app-no-answer [to]="state.question" [rows]="3" />
      </div>
    }
  `,
  styleUrl: './section.css',
})
export class AskedSectionComponent {
  protected readonly states = [
    { name: 'Waiting', question: question() },
    { name: 'No answer', question: question({ state: 'timeout' }) },
    { name: 'Refused', question: question({ state: 'refused', word: 'BUSY' }) },
    {
      name: 'No newer answer',
      question: question({ state: 'timeout' }, Math.floor(Date.now() / 1000) - 3600),
    },
  ];
}
