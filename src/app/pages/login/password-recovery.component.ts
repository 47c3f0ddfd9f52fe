import { Component, inject, output, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputComponent } from '../../controls/input/input.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { request } from '../../core/transport/request';
import { WsHandler } from '../../core/transport/ws-handler';
import { fieldsOf } from './fields';

type Result = 'sent' | 'unknown account' | 'failed';

/** Asks the cloud service to send the user a mail with which he can set a new password. */
@Component({
  selector: 'app-password-recovery',
  imports: [IconComponent, InputComponent],
  templateUrl: './password-recovery.component.html',
  styleUrl: './password-recovery.component.css',
})
export class PasswordRecoveryComponent {
  readonly back = output();

  protected readonly converters = inject(Converters);
  protected readonly result = signal<Result | undefined>(undefined);
  private readonly config = inject(Config);
  private readonly wsHandler = inject(WsHandler);

  protected async submit(event: Event): Promise<void> {
    event.preventDefault();
    const { farm, username } = fieldsOf(event, this.converters);
    const outcome = await request(this.config, this.wsHandler, {
      cmd: 'PASSWORD_RECOVERY',
      farm,
      username,
    });
    if (outcome.state === 'aborted') return;
    const isUnknown = outcome.state === 'refused' && outcome.word === 'INVALID_ACCOUNT';
    this.result.set(outcome.state === 'done' ? 'sent' : isUnknown ? 'unknown account' : 'failed');
  }
}
