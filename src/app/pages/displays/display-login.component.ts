import { Component, computed, inject, input, output, signal } from '@angular/core';
import { VncDvxDemoService, VncPjDemoService } from '../../areas/displays/display-demos';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { CustomPopover } from '../../controls/input/input-field';
import { InputComponent } from '../../controls/input/input.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { BUILD_SETTINGS } from '../../shell/build-settings';

type DisplayLogin = 'app-vnc-dvx-login-modal' | 'app-vnc-pj-login-modal';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'app-vnc-dvx-login-modal': Dialog<object, true>;
    'app-vnc-pj-login-modal': Dialog<object, true>;
  }
}

/** Asks for the word that opens the display of the demo feeder or of the demo scale. */
@Component({
  selector: 'app-display-login',
  imports: [DialogButtonsComponent, InputComponent, LabelPipe],
  template: `
    <h2>{{ 'login_action' | label }}</h2>
    <app-input
      type="password"
      icon="lock"
      autocomplete="off"
      [label]="'password' | label"
      [custom_popover]="complaint()"
      (output)="password.set($event.value.toString())"
      (keydown.enter)="logIn()"
    />
    <app-dialog-buttons
      ok="login_user"
      [blocked]="password() === ''"
      (cancelled)="close.emit(undefined)"
      (confirmed)="logIn()"
    />
  `,
  styles: `
    app-input {
      padding: 0 var(--space-16) var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class DisplayLoginComponent implements ModalBody<DisplayLogin> {
  readonly settings = input.required<ModalRequest<DisplayLogin>>();
  readonly close = output<true | undefined>();

  private readonly converters = inject(Converters);
  private readonly build = inject(BUILD_SETTINGS);
  private readonly feederDemo = inject(VncDvxDemoService);
  private readonly scaleDemo = inject(VncPjDemoService);
  protected readonly password = signal('');
  /** The field takes it back with the next change of its text. */
  protected readonly complaint = signal<CustomPopover | undefined>(undefined);
  private readonly hasNoTimeout = computed(() =>
    this.settings().type === 'app-vnc-dvx-login-modal'
      ? this.feederDemo.drovik_no_timeout
      : this.scaleDemo.scalora_no_timeout,
  );

  protected logIn(): void {
    const { display_demo_password, display_service_password } = this.build;
    const word = this.password();
    if (word !== '' && [display_demo_password, display_service_password].includes(word)) {
      // People of the service try things out for as long as they like.
      this.hasNoTimeout().set(word === display_service_password);
      this.close.emit(true);
      return;
    }
    this.complaint.set({ style: 'error', text: this.converters.getLabel('access_denied') });
  }
}
