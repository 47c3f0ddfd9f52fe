import { Component, computed, inject, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { SelectButtonComponent } from '../../controls/select/select-button.component';
import { StateComponent } from '../../controls/state/state.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { DevicesService } from '../../core/store/devices-service';
import { TabButtonComponent } from '../tabs/tab-button.component';
import type { MachineChoice } from './machine-choice';

/**
 * Above a page about one of several machines: tabs, or a select where they do not fit. It also says
 * when there is no machine, or when the chosen one is not connected.
 */
@Component({
  selector: 'app-machine-choice',
  imports: [
    IconComponent,
    LabelPipe,
    SelectButtonComponent,
    StateComponent,
    TabButtonComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './machine-choice.component.html',
  styleUrl: './machine-choice.component.css',
})
export class MachineChoiceComponent {
  readonly of = input.required<MachineChoice<unknown>>();

  private readonly converters = inject(Converters);
  protected readonly devices = inject(DevicesService);
  private readonly config = inject(Config);

  /** The farm has named its machines. */
  protected readonly isListed = computed(() => this.devices.areListed());
  /** The select offers only what can be chosen. */
  protected readonly items = computed(() =>
    this.of()
      .entries()
      .filter(({ isSuitable }) => isSuitable)
      .map(({ id, name, isOnline }) => ({
        key: id,
        value: name,
        remark: isOnline ? '' : this.converters.getLabel('offline'),
      })),
  );
  protected readonly selected = computed(() => {
    const { id, name } = this.of().chosen() ?? {};
    return { key: id, value: name };
  });

  protected async open(): Promise<void> {
    const item = await answerOf(this.config, {
      type: 'select_mobile',
      header: this.of().kind.headline,
      content: { obj_array: this.items(), selected_object: this.selected() },
    });
    if (item) await this.of().choose(String(item.key));
  }
}
