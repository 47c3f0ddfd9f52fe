import {
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { ControlChannel } from '../../areas/displays/control-channel';
import { darkLeds } from '../../areas/displays/display-keys';
import { PLATFORM } from '../../core/app/platform-token';
import { LoginService } from '../../core/session/login-service';
import { WsHandler } from '../../core/transport/ws-handler';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { TerminalComponent } from './terminal.component';

/** The display of one of the farm's machines, with its lamps. New tokens open a new session. */
@Component({
  selector: 'app-vnc',
  imports: [TerminalComponent],
  template: `
    <app-terminal
      [isScale]="device_type() === 'Scalora'"
      [url]="url"
      [token]="vnc_request_token()"
      [leds]="leds()"
      [isWaiting]="isWaiting()"
      (announced)="tellUser()"
      (lost)="reconnect.emit()"
    >
      <ng-content />
    </app-terminal>
  `,
})
export class VncComponent {
  readonly vnc_request_token = input('');
  readonly cc_request_token = input('');
  /** "Scalora" for a scale; any other is a feeder. */
  readonly device_type = input('');
  /** False while the content says why there is no session. */
  readonly isWaiting = input(true);
  /** The machine is no longer there, or has not come. */
  readonly reconnect = output<void>();

  private readonly build = inject(BUILD_SETTINGS);
  private readonly login = inject(LoginService);
  private readonly wsHandler = inject(WsHandler);
  private readonly sockets = inject(PLATFORM).sockets;
  private readonly channel = signal<ControlChannel | undefined>(undefined);
  protected readonly leds = computed(() => this.channel()?.leds() ?? darkLeds);
  protected readonly url =
    this.build.display_relay_url +
    (this.build.test_client ? '/qv_websocket_vnc_test' : '/qv_websocket_vnc');

  constructor() {
    effect((onCleanup) => {
      const cc_request_token = this.cc_request_token();
      if (!cc_request_token) return;
      const channel = new ControlChannel({
        sockets: this.sockets,
        url: this.url,
        cc_request_token,
        unpack: (message) => this.wsHandler.deflateMessage(message),
        lost: () => this.reconnect.emit(),
      });
      untracked(() => this.channel.set(channel));
      onCleanup(() => {
        channel.close();
        this.channel.set(undefined);
      });
    });
  }

  /** The machine shows who presses its keys. */
  protected tellUser(): void {
    this.channel()?.send({ cmd: 'SET_REMOTE_user', user: this.login.getUserNameWithVelmora() });
  }
}
