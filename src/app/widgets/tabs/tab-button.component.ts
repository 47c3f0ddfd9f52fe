import { Component, computed, input, output } from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { LabelPipe } from '../../core/format/label.pipe';
import { copyOf } from '../../core/format/records';

/** What a press stands for: a record, or else the button's own value. */
export interface TabChange<Item = unknown> {
  item?: Item;
  pvn_object?: unknown;
}

/** One of several choices in a row. The page keeps which one is chosen, and tells every button. */
@Component({
  selector: 'app-tab-button',
  imports: [IconComponent, LabelPipe],
  template: `
    <button
      type="button"
      [class.tab]="look_like_tab()"
      [class.top]="border_top()"
      [class.bottom]="border_bottom() !== false && !isSelected()"
      [attr.aria-pressed]="isSelected()"
      [disabled]="disabled()"
      (click)="changeSelectedItem()"
    >
      @if (online_state() !== undefined) {
        <app-icon
          [class]="online_state() ? 'online' : 'offline'"
          [name]="online_state() ? 'online' : 'offline'"
          [label]="(online_state() ? 'online' : 'offline') | label"
        />
      }
      @if (icon(); as icon) {
        <app-icon [name]="icon" />
      }
      {{ label() }}
    </button>
  `,
  styleUrl: './tab-button.component.css',
})
export class TabButtonComponent<Item = unknown> {
  /** Reported by a press; `item_id` is when there is none. */
  readonly item = input<Item>();
  readonly item_id = input<Item>();
  /** Chosen is the button whose `item_id` is this very value. */
  readonly selected_item = input<Item>();
  /** A record that a press reports in place of the others. */
  readonly pvn_object = input<unknown>();
  /** With a badge that tells whether the machine is connected. */
  readonly online_state = input<boolean>();
  /** Shown as it is. */
  readonly label = input('');
  readonly icon = input<IconName | Pick<IconDefinition, 'icon'>>();
  readonly look_like_tab = input(false);
  readonly border_top = input(false);
  readonly border_bottom = input<boolean>();
  readonly disabled = input(false);
  readonly change_item = output<TabChange<Item | ''>>();

  protected readonly isSelected = computed(
    () => this.item_id() !== undefined && this.selected_item() === this.item_id(),
  );

  /** What leaves the button is a copy: the page's own records stay out of reach. */
  protected changeSelectedItem(): void {
    const pvn_object = this.pvn_object();
    const item = this.item();
    this.change_item.emit(
      pvn_object
        ? { pvn_object: copyOf(pvn_object) }
        : { item: copyOf(item === undefined || item === '' ? (this.item_id() ?? '') : item) },
    );
  }
}
