import { Component, computed, inject } from '@angular/core';
import { adaptersOf } from '../../../areas/server/network-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { FieldFaults } from '../../../core/editing/field-faults';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { AbsentServerComponent } from '../absent-server.component';
import { injectChosenServer } from '../chosen-server';
import { injectNetwork } from '../network';
import { LanAdapterComponent } from './lan-adapter.component';

/** The wired network of a farm server, adapter by adapter. Through the cloud it is only shown. */
@Component({
  selector: 'app-lan-settings',
  imports: [
    AbsentServerComponent,
    IconComponent,
    LabelPipe,
    LanAdapterComponent,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
  ],
  template: `
    <app-page label="ur_network_settings" icon="network-wired">
      <app-machine-choice [of]="server.choice" />
      <app-absent-server [of]="server" />
      @if (server.isThere()) {
        <app-no-answer [to]="network" />
        @if (network.data(); as known) {
          @if (!server.isOnFarmNetwork()) {
            <p class="note"><app-icon name="cloud" />{{ 'network_only_shown' | label }}</p>
          }
          <div class="adapters">
            @for (number of adapters(); track number) {
              <app-lan-adapter
                [number]="number"
                [server]="server"
                [settings]="known.settings"
                [state]="known.state"
              />
            }
          </div>
        }
      }
    </app-page>
  `,
  styles: `
    .adapters {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 400px), 1fr));
      gap: var(--space-16);
    }
  `,
  // What is wrong at one adapter holds up the save of the other one, too: all goes to the server.
  providers: [FieldFaults],
})
export class LanSettingsComponent {
  protected readonly server = injectChosenServer();
  protected readonly network = injectNetwork(this.server);
  protected readonly adapters = computed(() => adaptersOf(this.network.data()?.state ?? {}));

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-lan';
  }
}
