import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import { deleteWeighing, editWeighing } from '../../areas/weighing/weighing-commands';
import { weighingId } from '../../areas/weighing/weighing-list';
import type { WeighingEntry } from '../../areas/weighing/weighing-records';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import type { CustomPopover } from '../../controls/input/input-field';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf, type ModalBody, type ModalRequest } from '../../core/window/dialogs';
import { injectDraft } from '../../core/editing/draft';
import { once } from '../../core/editing/once';
import { sendWhole } from '../../core/editing/send-whole';
import { FieldFaults } from '../../core/editing/field-faults';
import { PermissionsService } from '../../core/session/permissions-service';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk, type Answer, type AskOne } from '../../core/transport/ask';
import { intOf, isSet, numberOf } from '../../core/values';
import { earTagOf, editedWeighing, formOf, type WeighingForm } from './edited-weighing';
import { IdentityComponent, identityLabels } from './identity.component';
import { identitiesOf, weighingRow, type WeighingRow } from './weighing-row';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** One weighing of a scale, or of "CLOUD", as it was told. */
    edit_weight: Dialog<Omit<Words, 'content'> & { content: { pj: string; entry: WeighingEntry } }>;
  }
}

/** No calf is heavier, in kg. */
const heaviest = 1999;
/** Milliseconds that a save waits for the scale to tell its weighings anew. */
const patience = 10_000;

