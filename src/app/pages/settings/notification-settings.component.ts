import { faPalette } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { isTicked } from '../../controls/toggle/toggle';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { PermissionsService } from '../../core/session/permissions-service';
import type { Saving } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import { labelKey } from '../../core/format/label-keys';
import type { NotificationCategory, Settings } from '../../core/store/records';
import { isSet } from '../../core/values';
import { PageComponent } from '../../shell/frame/page.component';
import { lightColors } from '../../shell/dialogs/light-colors';
import { HelpService } from '../../shell/help/help-service';
import { injectMobileConnection } from './mobile-connection';
import { injectSettingsForm } from './settings-draft';
import { switched } from './switched';

const partOf = ({ mobile_usage, notification_display, message_categories }: Settings) => ({
  mobile_usage,
  notification_display,
  message_categories,
});

/** Which notifications are listed and how they look, and whether the app may use mobile data. */
@Component({
  selector: 'app-notification-settings',
  imports: [IconComponent, LabelPipe, OvCheckboxComponent, PageComponent, SaveComponent],
  templateUrl: './notification-settings.component.html',
  styleUrl: './notification-settings.component.css',
})
export class NotificationSettingsComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly connection = injectMobileConnection();
  protected readonly isCloudApp = inject(PermissionsService).isCloudApp();

  private readonly form = injectSettingsForm(partOf, {
    keys: { message_categories: ({ type }) => type },
    tell: ({ message_categories = [] }) =>
      message_categories.map(({ name = '', color = '' }) => {
        const key = lightColors.get(color);
        return [labelKey(name), key ? this.converters.getLabel(key) : ''];
      }),
  });
  protected readonly draft = this.form.draft;
  protected readonly saving: Saving = {
    ...this.form.saving,
    save: () => this.saveNotificationsSettings(),
  };

  protected readonly categories = computed(() =>
    (this.draft.value()?.message_categories ?? []).map((category) => ({
      category,
      isOn: isTicked(category.state),
      name: category.name ? this.converters.getLabel(labelKey(category.name)) : '',
    })),
  );
  protected readonly palette = faPalette;

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-notifications';
  }

  protected turn({ type, state }: NotificationCategory, isOn: boolean): void {
    this.changeCategory(type, { state: switched(state, isOn) });
  }

  protected async openColorPicker({ type, color }: NotificationCategory): Promise<void> {
    const picked = await answerOf(this.config, {
      type: 'color_picker',
      header: 'color_picker',
      selected_color: color,
    });
    if (picked?.selected_color) this.changeCategory(type, { color: picked.selected_color });
  }

  private changeCategory(
    type: NotificationCategory['type'],
    part: Partial<NotificationCategory>,
  ): void {
    const all = this.draft.value()?.message_categories ?? [];
    const message_categories = all.map((old) => (old.type === type ? { ...old, ...part } : old));
    this.draft.change({ message_categories });
  }

  private async saveNotificationsSettings(): Promise<void> {
    if (!(await this.connection.ready(isSet(this.draft.value()?.mobile_usage)))) return;
    await this.form.saving.save();
    this.connection.done();
  }
}
