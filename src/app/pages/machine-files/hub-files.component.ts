import { Component, computed, inject, signal } from '@angular/core';
import { hubFiles } from '../../areas/machine-files/file-commands';
import { PermissionsService } from '../../core/session/permissions-service';
import { PageComponent } from '../../shell/frame/page.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { hubs } from '../../widgets/machines/machine-kinds';
import { FileToolsComponent, type FileTools } from './file-tools.component';

/** The files of a hub, for those who develop it. Hubs report nothing of their radio link. */
@Component({
  selector: 'app-lumora-download',
  imports: [FileToolsComponent, MachineChoiceComponent, PageComponent],
  template: `
    <app-page label="HB_Keywords_download" icon="download">
      @if (mayChoose()) {
        <app-machine-choice [of]="hubs" />
      }
      <p>-</p>
      @for (hub of chosen(); track hub.device_mac) {
        <app-file-tools [machine]="hub" [tools]="tools" [(deletes)]="deletes" />
      }
    </app-page>
  `,
})
export class HubFilesComponent {
  private readonly permissions = inject(PermissionsService);

  protected readonly hubs = injectMachines(hubs);
  /** Without the right the page is about the hub with which it begins. */
  protected readonly mayChoose = computed(() => this.permissions.getUserAccess('access', 'lumora'));
  protected readonly chosen = computed(() => [this.hubs.machine() ?? []].flat());
  protected readonly deletes = signal(false);
  protected readonly tools: FileTools = {
    commands: hubFiles,
    restart: 'InitScreen',
    askRestart: 'verify_lumora_restart',
    loop: 'lumora',
  };
}
