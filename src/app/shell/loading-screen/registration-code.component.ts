import { Component, computed, input } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';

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
  imports: [LabelPipe],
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
}
