import { Component, inject, input, linkedSignal, type OnInit } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import { DataHandler } from '../../core/store/data-handler';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { SelectListComponent } from './select-list.component';

/** The select that lies over the whole app. After a pick it stays until its page closes it. */
@Component({
  selector: 'app-ov-select-mobile',
  imports: [DialogButtonsComponent, LabelPipe, SelectListComponent],
  templateUrl: './ov-select-mobile.component.html',
  styleUrl: './ov-select-mobile.component.css',
  host: { '(click)': 'dismiss()', '(keydown.escape)': 'dismiss()' },
})
export class OvSelectMobileComponent implements OnInit {
  readonly id = input.required<string>();
  /** Label key. */
  readonly headline = input.required<LabelKey>();
  readonly obj_array = input.required<readonly SelectItem[]>();
  readonly selected_object = input.required<Partial<SelectItem>>();
  readonly callback = input<(item: SelectItem) => void>();

  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly selected = linkedSignal(() => this.selected_object().key);
  /** A pick empties the bound id, but a further pick still answers the same opening. */
  private openedFor = '';

  ngOnInit(): void {
    this.openedFor = this.id();
  }

  protected readonly isMarked = (item: SelectItem) => item.key === this.selected();

  protected selectItem(item: SelectItem): void {
    this.selected.set(item.key);
    this.config.current_select.set('');
    const callback = this.callback();
    if (callback) callback(item);
    else this.dataHandler.sendMessageCallback('SELECT_ITEM', { id: this.openedFor, obj: item });
  }

  /** The callback goes too: else it would answer the next select of another page. */
  protected dismiss(): void {
    this.config.show_select.set(false);
    this.config.current_select.set('');
    this.config.selected_item_callback.set(undefined);
  }
}
