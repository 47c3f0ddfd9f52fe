import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { addUser, updateUser, type FarmUser } from '../../areas/users/user-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { injectDraft } from '../../core/editing/draft';
import { injectSaving } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { emptyEntry } from '../../widgets/account/account';
import { AccountFieldsComponent } from '../../widgets/account/account-fields.component';
import { endOnceSaved } from './end-once-saved';
import { UserFailureComponent } from './user-failure.component';

/** Adds an account, or changes the name, password and mail address of one. */
@Component({
  selector: 'app-user-account',
  imports: [AccountFieldsComponent, DialogButtonsComponent, LabelPipe, UserFailureComponent],
  template: `
    <h2>{{ 'edit_user' | label }}</h2>
    <!-- Fields show a text that others have changed only when they are made anew. -->
    @for (account of [stored()]; track account) {
      <app-account-fields
        class="fields"
        [keeps_password]="!isNew()"
        [verdicts]="isTaken() ? { username: 'username_exists' } : {}"
        [entry]="draft.value() ?? emptyEntry"
        (entryChange)="draft.change($event)"
        (keydown.enter)="enter($event)"
      />
    }
    @if (!isTaken()) {
      <app-user-failure [outcome]="saving.outcome()" />
    }
    <app-dialog-buttons
      ok="save"
      wait="saving"
      [blocked]="saving.fault() ?? false"
      (cancelled)="ended.emit()"
      (confirmed)="save()"
    />
  `,
  host: { class: 'dialog' },
})
export class UserAccountComponent {
  readonly isNew = input(false);
  /** Of an account that exists: nothing once it is deleted. */
  readonly user = input<FarmUser>();
  readonly ended = output();

  private readonly build = inject(BUILD_SETTINGS);
  private readonly converters = inject(Converters);
  private readonly fields = viewChild(AccountFieldsComponent);
  protected readonly emptyEntry = emptyEntry;

  protected readonly draft = injectDraft(
    () => {
      const user = this.user();
      if (!user) return this.isNew() ? emptyEntry : undefined;
      const { user_name: username, mail } = user;
      return { ...emptyEntry, username, mail, mail_validate: mail };
    },
    {
      tell: ({ username, mail }) => [
        ['username', username],
        ['email', mail],
      ],
    },
  );
  protected readonly stored = computed(() => {
    const user = this.user();
    return user && JSON.stringify([user.user_name, user.mail]);
  });

  protected readonly saving = injectSaving(
    this.draft,
    ({ username: user_name, password, mail }, ask) => {
      const user = this.user();
      if (!user) return ask(addUser({ user_name, mail, password }));
      const { password_placeholder } = this.build;
      const password_changed = password !== '' && password !== password_placeholder;
      return ask(
        updateUser({
          user_id: user.user_id,
          user_name,
          mail,
          password: password_changed ? password : password_placeholder,
          password_changed,
        }),
      );
    },
    { fault: () => this.fault() },
  );

  /** The last name that was refused because somebody else has it. */
  private readonly taken = signal<string | undefined>(undefined);
  protected readonly isTaken = computed(() => this.draft.value()?.username === this.taken());

  constructor() {
    endOnceSaved(this.saving, this.ended);
  }

  private fault(): string | undefined {
    const { converters } = this;
    if (!this.draft.isThere()) return converters.getLabel('user_gone');
    // One at a time, as the reason takes room from the fields.
    const [missing] = this.fields()?.missing() ?? [];
    return missing && `${converters.getLabel('still_missing')} ${converters.getLabel(missing)}`;
  }

  /** A field's own buttons take the key themselves. */
  protected enter({ target }: Event): void {
    if (target instanceof HTMLInputElement) void this.save();
  }

  protected async save(): Promise<void> {
    const entry = this.fields()?.finish();
    if (!entry) return;
    await this.saving.save();
    if (this.saving.outcome()?.word === 'USER_EXISTS') this.taken.set(entry.username);
  }
}
