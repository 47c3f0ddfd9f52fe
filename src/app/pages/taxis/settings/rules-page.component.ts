import { Component, input, output } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { Question } from '../../../core/transport/asked';
import { PageComponent } from '../../../shell/frame/page.component';
import type { PageIconName } from '../../../shell/frame/page-icons';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import type { ServerList } from './told-by-server';

/** A page with one short table that a farm server keeps for its taxis, and the button that adds to it. */
@Component({
  selector: 'app-rules-page',
  imports: [IconComponent, LabelPipe, MachineChoiceComponent, NoAnswerComponent, PageComponent],
  template: `
    <app-page [label]="label()" [icon]="icon()">
      <app-machine-choice [of]="list().servers" />
      <app-no-answer [to]="list().asked" />
      @if (list().entries()) {
        <div class="add">
          <button type="button" class="button primary" (click)="added.emit()">
            <app-icon name="plus" />{{ add() | label }}
          </button>
        </div>
        <section class="card values-room"><ng-content /></section>
      }
    </app-page>
  `,
})
export class RulesPageComponent {
  readonly label = input.required<LabelKey>();
  readonly icon = input.required<PageIconName>();
  readonly list = input.required<
    Pick<ServerList<unknown>, 'servers' | 'entries'> & { readonly asked: Question }
  >();
  readonly add = input.required<LabelKey>();

  readonly added = output();
}
