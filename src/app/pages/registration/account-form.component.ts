import {
  Component,
  computed,
  effect,
  inject,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { checkFarm, type FarmAccount } from '../../areas/registration/registration-commands';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { registerEntries } from '../../core/editing/section-entries';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { injectAsk } from '../../core/transport/ask';
import {
  accountRules,
  emptyEntry,
  type AccountEntry,
  type AccountField,
} from '../../widgets/account/account';
import {
  AccountFieldsComponent,
  type Verdicts,
} from '../../widgets/account/account-fields.component';

const typingPause = 500;

/** The account of a new farm: a name that is still free, and its first user. */
@Component({
  selector: 'app-account-form',
  imports: [AccountFieldsComponent, LabelPipe, WaitButtonComponent],
  templateUrl: './account-form.component.html',
  styleUrl: './account-form.component.css',
})
export class AccountFormComponent {
  readonly submitted = output<FarmAccount>();

  private readonly converters = inject(Converters);
  private readonly ask = injectAsk();
  private readonly fields = viewChild.required(AccountFieldsComponent);
  protected readonly names = Object.keys(emptyEntry) as AccountField[];

  protected readonly entry = signal<Readonly<AccountEntry>>(emptyEntry);
  private readonly farm = computed(() => this.entry().farm);
  /** The last name that the cloud has judged. */
  private readonly judged = signal<{ farm: string; isFree: boolean } | undefined>(undefined);

  protected readonly verdicts = computed((): Verdicts => {
    const judged = this.judged();
    if (judged?.farm !== this.converters.checkForWhiteSpace(this.farm())) return { farm: false };
    return { farm: judged.isFree || 'farm_exists_valid' };
  });

  constructor() {
    registerEntries({
      hasChanges: () => Object.values(this.entry()).some(Boolean),
      drop: () => this.entry.set(emptyEntry),
    });
    effect((onCleanup) => {
      const name = this.farm();
      const isJudged = untracked(this.verdicts).farm !== false;
      if (isJudged || name.length < (accountRules.farm.min ?? 0)) return;
      let timer: ReturnType<typeof setTimeout>;
      const check = async () => {
        const { state } = await this.ask(checkFarm(name), { loading: '' });
        if (name !== this.farm()) return;
        // Nobody could go on without an answer.
        if (state === 'timeout' || state === 'offline') checkLater();
        else
          this.judged.set({
            farm: this.converters.checkForWhiteSpace(name),
            isFree: state === 'done',
          });
      };
      const checkLater = () => (timer = setTimeout(() => void check(), typingPause));
      checkLater();
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected submit(event: Event): void {
    event.preventDefault();
    const entry = this.fields().finish();
    if (!entry) return;
    const { farm, username, password, mail } = entry;
    this.submitted.emit({ farm, username, password, mail });
  }
}
