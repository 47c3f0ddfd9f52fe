import { Component, computed, inject } from '@angular/core';
import {
  criterionOf,
  processOf,
  readAlarmSettings,
  type AlarmSetting,
} from '../../../../areas/taxis/alarm-rules';
import { deleteAlarmSetting, getAlarmSettings } from '../../../../areas/taxis/taxi-rules-commands';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../../controls/state/empty.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { injectGivenName } from '../../../../core/format/given-name';
import { once } from '../../../../core/editing/once';
import { Converters } from '../../../../core/format/converters';
import { HelpService } from '../../../../shell/help/help-service';
import { injectDeleteRow } from '../delete-row';
import { RulesPageComponent } from '../rules-page.component';
import { injectToldByServer } from '../told-by-server';
import { limitText } from './limit-units';
import { RowActionsComponent } from '../row-actions.component';

/** Limits for what the taxis of a farm server do. */
@Component({
  selector: 'app-pvn-settings-alerts',
  imports: [EmptyComponent, IconComponent, LabelPipe, RowActionsComponent, RulesPageComponent],
  templateUrl: './pvn-settings-alerts.component.html',
  styleUrl: '../rules.css',
})
export class PvnSettingsAlertsComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly givenName = injectGivenName();

  protected readonly list = injectToldByServer({
    event: 'EVENT_pvn4_alarm_settings',
    get: getAlarmSettings,
    read: readAlarmSettings,
  });
  private readonly rules = computed(() =>
    this.list
      .entries()
      ?.filter(({ type }) => type)
      .map((rule) => ({ ...rule, name: this.givenName(rule.name) })),
  );
  protected readonly unreadable = computed(
    () => (this.list.entries()?.length ?? 0) - (this.rules()?.length ?? 0),
  );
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

  private readonly delete = injectDeleteRow(this.list.asked, () =>
    (this.rules() ?? []).map(({ alarm_setting_id: id, name }) => ({ id, name })),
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

  protected deleteAlarm(rule: AlarmSetting): Promise<void> {
    const { alarm_setting_id: id } = rule;
    return this.delete(id, {
      header: 'delete_alarm',
      command: deleteAlarmSetting(this.list.address(), rule),
      refusal: 'alarm_not_deleted',
      without: (rules) => rules.filter(({ alarm_setting_id }) => alarm_setting_id !== id),
    });
  }
}
