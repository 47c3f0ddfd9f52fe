import { Component, computed, inject, input, output } from '@angular/core';
import { setCalfLom } from '../../areas/calves/calf-commands';
import { injectGoneTag, injectHolderName } from '../../areas/ear-tags/holders';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/window/dialogs';
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { DataHandler } from '../../core/store/data-handler';
import { machineName } from '../../core/store/device-names';
import { takesChanges } from '../../core/store/device-versions';
import { DevicesService } from '../../core/store/devices-service';
import type { Calf } from '../../core/store/records';
import { once } from '../../core/editing/once';
import { injectAsk } from '../../core/transport/ask';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Closes once the calf has it. */
    life_id_to_calf_modal: Dialog<{ life_id_object: Pick<AssignableLifeId, 'LifeId'> }, true>;
  }
}

/** The dialog "life_id_to_calf_modal": gives an ear tag to a calf that has none. */
@Component({
  selector: 'life-id-to-calf-modal',
  imports: [DialogButtonsComponent, EmptyComponent, IconComponent, LabelPipe, SelectListComponent],
  template: `
    <h2>{{ title() }}</h2>
    @if (bearer(); as calf) {
      <p class="note warn" role="alert">
        <app-icon name="warning" />{{ 'earmark_in_use_by_calf' | label: calf }}
      </p>
    }
    @if (isGone()) {
      <p class="note bad" role="alert"><app-icon name="error" />{{ 'earmark_deleted' | label }}</p>
    }
    @if (calves.length > 0) {
      <app-select-list
        [items]="items()"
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
  styles: `
    .note {
      margin: 0 var(--space-16) var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class LifeIdToCalfModalComponent implements ModalBody<'life_id_to_calf_modal'> {
  readonly settings = input.required<ModalRequest<'life_id_to_calf_modal'>>();
  readonly close = output<true | undefined>();

  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly ask = injectAsk();
  private readonly holderName = injectHolderName();

  protected readonly title = computed(() => {
    const tag = this.lifeIds
      .displayLifeId(this.settings().life_id_object.LifeId)
      .replace(' ', '\u00a0');
    return `${this.converters.getLabel('earmark_to_calf')}: ${tag}`;
  });
  /** Those of this moment, in one order: a list that moves under the finger leads to the wrong calf. */
  protected readonly calves = this.converters.orderArray(
    Object.values(this.dataHandler.getCalvesListIso()).filter(
      ({ api, feeder, CALF_lom }) =>
        api && !CALF_lom && takesChanges(this.devices.getFeeder(feeder)),
    ),
    'CALF_number',
    true,
  );
  protected readonly items = computed(() => this.calves.map((calf) => this.itemOf(calf)));
  /** The calf that has got the ear tag meanwhile. */
  protected readonly bearer = computed(() => {
    const { LifeId } = this.settings().life_id_object;
    const [calf] = this.lifeIds.getLifeIdUsage(LifeId, 'CALVES') ?? [];
    return calf && this.holderName(LifeId, calf);
  });
  protected readonly isGone = injectGoneTag(() => this.settings().life_id_object.LifeId);
  protected readonly isMarked = () => false;

  /** A refusal leaves the dialog open, so that another calf can be chosen. */
  protected readonly saveModal = once(async ({ key }: SelectItem): Promise<void> => {
    // It may feed elsewhere by now.
    const calf = this.dataHandler.getCalvesListIso()[key];
    if (!calf) return;
    const change = setCalfLom(calf, this.settings().life_id_object.LifeId);
    const { state } = await this.ask(change, { tellRefusal: 'error_saving' });
    if (state === 'done') this.close.emit(true);
  });

  /** As the calf is by now: somebody else may have given it an ear tag, or taken it off its feeder. */
  private itemOf(calf: Calf): SelectItem {
    const { converters, devices } = this;
    const key = calf.CALF_iso ?? '';
    const present = this.dataHandler.getCalvesListIso()[key];
    const { CALF_number, CALF_lom, api, feeder } = present ?? calf;
    // The number alone names nobody: each feeder may have given it.
    const machine = devices.getFeeder(feeder);
    const places = [
      machine && machineName(machine, (key) => converters.getLabel(key)),
      devices.getDevice(api)?.device_name,
    ];
    return {
      key,
      value: `${converters.getLabel('calf')} ${CALF_number ?? ''}`,
      detail: places.filter(Boolean).join(' - '),
      remark: CALF_lom && this.lifeIds.displayLifeId(CALF_lom),
      number: CALF_number,
      disabled: !present || !!CALF_lom || !!this.bearer() || this.isGone(),
    };
  }
}
