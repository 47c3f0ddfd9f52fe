import { Component, computed, DestroyRef, inject, output, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { InputComponent } from '../../controls/input/input.component';
import type { CustomPopover } from '../../controls/input/input-field';
import type { InputResult, InputType } from '../../controls/input/input-rules';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { registerEntries } from '../../core/editing/section-entries';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { injectAsk } from '../../core/transport/ask';
import { accountOf, emptyEntry, lengths, type AccountEntry } from './account';
import { checkFarm, type FarmAccount } from '../../areas/registration/registration-commands';

type FieldName = keyof AccountEntry;

interface Field {
  name: FieldName;
  label: LabelKey;
  icon: IconName;
  type: InputType;
  autocomplete: string;
  min?: number;
  max?: number;
}

const field = (
  name: FieldName,
  label: LabelKey,
  icon: IconName,
  type: InputType,
  autocomplete: string,
  [min, max]: readonly [number?, number?] = [],
): Field => ({ name, label, icon, type, autocomplete, min, max });

const fields: readonly Field[] = [
  field('farm', 'farm', 'farm', 'text', 'organization', lengths.farm),
  field('username', 'username', 'user', 'text', 'username', lengths.username),
  field('password', 'password', 'lock', 'password', 'new-password', lengths.password),
  field('password_validate', 'password_repeat', 'lock', 'password', 'new-password'),
  field('mail', 'email', 'mail', 'mail', 'email', lengths.mail),
  field('mail_validate', 'email_validate', 'mail', 'text', 'email'),
];

/** What is typed twice, and what is said when it differs. */
const repetitions = {
  password_validate: { of: 'password', text: '2times_the_same' },
  mail_validate: { of: 'mail', text: '2times_the_same_mail' },
} as const;

const typingPause = 500;

/** The account of a new farm: a name that is still free, and its first user. */
@Component({
  selector: 'app-account-form',
  imports: [IconComponent, InputComponent, LabelPipe, WaitButtonComponent],
  templateUrl: './account-form.component.html',
  styleUrl: './account-form.component.css',
})
export class AccountFormComponent {
  readonly submitted = output<FarmAccount>();

  private readonly converters = inject(Converters);
  private readonly ask = injectAsk();
  protected readonly fields = fields;

  protected readonly entry = signal<Readonly<AccountEntry>>(emptyEntry);
  private readonly accepted = signal<Readonly<Partial<Record<FieldName, boolean>>>>({});
  private readonly left = signal<ReadonlySet<FieldName>>(new Set());
  /** The last name that the cloud has judged. */
  private readonly judged = signal<{ farm: string; isFree: boolean } | undefined>(undefined);
  /** Makes every field tell what is wrong with it. */
  protected readonly trigger_validation = signal(false);
  private farmTimer?: ReturnType<typeof setTimeout>;
  private triggerTimer?: ReturnType<typeof setTimeout>;

  protected readonly missing = computed(() =>
    fields.filter(({ name }) => !this.isRight(name)).map(({ label }) => label),
  );

  constructor() {
    registerEntries({
      hasChanges: () => Object.values(this.entry()).some(Boolean),
      drop: () => this.entry.set(emptyEntry),
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.farmTimer);
      clearTimeout(this.triggerTimer);
    });
  }

  protected take(name: FieldName, { value, error_length, error_validation }: InputResult): void {
    const isNew = value !== this.entry()[name];
    this.entry.update((entry) => ({ ...entry, [name]: String(value) }));
    const isAccepted = value !== '' && !error_length && !error_validation;
    this.accepted.update((accepted) => ({ ...accepted, [name]: isAccepted }));
    if (name === 'farm' && isNew) this.checkFarmLater(String(value));
  }

  protected leave(name: FieldName): void {
    this.left.update((left) => new Set(left).add(name));
  }

  protected isRight(name: FieldName): boolean {
    const entry = this.entry();
    if (name === 'password_validate' || name === 'mail_validate') {
      return entry[name] !== '' && entry[name] === entry[repetitions[name].of];
    }
    const judged = this.judged();
    const isFree = name !== 'farm' || (judged?.isFree && judged.farm === this.trim(entry.farm));
    return Boolean(this.accepted()[name] && isFree);
  }

  protected readonly popovers = computed((): Partial<Record<FieldName, CustomPopover>> => {
    const { farm } = this.entry();
    const judged = this.judged();
    const isTaken = judged?.isFree === false && judged.farm === this.trim(farm);
    return {
      farm: this.message(isTaken, 'farm_exists_valid'),
      password_validate: this.difference('password_validate'),
      mail_validate: this.difference('mail_validate'),
    };
  });

  protected submit(event: Event): void {
    event.preventDefault();
    const texts = Object.entries(this.entry()).map(([name, text]) => [name, this.trim(text)]);
    const entry = Object.fromEntries(texts) as AccountEntry;
    this.entry.set(entry);
    const account = accountOf(entry);
    if (account) return this.submitted.emit(account);
    this.trigger_validation.set(true);
    this.triggerTimer = setTimeout(() => this.trigger_validation.set(false), 1000);
  }

  /** Half a repetition is no difference while somebody types it. */
  private difference(name: keyof typeof repetitions): CustomPopover {
    const entry = this.entry();
    const { of, text } = repetitions[name];
    const isBegun = !this.left().has(name) && entry[of].startsWith(entry[name]);
    return this.message(entry[name] !== '' && entry[name] !== entry[of] && !isBegun, text);
  }

  private message(isWrong: boolean, text: LabelKey): CustomPopover {
    return isWrong ? { text: this.converters.getLabel(text), style: 'error' } : {};
  }

  private trim(text: string): string {
    return this.converters.checkForWhiteSpace(text);
  }

  private checkFarmLater(name: string): void {
    clearTimeout(this.farmTimer);
    if (name.length < lengths.farm[0]) return;
    this.farmTimer = setTimeout(() => void this.checkFarm(name), typingPause);
  }

  private async checkFarm(name: string): Promise<void> {
    const { state } = await this.ask(checkFarm(name), { loading: '' });
    if (name !== this.entry().farm) return;
    // Nobody could go on without an answer.
    if (state === 'timeout' || state === 'offline') this.checkFarmLater(name);
    else this.judged.set({ farm: this.trim(name), isFree: state === 'done' });
  }
}
