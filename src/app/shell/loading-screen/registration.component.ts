import { Component, computed, inject, input } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { Converters } from '../../core/format/converters';

/** The way to the registration entry in each device's own menu, beside the device's name. */
const ways = new Map<string, { name: LabelKey; steps: LabelKey[] }>([
  [
    'REGISTRATION_DVX',
    {
      name: 'dv_',
      steps: [
        'NAV_HELP_menu',
        'NAV_Settings',
        'NAV_AddSettings',
        'NAV_Settings_Interfaces',
        'NAV_Velmora',
      ],
    },
  ],
  [
    'REGISTRATION_PJ',
    {
      name: 'pj_',
      steps: ['NAV_HELP_menu', 'NAV_Settings', 'NAV_Settings_Interfaces', 'NAV_Velmora'],
    },
  ],
  ['REGISTRATION_VL', { name: '_vl_pvn', steps: ['NAV_HELP_menu', 'velnet_registration'] }],
]);

/** Shown while a device is being added: the code to enter there, and where to enter it. */
@Component({
  selector: 'app-registration',
  templateUrl: './registration.component.html',
  styleUrl: './registration.component.css',
})
export class RegistrationComponent {
  readonly device = input.required<string>();
  readonly id = input<string>();

  protected readonly converters = inject(Converters);
  protected readonly way = computed(() => ways.get(this.device()));
}
