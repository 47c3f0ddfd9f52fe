import { Component, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { scaleDisplays } from '../../widgets/machines/machine-kinds';
import { MachineDisplayComponent } from './machine-display.component';

/** The displays of the scales. */
@Component({
  selector: 'app-vnc-pj-page',
  imports: [MachineDisplayComponent, PageComponent],
  template: `
    <app-page label="remote_control" icon="desktop">
      <app-machine-display [of]="scales" device_type="Scalora" />
    </app-page>
  `,
})
export class VncPjPageComponent {
  protected readonly scales = injectMachines(scaleDisplays, { showsOne: true });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-remote-access';
  }
}
