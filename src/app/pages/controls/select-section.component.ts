import { Component, DestroyRef, inject, signal } from '@angular/core';
import { Choice } from '../../controls/select/choice';
import { ChoiceComponent } from '../../controls/select/choice.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { OvSelectComponent } from '../../controls/select/ov-select.component';
import { Config } from '../../core/app/config';
import { answerOf, type DialogName, type SelectItem } from '../../core/window/dialogs';
import { DataHandler } from '../../core/store/data-handler';
import { recordOf } from '../../core/values';

@Component({
  selector: 'app-select-section',
  imports: [ChoiceComponent, OvSelectComponent, OvSelectPpComponent],
  templateUrl: './select-section.component.html',
  styleUrl: './section.css',
})
export class SelectSectionComponent {
  private readonly config = inject(Config);

  protected readonly groups: SelectItem[] = [
    { key: 1, value: 'Tränkegruppe 1' },
    { key: 2, value: 'Tränkegruppe 2: Zuchtkälber aus dem neuen Stall, Einstallung im Frühjahr' },
    { key: 3, value: 'Krankenabteil' },
  ];
  /** The entry that was chosen has left the offers. */
  protected readonly gone = new Choice(
    () => this.groups.slice(0, 2),
    () => this.groups[2],
  );
  protected readonly days = ['Monday', 'Tuesday', 'Wednesday'];
  private readonly calves = Array.from({ length: 200 }, (_, index) => ({
    key: index + 1,
    value: `Calf ${index + 1}`,
  }));
  protected readonly calf = signal<Partial<SelectItem>>({});
  protected readonly result = signal('');

  constructor() {
    const bus = inject(DataHandler)
      .getMessage()
      .subscribe(({ state, data }) => {
        if (state === 'OPEN_SELECT' && data === 'controls_calf') {
          this.config.select_items.set(this.calves);
          this.config.selected_item.set(this.calf());
        }
        const pick = recordOf(data);
        if (state === 'SELECT_ITEM' && pick['id'] === 'controls_calf') {
          this.calf.set(recordOf(pick['obj']));
          this.config.show_select.set(false);
        }
      });
    inject(DestroyRef).onDestroy(() => bus.unsubscribe());
  }

  protected openMultiSelect(): void {
    const multi_select_list = this.groups.map((group) => ({ ...group }));
    void this.open('multi_select', {
      header: 'farm',
      content: { multi_select_list, max_selected_objects: 2 },
    });
  }

  protected openSearch(): void {
    void this.open('ov_select_dialog', {
      values: Intl.supportedValuesOf('timeZone'),
      selected_value: 'Europe/Berlin',
    });
  }

  private async open(type: DialogName, fields: object): Promise<void> {
    const result = await answerOf(this.config, { type, ...fields });
    this.result.set(JSON.stringify(result) ?? 'cancelled');
  }
}
