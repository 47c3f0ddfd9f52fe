import { NgTemplateOutlet } from '@angular/common';
import type { LabelKey } from '../../core/format/label-keys';
import { Component, inject, input, output, signal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputComponent } from '../../controls/input/input.component';
import { SilentServerComponent } from '../../controls/state/silent-server.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { lasting } from '../../core/app/lasting';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ServerState } from '../../core/transport/protocol';
import { complain, fieldsOf, type Complaints } from './fields';
import type { Credentials } from './login-flow';

/** One way to log in: its head tells whether the server answers, its body has the form. */
@Component({
  selector: 'app-login-panel',
  imports: [
    IconComponent,
    InputComponent,
    LabelPipe,
    NgTemplateOutlet,
    SilentServerComponent,
    WaitButtonComponent,
  ],
  templateUrl: './login-panel.component.html',
  styleUrl: './login-panel.component.css',
})
export class LoginPanelComponent {
  readonly type = input.required<'CLOUD' | 'LOCAL'>();
  readonly server = input.required<ServerState>();
  readonly isOpen = input.required<boolean>();
  /** The user can open and close the panel. */
  readonly canToggle = input.required<boolean>();
  /** Label key of why the last login did not work. */
  readonly problem = input<LabelKey>();
  readonly toggled = output();
  readonly edited = output();
  readonly submitted = output<Credentials>();

  private readonly converters = inject(Converters);
  protected readonly complaints = signal<Complaints>({});
  /** A server that is about to answer is not complained about. */
  protected readonly isSilent = lasting(() => this.server() !== 'CONNECTED', 3000);

  /** In a field Enter works also while the button waits for the connection. */
  protected enter(event: Event, form: HTMLFormElement): void {
    if (!(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    const button = form.querySelector<HTMLButtonElement>('[type=submit]:enabled');
    if (button) button.click();
    else form.requestSubmit();
  }

  protected submit(event: Event): void {
    event.preventDefault();
    const fields = fieldsOf(event, this.converters);
    const complaints = complain(event, fields, this.converters);
    this.complaints.set(complaints ?? {});
    if (complaints) return;
    const { farm = '', username = '', password = '' } = fields;
    this.submitted.emit({ farm, user: username, password });
  }
}
