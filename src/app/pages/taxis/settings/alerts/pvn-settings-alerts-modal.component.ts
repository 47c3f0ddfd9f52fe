import { Component, computed, inject, input, output, type Signal } from '@angular/core';
import {
  criterionOf,
  processOf,
  watchedProcesses,
  type AlarmSetting,
} from '../../../../areas/taxis/alarm-rules';
import type { ServerAddress } from '../../../../areas/server/addressing';
import { setAlarmSetting } from '../../../../areas/taxis/taxi-rules-commands';
import { DialogButtonsComponent } from '../../../../controls/dialog/dialog-buttons.component';
import type { InputResult } from '../../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../../controls/select/ov-select-pp.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../../../core/window/dialogs';
import { injectDraft } from '../../../../core/editing/draft';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { DataHandler } from '../../../../core/store/data-handler';
import { DevicesService } from '../../../../core/store/devices-service';
import { KeptTextComponent } from '../kept-text.component';
import { furthestLimit, limitText, limitUnit } from './limit-units';

declare module '../../../../core/window/dialogs' {
  interface DialogTypes {
    /** Edits one of the rules, or a new one when none is named. Closes once the server has it. */
    'pvn-settings-alerts-modal': Dialog<
      {
        server: ServerAddress;
        rules: Signal<readonly AlarmSetting[] | undefined>;
        alarm_setting_id?: AlarmSetting['alarm_setting_id'];
      },
      true
    >;
  }
}

/** Its limit is missing: one of 0 °C would never be reached. */
const newRule: AlarmSetting = { name: '', type: '', subtype: '', number: NaN };
interface RuleForm {
  name: string;
  /** Without a number while the limit is missing. */
  watched: readonly [type: string, subtype: string, number: number | null];
}

const watchedOf = ({ type, subtype, number }: AlarmSetting): RuleForm['watched'] => [
  type,
  subtype,
  Number.isNaN(number) ? null : number,
];

const ruleOf = ({ name, watched: [type, subtype, number] }: RuleForm): AlarmSetting => ({
  name,
  type,
  subtype,
  number: number ?? NaN,
});
const nothing: SelectItem = { key: 0, value: '...' };

/** The dialog "pvn-settings-alerts-modal". What the server refuses stays in it. */
@Component({
  selector: 'app-pvn-settings-alerts-modal',
  imports: [
    DialogButtonsComponent,
    InputTwoWayDatabindingComponent,
    KeptTextComponent,
    LabelPipe,
    OvSelectPpComponent,
    SaveFailureComponent,
  ],
  templateUrl: './pvn-settings-alerts-modal.component.html',
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class PvnSettingsAlertsModalComponent implements ModalBody<'pvn-settings-alerts-modal'> {
  readonly settings = input.required<ModalRequest<'pvn-settings-alerts-modal'>>();
  readonly close = output<true | undefined>();

  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);

  private readonly stored = computed(() => {
    const { rules, alarm_setting_id: id } = this.settings();
    return id === undefined ? newRule : rules()?.find((rule) => rule.alarm_setting_id === id);
  });
  /** A limit of seconds would be a mistake for litres: what is watched is edited whole. */
  protected readonly draft = injectDraft(
    (): RuleForm | undefined => {
      const rule = this.stored();
      return rule && { name: rule.name, watched: watchedOf(rule) };
    },
    {
      tell: (form) => [
        ['name', form.name],
        ['limit', this.wordsOf(ruleOf(form))],
      ],
    },
  );
  protected readonly rule = computed(() => {
    const form = this.draft.value();
    return form && ruleOf(form);
  });
  protected readonly saving = injectSaving(
    this.draft,
    (form, ask) => {
      const { alarm_setting_id, server } = this.settings();
      return ask(setAlarmSetting(server, { alarm_setting_id, ...ruleOf(form) }));
    },
    { fault: () => this.fault(), onlyChanges: true },
  );

  protected readonly types = [
    nothing,
    ...watchedProcesses.map(({ type, label }) => ({
      key: type,
      value: this.converters.getLabel(label),
    })),
  ];
  protected readonly process = computed(() => processOf(this.rule() ?? newRule));
  protected readonly criterion = computed(() => criterionOf(this.rule() ?? newRule));
  protected readonly subtypes = computed(() => [
    nothing,
    ...(this.process()?.criteria ?? []).map(({ subtype, label }) => ({
      key: subtype,
      value: this.converters.getLabel(label),
    })),
  ]);

  /** How the limit is typed, and what it is in the list where that is something else. */
  protected readonly limit = computed(() => {
    const { kind } = this.criterion() ?? {};
    const { number } = this.rule() ?? newRule;
    if (!kind) return undefined;
    const { unit, shown } = limitUnit(kind, this.converters);
    const most = furthestLimit(
      kind,
      this.devices.getPvn4Devices(),
      this.dataHandler.getSettings(),
      this.converters.measures,
    );
    const isListed = kind === 'duration' && !Number.isNaN(number);
    const listed = isListed && limitText(kind, number, this.converters);
    return { unit, value: shown(number), most, listed };
  });

  protected chosen(items: readonly SelectItem[], key: string): SelectItem {
    return items.find((item) => item.key === key) ?? nothing;
  }

  protected chooseType({ key }: SelectItem): void {
    const type = key === 0 ? '' : String(key);
    if (type !== this.rule()?.type) this.watch({ type, subtype: '' });
  }

  protected selectSubtype({ key }: SelectItem): void {
    this.watch({ subtype: key === 0 ? '' : String(key) });
  }

  protected enterLimit({ value, error_length }: InputResult): void {
    const [criterion, rule, limit] = [this.criterion(), this.rule(), this.limit()];
    // The field also tells the limit that it was given, which may be one that nobody could type now.
    if (!criterion || !rule || error_length || Object.is(value, limit?.value)) return;
    const { stored } = limitUnit(criterion.kind, this.converters);
    this.watch({ number: stored(Number(value), this.stored()?.number ?? rule.number) });
  }

  private watch(change: Partial<AlarmSetting>): void {
    this.draft.change({ watched: watchedOf({ ...(this.rule() ?? newRule), ...change }) });
  }

  protected async saveModal(): Promise<void> {
    // Enter comes here too.
    if (this.saving.fault() !== undefined) return;
    await this.saving.save();
    if (this.saving.outcome()?.state === 'done') this.close.emit(true);
  }

  private wordsOf(rule: AlarmSetting): string {
    const criterion = criterionOf(rule);
    if (!criterion) return '';
    const limit = limitText(criterion.kind, rule.number, this.converters);
    return `${this.converters.getLabel(criterion.label)}: ${limit}`;
  }

  private fault(): string | undefined {
    const [rule, stored, limit] = [this.rule(), this.stored(), this.limit()];
    const { converters } = this;
    if (!rule || !stored) return converters.getLabel('alarm_deleted_elsewhere');
    if (!rule.name.trim()) return converters.getLabel('alarm_needs_name');
    // What the server has stays good: a limit from the time of a larger tank, a criterion of a newer one.
    const isKept = (['type', 'subtype', 'number'] as const).every((at) => rule[at] === stored[at]);
    if (isKept && rule.subtype) return undefined;
    if (!limit) return converters.getLabel('alarm_needs_criterion');
    const { value, most } = limit;
    if (Number.isNaN(value)) {
      return `${converters.getLabel('limit')}: ${converters.getLabel('enter_number')}`;
    }
    if (Math.abs(value) <= most) return undefined;
    const unit = limit.unit && `\u00a0${limit.unit}`;
    return converters.getExtLabel('only_integer', -most, unit, most, unit);
  }
}
