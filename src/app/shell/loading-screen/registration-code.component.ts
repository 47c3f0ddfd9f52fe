import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';

/** The way to the registration entry in each machine's own menu, beside the machine's name. */
const ways: readonly { device: string; name: LabelKey; steps: LabelKey[] }[] = [
  {
    device: 'REGISTRATION_DVX',
    name: 'dv_',
    steps: [
      'NAV_HELP_menu',
      'NAV_Settings',
      'NAV_AddSettings',
      'NAV_Settings_Interfaces',
      'NAV_Velmora',
    ],
  },
  {
    device: 'REGISTRATION_PJ',
    name: 'pj_',
    steps: ['NAV_HELP_menu', 'NAV_Settings', 'NAV_Settings_Interfaces', 'NAV_Velmora'],
  },
  {
    device: 'REGISTRATION_VL',
    name: '_vl_pvn',
    steps: ['NAV_HELP_menu', 'velnet_registration'],
  },
];

/** The code that registers a machine or a farm, and where to enter it. */
@Component({
  selector: 'app-registration-code',
  imports: [IconComponent, LabelPipe],
  templateUrl: './registration-code.component.html',
  styleUrl: './registration-code.component.css',
})
export class RegistrationCodeComponent {
  /** The only kind of machine that will do; any of them when not given. */
  readonly device = input<string>();
  readonly id = input<string>();
  /** How long the code can still be entered. */
  readonly timer = input<string>();

  protected readonly ways = computed(() =>
    ways.filter(({ device }) => device === (this.device() ?? device)),
  );

  private readonly login = inject(LoginService);
  /**
   * The app was not connected while the code was on show. Nobody tells it again that a machine has got
   * it; only a visitor, for whom any of them will do, comes back to his registration.
   */
  protected readonly isUnsure = linkedSignal<{ id?: string; isLost: boolean }, boolean>({
    source: () => ({ id: this.id(), isLost: this.login.getServerNotConnected() }),
    computation: ({ id, isLost }, before) =>
      isLost || (before?.source.id === id && before?.value === true),
  });
}
