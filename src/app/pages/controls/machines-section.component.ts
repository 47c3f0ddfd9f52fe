import { Component } from '@angular/core';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { feeders, hubs, servers, taxis } from '../../widgets/machines/machine-kinds';

/** The farm's own machines, as pages let one choose among them. */
@Component({
  selector: 'app-machines-section',
  imports: [MachineChoiceComponent],
  template: `
    <h2>One of several machines</h2>
    <h3>All together, or one of them</h3>
    <app-machine-choice [of]="feeder" />
    <h3>Some that do not suit</h3>
    <app-machine-choice [of]="taxi" />
    <h3>A single one that is worth its name</h3>
    <app-machine-choice [of]="hub" />
    <h3>A choice of this page alone</h3>
    <app-machine-choice [of]="server" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-12);
    }
  `,
})
export class MachinesSectionComponent {
  protected readonly feeder = injectMachines(feeders, { all: 'all_feeders' });
  protected readonly taxi = injectMachines(taxis, {
    fits: (taxi) => taxi.device_name !== 'Taxi 1',
  });
  protected readonly hub = injectMachines(hubs, { showsOne: true });
  protected readonly server = injectMachines(servers, { isOwn: true });
}
