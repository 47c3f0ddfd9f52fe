import { Component, computed, inject } from '@angular/core';
import {
  criterionOf,
  processOf,
  readAlarmSettings,
  type AlarmSetting,
} from '../../../areas/taxis/alarm-rules';
import { deleteAlarmSetting, getAlarmSettings } from '../../../areas/taxis/taxi-rules-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/app/dialogs';
import { once } from '../../../core/app/once';
import { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { injectAsk } from '../../../core/transport/ask';
import { isSet } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectRowFocus } from '../focus-row';
import { injectToldByServer } from '../told-by-server';
import { limitText } from './limit-units';
import { RowActionsComponent } from '../row-actions.component';

/** Limits for what the taxis of a farm server do. */
@Component({
  selector: 'app-pvn-settings-alerts',
  imports: [
    EmptyComponent,
    IconComponent,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
    RowActionsComponent,
  ],
  templateUrl: './pvn-settings-alerts.component.html',
  styleUrl: '../rules.css',
})
export class PvnSettingsAlertsComponent {
  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly ask = injectAsk();
  private readonly focusRow = injectRowFocus();

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly list = injectToldByServer({
    event: 'EVENT_pvn4_alarm_settings',
    get: getAlarmSettings,
    read: readAlarmSettings,
  });
  /** Those of the demo are named by labels. */
  private readonly rules = computed(() => {
    const rules = this.list.entries();
    if (!this.isDemo()) return rules;
    return rules?.map((rule) => ({
      ...rule,
      name: rule.name && this.converters.getLabel(labelKey(rule.name)),
    }));
  });
  protected readonly rows = computed(() =>
    this.rules()?.map((rule) => {
      const [process, criterion] = [processOf(rule), criterionOf(rule)];
      return {
        rule,
        type: process && this.converters.getLabel(process.label),
        criterion: criterion && this.converters.getLabel(criterion.label),
        limit: criterion && limitText(criterion.kind, rule.number, this.converters),
      };
    }),
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-alerts';
  }

  /** Without a rule it adds one. */
  protected readonly edit = once(async (rule?: AlarmSetting): Promise<void> => {
    const isSaved = await answerOf(this.config, {
      type: 'pvn-settings-alerts-modal',
      server: this.list.address(),
      rules: this.rules,
      alarm_setting_id: rule?.alarm_setting_id,
    });
    if (isSaved) this.list.asked.again();
  });

  protected readonly deleteAlarm = once(async (rule: AlarmSetting): Promise<void> => {
    const server = this.list.address();
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'delete_alarm',
      content_no_label: this.converters.getExtLabel('delete_entry', rule.name),
      ok_button: 'delete',
      cancel_button: 'cancel',
    });
    if (!isSure) return;
    const place = this.rules()?.findIndex(
      ({ alarm_setting_id: id }) => id === rule.alarm_setting_id,
    );
    const command = deleteAlarmSetting(server, rule);
    const { state } = await this.ask(command, { tellRefusal: 'alarm_not_deleted' });
    if (state === 'done') {
      this.list.asked.change((rules) =>
        rules.filter(({ alarm_setting_id: id }) => id !== rule.alarm_setting_id),
      );
      this.focusRow(place ?? 0);
    }
    this.list.asked.again();
  });
}
