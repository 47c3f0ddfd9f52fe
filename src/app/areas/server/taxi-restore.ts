/**
 * A milk taxi that gets a backup. It may take ten minutes, in which the app serves for other things: on
 * whatever page its user is, he sees or hears what came of it.
 */
import { inject, Injectable, linkedSignal, signal } from '@angular/core';
import { Config } from '../../core/app/config';
import type { LabelKey } from '../../core/format/label-keys';
import { LoginService } from '../../core/session/login-service';
import { demoWord, injectAsk } from '../../core/transport/ask';
import { restoreTaxiBackup, type TaxiBackup } from './backup-commands';

interface Notice {
  readonly kind: 'good' | 'bad';
  readonly text: LabelKey;
}

/** By the word of the taxi, or by what has become of the command. */
const notices: Readonly<Record<string, Notice>> = {
  done: { kind: 'good', text: 'backup_successful' },
  ERROR_TAXI: { kind: 'bad', text: 'selected_taxi_not_found' },
  ERROR_POWER_SUPPLY: { kind: 'bad', text: 'no_power_supply' },
  ERROR_UPLOAD: { kind: 'bad', text: 'error_upload_to_taxi' },
  [demoWord]: { kind: 'bad', text: 'demo_saves_nothing' },
  timeout: { kind: 'bad', text: 'taxi_backup_unsure' },
  offline: { kind: 'bad', text: 'change_unsent' },
};

interface State {
  /** The name of the taxi that gets a backup now. */
  readonly target?: string;
  /** What came of the last one stays until another one is looked for. */
  readonly notice?: Notice;
}

@Injectable({ providedIn: 'root' })
export class TaxiRestore {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);

  readonly state = linkedSignal<unknown, State>({
    source: () => this.login.getFarmId(),
    computation: () => ({}),
  });
  /** The page that shows it is open. */
  readonly isInView = signal(false);

  async begin(backup: TaxiBackup, taxi_id: string | number, target: string): Promise<void> {
    const farm = this.login.getFarmId();
    this.state.set({ target });
    const answer = await this.ask(restoreTaxiBackup(backup, taxi_id), { loading: '' });
    // Somebody has turned to another farm.
    if (farm !== this.login.getFarmId()) return;
    const word = answer.state === 'refused' ? answer.word : answer.state;
    const notice = notices[word] ?? { kind: 'bad', text: 'taxi_backup_refused' };
    this.state.set({ notice });
    if (this.isInView()) return;
    this.config.openModal({ type: 'info_dialog', header: 'PVN_126', content: notice.text });
  }
}
