import { Component, computed, inject, input } from '@angular/core';
import { Config } from '../../core/app/config';
import type { SelectItem } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { SelectButtonComponent } from './select-button.component';

/**
 * Opens the select that lies over the whole app. On "OPEN_SELECT" the page fills `select_items` and
 * `selected_item` of `Config`; the pick comes to it as "SELECT_ITEM", and the page then closes.
 */
@Component({
  selector: 'app-ov-select',
  imports: [SelectButtonComponent],
  template: `
    <app-select-button
      [label]="label()"
      [headline]="headline()"
      [items]="obj_array()"
      [selected]="selected_object()"
      [allow_one_value]="allow_one_value()"
      [isOpen]="isOpen()"
      (press)="openSelect()"
    />
  `,
})
export class OvSelectComponent {
  /** Unique among the selects of a screen. */
  readonly id = input.required<string>();
  /** Text above the select. */
  readonly label = input<string>();
  /** Label key of the list's title. */
  readonly headline = input.required<LabelKey>();
  readonly obj_array = input<readonly SelectItem[]>();
  readonly selected_object = input<Partial<SelectItem>>();
  readonly allow_one_value = input(false);

  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);

  protected readonly isOpen = computed(
    () => this.config.show_select() && this.config.current_select() === this.id(),
  );

  protected openSelect(): void {
    this.config.show_select.set(true);
    this.config.current_select.set(this.id());
    this.config.current_select_headline.set(this.headline());
    this.dataHandler.sendMessageCallback('OPEN_SELECT', this.id());
  }
}