/** The dialog "edit_weight": corrects a weighing, or deletes it. */
@Component({
  selector: 'app-edit-weight',
  imports: [
    DialogButtonsComponent,
    IconButtonComponent,
    IconComponent,
    IdentityComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    WaitButtonComponent,
  ],
  templateUrl: './edit-weight.component.html',
  styleUrl: './edit-weight.component.css',
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class EditWeightComponent implements ModalBody<'edit_weight'> {
  readonly settings = input.required<ModalRequest<'edit_weight'>>();
  readonly close = output<undefined>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly faults = inject(FieldFaults);
  private readonly permissions = inject(PermissionsService);
  private readonly scalora = inject(ScaloraService);
  private readonly ask = injectAsk();
  private readonly sameRecord = injectSameRecord();

  private readonly entry = computed(() => {
    const { pj, entry } = this.settings().content;
    const list = this.scalora.getListWeighings(pj) ?? [];
    // Once it is corrected, another record stands for it.
    const id = weighingId(entry);
    return list.includes(entry) ? entry : list.find((other) => weighingId(other) === id);
  });
  private readonly row = computed(() => {
    const entry = this.entry();
    return entry && weighingRow(entry, this.scalora);
  });
  /** One that somebody has deleted stays on show. */
  private readonly shown = linkedSignal<WeighingRow | undefined, WeighingRow | undefined>({
    source: this.row,
    computation: (row, previous) => row ?? previous?.value,
  });

  protected readonly draft = injectDraft<WeighingForm | undefined>(
    () => {
      const row = this.row();
      return row && formOf(row, this.converters);
    },
    {
      tell: ({ weight, container = '', eartag }) => [
        ['weight', this.converters.measures.weight.text(weight)],
        ['eartag', eartag],
        ['edit_container', String(container)],
      ],
    },
  );

  protected readonly title = computed(() => {
    const name = this.converters.getLabel(this.settings().header ?? 'NAV_WeighingDetail');
    const time = this.converters.calcDateTime(intOf(this.shown()?.time) ?? NaN, 'datetime');
    return time ? `${name} - ${time}` : name;
  });
  /** What the scale knew the calf by, where that is no ear tag. */
  protected readonly identity = computed(() => {
    const entry = this.entry();
    const [first] = entry ? identitiesOf(entry, this.scalora, this.converters) : [];
    if (!entry || !first || first.mode === 'lom') return undefined;
    return { ...first, colour: this.scalora.getTemporaryColour(entry) };
  });
  protected readonly identityLabels = identityLabels;
  protected readonly weightUnit = computed(() => this.converters.measures.weight.unit);
  private readonly typedWeight = linkedSignal<string, number | undefined>({
    source: this.weightUnit,
    computation: () => undefined,
  });
  /** What the scale has told, in the steps in which scales show it. */
  protected readonly shownWeight = computed(() => {
    const { weight } = this.draft.entries();
    return weight === undefined
      ? this.shown()?.weight_sort
      : (this.typedWeight() ?? this.converters.measures.weight.shown(weight));
  });
  protected readonly mostWeight = computed(() =>
    Math.ceil(this.converters.measures.weight.shown(heaviest) ?? heaviest),
  );

  /** The scale that does not answer. */
  protected readonly silent = computed(() => {
    const { pj } = this.settings().content;
    const scale = this.scalora.getScales(true).find(({ device_mac }) => device_mac === pj);
    if (pj === 'CLOUD' || scale?.last_state === 'ONLINE') return undefined;
    return scale?.device_name || pj;
  });
  private readonly mayEdit = computed(() =>
    this.permissions.getUserAccess('manage', 'pj', 'pj_weighing_list'),
  );
  /** The scale has not told its weighings since an interruption, so nothing was saved. */
  protected readonly hasWaited = signal(false);
  protected readonly eartagFault = computed((): CustomPopover => {
    const { eartag } = this.draft.entries();
    if (eartag === '' && this.entry()?.lom) {
      return { style: 'warning', text: this.converters.getLabel('weighing_keeps_eartag') };
    }
    if (!eartag || earTagOf(eartag, this.converters)) return {};
    const digits = (this.dataHandler.getSettings().lom?.lom_length ?? 12) - 2;
    return { style: 'error', text: this.converters.getExtLabel('invalid_eartag', digits) };
  });
  /** Nothing can be done with it at all. */
  protected readonly isOut = computed(
    () => !this.mayEdit() || !this.draft.isThere() || this.silent() !== undefined,
  );
  protected readonly blocked = computed((): string | boolean => {
    if (isSet(this.config.is_demo_version())) return this.converters.getLabel('demo_saves_nothing');
    return this.isOut() || this.eartagFault().style === 'error' || (this.faults.first() ?? false);
  });

  /** The scale has not answered, and may still do it. */
  private readonly mayBeDeleted = signal(false);

  constructor() {
    effect(() => {
      if (this.mayBeDeleted() && !this.draft.isThere()) untracked(() => this.end());
    });
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // In a field it would bring a phone's keyboard over the dialog.
    afterNextRender(() => element.querySelector('h2')?.focus());
  }

  /** The field also tells the weight that it was given. */
  protected changeWeight(typed: string | number): void {
    if (typeof typed !== 'number' || Number.isNaN(typed) || typed === this.shownWeight()) return;
    this.typedWeight.set(typed);
    const told = this.row();
    const isTold = typed === told?.weight_sort;
    const { weight } = this.converters.measures;
    this.draft.change({ weight: isTold ? numberOf(told.weight) : weight.to(2).stored(typed) });
  }

  protected changeContainer(container: string | number): void {
    if (typeof container === 'number' && !Number.isNaN(container)) this.draft.change({ container });
  }

  /** Enter comes here too. */
  protected readonly saveWeight = once(async (): Promise<void> => {
    if (this.blocked() || !(await this.hearOthers())) return;
    const form = await this.draft.toSave();
    if (!form) return;
    const answer = await this.ask.together((ask) => sendWhole(this.draft, form, this.send, ask), {
      tellRefusal: 'error_saving',
    });
    if (answer.state === 'done') this.end();
  });

  private readonly send = async (_: WeighingForm, ask: AskOne): Promise<Answer> => {
    const row = this.row();
    if (!row) return { state: 'aborted' };
    return ask(editWeighing(this.settings().content.pj, this.edited(row)));
  };

  /** A weighing is sent whole, with what others have changed during an interruption. */
  private hearOthers(): Promise<boolean> {
    const { pj } = this.settings().content;
    this.hasWaited.set(false);
    return this.ask.together(async (_, isGivenUp) => {
      const isHeard = await this.scalora.hearWeighings(pj, patience);
      if (isGivenUp()) return false;
      this.hasWaited.set(!isHeard);
      return isHeard;
    });
  }

  private edited(row: WeighingRow): WeighingEntry {
    return editedWeighing(row, this.draft.entries(), this.converters);
  }

  protected async deleteWeight(): Promise<void> {
    const isSame = this.sameRecord(this.title(), () => this.entry()?.time);
    const isConfirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'delete_entry_pj',
      ok_button: 'delete_entry_pj',
      cancel_button: 'cancel',
    });
    if (!isConfirmed || !(await this.hearOthers()) || !(await isSame())) return;
    const { pj } = this.settings().content;
    const entry = this.entry();
    const id = pj === 'CLOUD' ? entry?.cloud_id : entry?.id;
    // Meanwhile the scale may have fallen silent.
    if (id === undefined || this.isOut()) return;
    const answer = await this.ask(deleteWeighing(pj, id), { tellRefusal: 'weighing_not_deleted' });
    if (answer.state === 'done') this.end();
    else this.mayBeDeleted.set(answer.state === 'timeout');
  }

  private end(): void {
    this.draft.drop();
    this.close.emit(undefined);
  }
}
