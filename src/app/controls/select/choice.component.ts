import { Component, input } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { IconComponent } from '../icon/icon.component';
import type { Choice } from './choice';
import { OvSelectPpComponent } from './ov-select-pp.component';

/** A select for a `Choice`. It says when what was chosen is no longer on offer. */
@Component({
  selector: 'app-choice',
  imports: [IconComponent, LabelPipe, OvSelectPpComponent],
  template: `
    @let chosen = choice().item();
    @let isMissing = chosen !== undefined && choice().isMissing();
    <app-ov-select-pp
      [headline]="headline()"
      [label]="label() ?? headline() | label"
      [full_width]="full_width()"
      [obj_array]="choice().offers()"
      [selected_object]="chosen"
      [allow_one_value]="isMissing"
      (selected_item_output)="choice().choose($event)"
    />
    @if (isMissing) {
      <p role="alert">
        <app-icon name="error" />{{ 'choice_missing' | label: chosen?.value ?? '' }}
      </p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      display: flex;
      gap: var(--space-8);
      margin-top: var(--space-4);
      color: var(--bad-strong);
    }
    app-icon {
      margin-top: 0.25em;
    }
  `,
})
export class ChoiceComponent<Item extends Pick<SelectItem, 'key' | 'value'>> {
  readonly choice = input.required<Choice<Item>>();
  /** Label key of the dialog's title. */
  readonly headline = input.required<LabelKey>();
  /** Label key above the select; the title's when not given. */
  readonly label = input<LabelKey>();
  readonly full_width = input(false);
}
