import { Component, computed, inject, input, output } from '@angular/core';
import { setCalfLom } from '../../areas/calves/calf-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/app/dialogs';
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { DataHandler } from '../../core/store/data-handler';
import { takesChanges } from '../../core/store/device-versions';
import { DevicesService } from '../../core/store/devices-service';
import type { Calf } from '../../core/store/records';
import { injectAsk } from '../../core/transport/ask';

declare module '../../core/app/dialogs' {
  interface DialogTypes {
    life_id_to_calf_modal: Dialog<{ life_id_object: Pick<AssignableLifeId, 'LifeId'> }>;
  }
}

/** The dialog "life_id_to_calf_modal": gives an ear tag to a calf that has none. */
@Component({
  selector: 'life-id-to-calf-modal',
  imports: [DialogButtonsComponent, EmptyComponent, SelectListComponent],
  template: `
    <h2>{{ title() }}</h2>
    @if (items.length > 0) {
      <app-select-list
        [items]="items"
        [isMarked]="isMarked"
        [search]="true"
        [numbers]="true"
        (pick)="saveModal($event)"
      />
    } @else {
      <app-empty icon="cow" missing="no_calf_for_tag" why="no_calf_for_tag_why" />
    }
    <app-dialog-buttons (cancelled)="close.emit(undefined)" />
  `,
  host: { class: 'dialog' },
})
export class LifeIdToCalfModalComponent implements ModalBody<'life_id_to_calf_modal'> {
  readonly settings = input.required<ModalRequest<'life_id_to_calf_modal'>>();
  readonly close = output<undefined>();

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly ask = injectAsk();

  protected readonly title = computed(() => {
    const tag = this.lifeIds
      .displayLifeId(this.settings().life_id_object.LifeId)
      .replace(' ', '\u00a0');
    return `${this.converters.getLabel('earmark_to_calf')}: ${tag}`;
  });
  /** As they are now: a list that moves under the finger leads to the wrong calf. */
  private readonly calves = this.converters.orderArray(
    Object.values(inject(DataHandler).getCalvesListIso()).filter(
      ({ api, feeder, CALF_lom }) =>
        api && !CALF_lom && takesChanges(this.devices.getFeeder(feeder)),
    ),
    'CALF_number',
    true,
  );
  protected readonly items = this.calves.map((calf, key) => this.itemOf(calf, key));
  protected readonly isMarked = () => false;

  /** A refusal leaves the dialog open, so that another calf can be chosen. */
  protected async saveModal({ key }: SelectItem): Promise<void> {
    const calf = this.calves[Number(key)];
    if (!calf) return;
    const change = setCalfLom(calf, this.settings().life_id_object.LifeId);
    const { state } = await this.ask(change, { tellRefusal: 'error_saving' });
    if (state === 'done') this.close.emit(undefined);
  }

  private itemOf({ api, CALF_number }: Calf, key: number): SelectItem {
    return {
      key,
      value: `${this.converters.getLabel('calf')} ${CALF_number ?? ''}`,
      detail: this.devices.getDeviceName(this.devices.getDevice(api)),
      number: CALF_number,
    };
  }
}
