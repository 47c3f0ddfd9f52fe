import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { InputComponent } from '../../controls/input/input.component';
import type { CustomPopover } from '../../controls/input/input-field';
import type { InputResult } from '../../controls/input/input-rules';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import {
  accountRules,
  emptyEntry,
  isRepetition,
  isRight,
  repetitions,
  userFields,
  type AccountEntry,
  type AccountField,
} from './account';

interface Look {
  label: LabelKey;
  icon: IconName;
  autocomplete: string;
}

const looks: Readonly<Record<AccountField, Look>> = {
  farm: { label: 'farm', icon: 'farm', autocomplete: 'organization' },
  username: { label: 'username', icon: 'user', autocomplete: 'username' },
  // Browsers fill a stored password into every other kind of password field.
  password: { label: 'password', icon: 'lock', autocomplete: 'new-password' },
  password_validate: { label: 'password_repeat', icon: 'lock', autocomplete: 'new-password' },
  mail: { label: 'email', icon: 'mail', autocomplete: 'email' },
  mail_validate: { label: 'email_validate', icon: 'mail', autocomplete: 'email' },
};

/** What only the server can judge: right or not yet known, or else what is wrong. */
export type Verdicts = Partial<Record<AccountField, boolean | LabelKey>>;

/** The fields of an account, each with a sign that says whether it is right. */
@Component({
  selector: 'app-account-fields',
  imports: [IconComponent, InputComponent, LabelPipe],
  template: `
    @for (field of fields(); track field.name) {
      <div class="field" [class.repeats]="repeats(field.name)">
        <app-input
          [name]="field.name"
          [type]="field.type"
          [label]="field.label | label"
          [icon]="field.icon"
          [min]="field.min"
          [max]="field.max"
          [autocomplete]="field.autocomplete"
          [placeholder]="
            keeps_password() && field.type === 'password' ? ('password_unchanged' | label) : ''
          "
          [input]="entry()[field.name]"
          [trigger_validation]="attempts()"
          [custom_popover]="messages()[field.name]"
          (output)="take(field.name, $event)"
          (focus_out)="leave(field.name)"
        />
        @if (isRight(field.name)) {
          <app-icon name="check" />
        } @else if (left().has(field.name) && entry()[field.name]) {
          <app-icon name="close" class="wrong" />
        }
      </div>
    }
  `,
  styleUrl: './account-fields.component.css',
})
export class AccountFieldsComponent {
  readonly names = input(userFields);
  readonly entry = model<Readonly<AccountEntry>>(emptyEntry);
  readonly verdicts = input<Verdicts>({});
  /** The account exists, and its password stays as long as no new one is typed. */
  readonly keeps_password = input(false);

  protected readonly repeats = isRepetition;
  private readonly converters = inject(Converters);
  /** What each field has said of its entry: one that was cut back is wrong, too. */
  private readonly accepted = signal<Partial<Record<AccountField, boolean>>>({});
  protected readonly left = signal<ReadonlySet<AccountField>>(new Set());
  /** Each one makes every field take its entry as it stands here, and tell what is wrong with it. */
  protected readonly attempts = signal(0);

  protected readonly fields = computed(() =>
    this.names().map((name) => ({ name, ...looks[name], ...accountRules[name] })),
  );
  /** The labels of what is still to be entered or mended. */
  readonly missing = computed(() =>
    this.names()
      .filter((name) => !this.isRight(name))
      .map((name) => looks[name].label),
  );

  protected readonly messages = computed(() => {
    const messages: Partial<Record<AccountField, CustomPopover>> = {};
    for (const name of this.names()) {
      const verdict = this.verdicts()[name];
      const text = typeof verdict === 'string' ? verdict : this.difference(name);
      messages[name] = text ? { text: this.converters.getLabel(text), style: 'error' } : {};
    }
    return messages;
  });

  /**
   * The entries without the blanks that phones add to what they suggest. Nothing while one of them is
   * wrong, which its field then says.
   */
  finish(): AccountEntry | undefined {
    const texts = Object.entries(this.entry()).map(([name, text]) => [
      name,
      this.converters.checkForWhiteSpace(text),
    ]);
    const entry = Object.fromEntries(texts) as AccountEntry;
    this.entry.set(entry);
    // Otherwise the fields would keep the blanks, and report them as a new entry.
    this.attempts.update((count) => count + 1);
    return this.names().every((name) => this.isRight(name)) ? entry : undefined;
  }

  protected take(name: AccountField, { value, error_length, error_validation }: InputResult): void {
    const isAccepted = !error_length && !error_validation;
    this.accepted.update((accepted) => ({ ...accepted, [name]: isAccepted }));
    if (value !== this.entry()[name]) {
      this.entry.update((entry) => ({ ...entry, [name]: String(value) }));
    }
  }

  protected leave(name: AccountField): void {
    this.left.update((left) => new Set(left).add(name));
  }

  protected isRight(name: AccountField): boolean {
    const isAccepted = isRepetition(name) || (this.accepted()[name] ?? true);
    const isEntered = isRight(this.entry(), name, this.keeps_password());
    return isAccepted && isEntered && (this.verdicts()[name] ?? true) === true;
  }

  /** Half a repetition is no difference while somebody types it. */
  private difference(name: AccountField): LabelKey | undefined {
    if (!isRepetition(name)) return undefined;
    const entry = this.entry();
    const { of, text } = repetitions[name];
    const isBegun = !this.left().has(name) && entry[of].startsWith(entry[name]);
    return entry[name] !== '' && entry[name] !== entry[of] && !isBegun ? text : undefined;
  }
}
