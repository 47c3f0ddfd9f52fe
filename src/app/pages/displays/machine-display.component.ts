import { Component, computed, inject, input } from '@angular/core';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { Device } from '../../core/store/device-records';
import { isSet } from '../../core/values';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import type { MachineChoice } from '../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { DisplaySession } from './display-session';
import { TerminalComponent } from './terminal.component';
import { VncComponent } from './vnc.component';

/** What the demo farm shows, with the lamps that belong to it. */
const stills = {
  Drovik: { picture: 'assets/media/dvx_vnc_demo.png', leds: { color: 'green', state: 0x40037f } },
  Scalora: { picture: 'assets/media/pj_vnc_demo.png', leds: { color: 'blue', state: 0x239 } },
};

/** One of the farm's machines to choose, and its display. The demo farm has a still picture of it. */
@Component({
  selector: 'app-machine-display',
  imports: [
    EmptyComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    TerminalComponent,
    VncComponent,
  ],
  template: `
    @if (!isDemo() || !isScale()) {
      <app-machine-choice [of]="of()" />
    }
    @if (isDemo()) {
      @if (isScale() || of().connected()) {
        <app-terminal [isScale]="isScale()" [still]="still().picture" [leds]="still().leds" />
      }
    } @else {
      <!-- Nothing of one machine is left on the panel of the next. -->
      @for (mac of connected(); track mac) {
        @if (hasRelay) {
          <app-vnc
            [device_type]="device_type()"
            [vnc_request_token]="session.tokens()?.vnc_request_token ?? ''"
            [cc_request_token]="session.tokens()?.cc_request_token ?? ''"
            [isWaiting]="session.isWaiting()"
            (reconnect)="session.lost()"
          >
            @if (session.end(); as end) {
              <app-empty
                icon="offline"
                role="status"
                [missing]="end === 'broken' ? ['display_lost', name()] : 'display_given_up'"
              >
                <button type="button" class="button" (click)="session.again()">
                  {{ 'try_again' | label }}
                </button>
              </app-empty>
            } @else if (session.failure()) {
              <app-no-answer [to]="session" />
            } @else if (session.isUnsteady()) {
              <p role="status">{{ ['display_lost', name()] | label }}</p>
            }
          </app-vnc>
        } @else {
          <app-empty icon="unlinked" missing="no_remote_access" why="no_remote_access_why" />
        }
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-16);
    }
    p {
      padding: 0 var(--space-12);
    }
  `,
})
export class MachineDisplayComponent {
  readonly of = input.required<MachineChoice<Device>>();
  readonly device_type = input.required<'Drovik' | 'Scalora'>();

  private readonly config = inject(Config);
  protected readonly hasRelay = inject(BUILD_SETTINGS).display_relay_url !== '';
  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly isScale = computed(() => this.device_type() === 'Scalora');
  protected readonly still = computed(() => stills[this.device_type()]);
  protected readonly name = computed(() => this.of().chosen()?.short ?? '');
  protected readonly connected = computed(() => [this.of().connected()?.device_mac ?? []].flat());
  protected readonly session = new DisplaySession(
    () => (this.hasRelay ? this.of().connected()?.device_mac : undefined),
    this.isScale,
  );
}
