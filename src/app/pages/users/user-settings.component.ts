import { Component, computed, DestroyRef, inject } from '@angular/core';
import { faUserPen, faUserPlus, faUserShield } from '@fortawesome/free-solid-svg-icons';
import { getAllFarmUsers, readFarmUsers, type FarmUser } from '../../areas/users/user-commands';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import { answerOf } from '../../core/window/dialogs';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import type { UserWish } from './user-wish';

/** A farm has no more accounts than this. */
const mostUsers = 100;

const headers: Readonly<Record<UserWish['type'], LabelKey>> = {
  add_user: 'edit_user',
  edit_user: 'edit_user',
  edit_user_rights: 'user_rights',
  delete_user: 'confirm_delete',
  delete_current_user: 'confirm_delete',
  delete_farm: 'confirm_delete',
};

/** The accounts of the farm. Who may not manage them sees his own. */
@Component({
  selector: 'app-user-settings',
  imports: [
    EmptyComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    PageComponent,
  ],
  templateUrl: './user-settings.component.html',
  styleUrl: './user-settings.component.css',
})
export class UserSettingsComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly permissions = inject(PermissionsService);
  private readonly help = inject(HelpService);
  private readonly end = inject(DestroyRef);
  private readonly sameRecord = injectSameRecord();

  protected readonly icons = { add: faUserPlus, edit: faUserPen, rights: faUserShield };

  protected readonly farm_users = injectAsked(() => getAllFarmUsers(), {
    answers: { GET_ALL_FARM_USERS: readFarmUsers },
  });

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly mayManage = computed(() =>
    this.permissions.getUserAccess('manage', 'settings', 'settings_user_management'),
  );
  protected readonly mayDeleteFarm = computed(() => {
    const { permissions } = this;
    return this.mayManage() && !this.isDemo() && permissions.isCloud() && !permissions.isService();
  });
  /** Why nobody can be added. */
  protected readonly isFull = computed(() => {
    const { converters } = this;
    if (this.isDemo()) return converters.getLabel('demo_saves_nothing');
    const isFull = (this.farm_users.data()?.length ?? 0) >= mostUsers;
    return isFull && converters.getExtLabel('users_at_most', mostUsers);
  });

  protected readonly rows = computed(() =>
    (this.farm_users.data() ?? [])
      .filter((user) => this.mayManage() || this.isOwn(user))
      .map(
        (user) =>
          ({
            user,
            role: user.is_admin ? 'administrator' : user.is_service ? 'service_account' : undefined,
          }) as const,
      ),
  );

  constructor() {
    this.nameHelp();
  }

  private nameHelp(): void {
    this.help.current_identifier = 'velmora-help-settings-user-management';
  }

  private isOwn({ user_id }: FarmUser): boolean {
    return user_id === this.dataHandler.getUserId();
  }

  protected openEditUser(type: 'edit_user' | 'edit_user_rights', { user_id }: FarmUser): void {
    const user = () => this.farm_users.data()?.find((user) => user.user_id === user_id);
    void this.open({ type, user });
  }

  protected openDeleteUser(user: FarmUser): void {
    const { user_id, user_name } = user;
    const type = this.isOwn(user) ? 'delete_current_user' : 'delete_user';
    const present = () => this.farm_users.data()?.find((other) => other.user_id === user_id);
    const isGone = () => this.farm_users.hasData() && !present();
    const isSame = this.sameRecord(user_name, () => present()?.user_name);
    void this.open({ type, user_id, user_name, isGone, isSame });
  }

  protected async open(settings: UserWish): Promise<void> {
    const header = headers[settings.type];
    await answerOf(this.config, { type: 'edit-user-settings-modal', header, settings });
    // The dialog has a help of its own.
    if (!this.end.destroyed) this.nameHelp();
  }
}
