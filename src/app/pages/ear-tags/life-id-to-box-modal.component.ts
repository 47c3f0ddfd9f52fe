import { Component, computed, inject, input, output, signal } from '@angular/core';
import {
  getAllPvn4BoxesForLomSelection,
  setPvn4LifeId,
  type LomSelectionBox,
} from '../../areas/boxes/box-commands';
import { boxKey } from '../../areas/boxes/box-records';
import { BoxesListService } from '../../areas/boxes/boxes-list-service';
import { injectGoneTag, injectHolderName } from '../../areas/ear-tags/holders';
import { PvnSettingsService } from '../../areas/taxis/pvn-settings-service';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { Choice } from '../../controls/select/choice';
import { ChoiceComponent } from '../../controls/select/choice.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { SelectListComponent } from '../../controls/select/select-list.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import {
  answerOf,
  type ModalBody,
  type ModalRequest,
  type SelectItem,
} from '../../core/window/dialogs';
import { PermissionsService } from '../../core/session/permissions-service';
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LifeIdService } from '../../core/format/life-id-service';
import { DevicesService } from '../../core/store/devices-service';
import { once } from '../../core/editing/once';
import { injectSameRecord } from '../../core/editing/same-record';
import { injectAsk } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';

const all = -1;

const states: readonly { status: number; label: LabelKey; caution?: LabelKey }[] = [
  { status: 0, label: 'deactivated', caution: 'need_to_activate_box' },
  { status: 1, label: 'inactiv', caution: 'need_to_activate_box' },
  { status: 2, label: 'activ' },
  { status: 9, label: 'too_few_calves', caution: 'not_enough_calves' },
];
const keyOf = ({ taxi_id, box_nr }: LomSelectionBox) => `${taxi_id} ${box_nr}`;
const stateOf = ({ status }: LomSelectionBox) => states.find((state) => state.status === status);

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    life_id_to_box_modal: Dialog<{ life_id: Pick<AssignableLifeId, 'LifeId'> }>;
  }
}

/** The dialog "life_id_to_box_modal": puts an ear tag into a box that a milk taxi feeds. */
@Component({
  selector: 'life-id-to-box-modal',
  imports: [
    ChoiceComponent,
    DialogButtonsComponent,
    EmptyComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    OvSelectPpComponent,
    SelectListComponent,
  ],
  templateUrl: './life-id-to-box-modal.component.html',
  styleUrl: './life-id-to-box-modal.component.css',
  host: { class: 'dialog' },
})
export class LifeIdToBoxModalComponent implements ModalBody<'life_id_to_box_modal'> {
  readonly settings = input.required<ModalRequest<'life_id_to_box_modal'>>();
  readonly close = output<undefined>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly permissions = inject(PermissionsService);
  private readonly taxis = inject(PvnSettingsService);
  private readonly ask = injectAsk();
  private readonly inUse = inject(BoxesListService);
  private readonly sameRecord = injectSameRecord();
  private readonly holderName = injectHolderName();

  protected readonly title = computed(() => {
    const tag = this.lifeIds.displayLifeId(this.settings().life_id.LifeId).replace(' ', '\u00a0');
    return `${this.converters.getLabel('earmark_to_box')}: ${tag}`;
  });

  /** Those that know their boxes. */
  private readonly taxiItems = computed(() => {
    const [all, selected] = [this.taxis.available_pvn(), this.taxis.selected_pvn()];
    const knowing = all.filter(({ settings }) => isSet(settings?.['ident']));
    return [...knowing, ...(selected && knowing.length === 0 ? [selected] : [])].map((taxi) => ({
      key: taxi.taxi_id ?? '',
      value: this.devices.getDeviceName(taxi),
    }));
  });
  /** Begins with the taxi of all screens, and leaves that choice alone. */
  protected readonly taxi = new Choice(
    this.taxiItems,
    (taxis) => taxis.find(({ key }) => key === this.taxis.selected_pvn()?.taxi_id) ?? taxis[0],
  );
  protected readonly hasSeveralTaxis = computed(
    () => this.taxis.available_pvn().length > 1 || this.taxi.isMissing(),
  );

  protected readonly stateItems: readonly SelectItem[] = [
    { key: all, value: this.converters.getLabel('alle') },
    ...states.map(({ status, label }) => ({
      key: status,
      value: this.converters.getLabel(label),
    })),
  ];
  protected readonly status = signal<string | number>(all);

  /** The cloud reaches several farm servers: each knows the boxes of its own taxis. */
  private readonly servers = computed(() => {
    if (!this.permissions.isCloud()) return [undefined];
    const all = this.devices.getVelmoraPvnDevices();
    const online = all.filter(({ last_state }) => last_state === 'ONLINE');
    return (online.length > 0 ? online : all).map(({ velmora }) => velmora);
  });
  /** Whoever takes a box into use, or out of it, changes its state. */
  private readonly boxesInUse = computed(() => this.inUse.boxes.map(boxKey).join());
  protected readonly answers = injectAsked(
    () => this.servers().map(getAllPvn4BoxesForLomSelection),
    { renewed: this.boxesInUse },
  );
  protected readonly boxes = computed(
    () => new Map(this.answers.data()?.flatMap((boxes) => boxes.map((box) => [keyOf(box), box]))),
  );
  protected readonly items = computed(() => {
    const taxi = this.taxi.isMissing() ? undefined : this.taxi.item();
    return Array.from(this.boxes()).flatMap(([key, box]): SelectItem[] => {
      const isShown = [all, box.status].includes(Number(this.status()));
      if (!isShown || !taxi || box.taxi_id !== taxi.key) return [];
      const state = stateOf(box);
      return [
        {
          key,
          value: `${this.converters.getLabel('box')} ${box.box_nr}`,
          detail: taxi.value,
          remark: state && this.converters.getLabel(state.label),
          number: box.box_nr,
          disabled: !!this.bearer() || this.isGone(),
        },
      ];
    });
  });
  /** The box that has got the ear tag meanwhile. */
  protected readonly bearer = computed(() => {
    const { LifeId } = this.settings().life_id;
    const [box] = this.lifeIds.getLifeIdUsage(LifeId, 'BOXES') ?? [];
    return box && this.holderName(LifeId, box);
  });
  protected readonly isGone = injectGoneTag(() => this.settings().life_id.LifeId);
  protected readonly isMarked = () => false;

  protected readonly saveModal = once(async ({ key, value, detail }: SelectItem): Promise<void> => {
    const box = this.boxes().get(String(key));
    if (!box) return;
    const { box_nr: box_number, taxi_id } = box;
    // The ear tag must not wake a box into which other calves have come.
    const isSame = this.sameRecord(`${value} (${detail ?? ''})`, () => [
      this.boxes().get(String(key))?.status,
      this.inUse.getBox({ taxi_id, box_number })?.box_id,
    ]);
    const content = stateOf(box)?.caution;
    const question = { header: 'caution', content, cancel_button: 'no', ok_button: 'yes' } as const;
    if (content && !(await answerOf(this.config, { type: 'text_dialog', ...question }))) return;
    if (!(await isSame())) return;
    await this.setPvn4LifeId(box);
  });

  /** A refusal leaves the dialog open, so that another box can be chosen. */
  private async setPvn4LifeId({ taxi_id, box_nr, velmora }: LomSelectionBox): Promise<void> {
    const data = { taxi_id, box_number: box_nr, life_id: this.settings().life_id.LifeId };
    const { state } = await this.ask(setPvn4LifeId(data, velmora), { tellRefusal: 'error_saving' });
    if (state === 'done') this.close.emit(undefined);
  }
}
