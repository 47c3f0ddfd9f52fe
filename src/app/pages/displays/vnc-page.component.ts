import { Component, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { feederDisplays } from '../../widgets/machines/machine-kinds';
import { MachineDisplayComponent } from './machine-display.component';

/** The displays of the feeders. */
@Component({
  selector: 'app-vnc-page',
  imports: [MachineDisplayComponent, PageComponent],
  template: `
    <app-page label="remote_control" icon="desktop">
      <app-machine-display [of]="feeders" device_type="Drovik" />
    </app-page>
  `,
})
export class VncPageComponent {
  protected readonly feeders = injectMachines(feederDisplays, { showsOne: true });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-drovik-remote-access';
  }
}
