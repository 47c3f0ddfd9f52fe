import { Component, inject, output, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputComponent } from '../../controls/input/input.component';
import { recoverPassword } from '../../areas/login/login-commands';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { injectAsk } from '../../core/transport/ask';
import { complain, fieldsOf, type Complaints } from './fields';

type Result = 'sent' | 'unknown account' | 'failed';

/** Asks the cloud service to send the user a mail with which he can set a new password. */
@Component({
  selector: 'app-password-recovery',
  imports: [IconComponent, InputComponent, LabelPipe],
  templateUrl: './password-recovery.component.html',
  styleUrl: './password-recovery.component.css',
})
export class PasswordRecoveryComponent {
  readonly back = output();

  private readonly converters = inject(Converters);
  protected readonly result = signal<Result | undefined>(undefined);
  protected readonly complaints = signal<Complaints>({});
  private readonly ask = injectAsk();

  protected async submit(event: Event): Promise<void> {
    event.preventDefault();
    const fields = fieldsOf(event, this.converters);
    const complaints = complain(event, fields, this.converters);
    this.complaints.set(complaints ?? {});
    if (complaints) return;
    const { farm = '', username = '' } = fields;
    const answer = await this.ask(recoverPassword(farm, username));
    if (answer.state === 'aborted') return;
    const isUnknown = answer.state === 'refused' && answer.word === 'INVALID_ACCOUNT';
    this.result.set(answer.state === 'done' ? 'sent' : isUnknown ? 'unknown account' : 'failed');
  }
}
