import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { injectSameRecord } from '../../core/editing/same-record';
import { LoginService } from '../../core/session/login-service';
import { Converters } from '../../core/format/converters';
import { markup } from '../../core/format/markup';
import { machineName } from '../../core/store/device-names';
import { isSet } from '../../core/values';
import type { FeederGroups, FeedingGroup } from './feeder-groups';
import type { GroupEditing } from './group-editing';

/** How long the tick stays after a save. */
const tickTime = 5000;

/** Resets a group and saves its curves. Between the two buttons one sign says how things are. */
@Component({
  selector: 'app-group-bar',
  imports: [IconComponent, LabelPipe],
  templateUrl: './group-bar.component.html',
  styleUrl: './group-bar.component.css',
})
export class GroupBarComponent {
  readonly editing = input.required<GroupEditing>();
  readonly groups = input.required<FeederGroups>();
  readonly group = input.required<FeedingGroup>();
  /** Why nothing can be saved, in few words. */
  readonly fault = input.required<string | undefined>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);
  private readonly sameRecord = injectSameRecord();

  protected readonly isSaved = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly isOffline = computed(
    () =>
      this.login.getOnlineState() !== 'LOGGED_IN_ONLINE' ||
      this.groups().feeder()?.last_state === 'OFFLINE',
  );
  protected readonly canSave = computed(
    () =>
      this.editing().hasChanges() &&
      !this.editing().isSaving() &&
      this.fault() === undefined &&
      !this.isOffline() &&
      !this.isDemo(),
  );
  protected readonly whyNoReset = computed(() => {
    const { isFirst, has_calves } = this.group();
    if (isFirst) return this.converters.getLabel('reset_first_group');
    if (has_calves === undefined) return this.converters.getLabel('reset_calves_unknown');
    return has_calves ? this.converters.getLabel('reset_without_calves') : undefined;
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  private readonly name = computed(() => {
    const label = this.converters.getLabel.bind(this.converters);
    const feeder = this.groups().feeder();
    const group = `${label('feeding_group')} ${this.group().group_nr + 1}`;
    return feeder ? `${machineName(feeder, label)}: ${group}` : group;
  });

  /** The page may turn to another feeder, which has a group of this number too. */
  private sameGroup(): () => Promise<boolean> {
    return this.sameRecord(this.name(), () => [
      this.groups().feeder()?.feeder_mac,
      this.group().group_nr,
    ]);
  }

  protected async saveGraph(): Promise<void> {
    const isSame = this.sameGroup();
    const label = this.converters.getLabel.bind(this.converters);
    const changes = this.editing()
      .changes()
      .map(
        ({ kind, change }) =>
          markup`<li><strong>${label(kind.label)}</strong> – ${label(change)}</li>`,
      );
    const isSure = await answerOf(this.config, {
      type: 'save_curve_dialog',
      header: 'NAV_HELP_save_curve',
      ok_button: 'NAV_HELP_save_curve',
      cancel_button: 'abort',
      content_no_label: markup`<ul>${changes}</ul>`,
    });
    if (!isSure || !(await isSame()) || !(await this.editing().save())) return;
    this.isSaved.set(true);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.isSaved.set(false), tickTime);
  }

  protected async resetCurve(): Promise<void> {
    const isSame = this.sameGroup();
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'CONFIRM_DELETE_GROUP',
      content_no_label: this.name(),
      ok_button: 'NAV_HELP_curve_reset',
      cancel_button: 'cancel',
    });
    if (!isSure || !(await isSame()) || this.whyNoReset()) return;
    if (await this.groups().clearGroup(this.group().group_nr)) this.editing().drop();
  }
}
