import { Component, computed, inject, signal } from '@angular/core';
import { taxiFiles } from '../../areas/machine-files/file-commands';
import { PvnProcessService } from '../../areas/taxis/process-service';
import { PageComponent } from '../../shell/frame/page.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { taxis } from '../../widgets/machines/machine-kinds';
import { FileToolsComponent, type FileTools } from './file-tools.component';

/** The files of a milk taxi, for those who develop it. */
@Component({
  selector: 'app-pvn4-download',
  imports: [FileToolsComponent, MachineChoiceComponent, PageComponent],
  template: `
    <app-page label="HB_Keywords_download" icon="download">
      <app-machine-choice [of]="taxis" />
      <p>{{ link() }}</p>
      @for (taxi of chosen(); track taxi.device_mac) {
        <app-file-tools [machine]="taxi" [tools]="tools" [(deletes)]="deletes" />
      }
    </app-page>
  `,
})
export class TaxiFilesComponent {
  private readonly processes = inject(PvnProcessService);
  protected readonly taxis = injectMachines(taxis);
  protected readonly chosen = computed(() => [this.taxis.machine() ?? []].flat());
  protected readonly deletes = signal(false);
  protected readonly tools: FileTools = {
    commands: taxiFiles,
    restart: 'restart_pvn',
    askRestart: 'verify_pvn_restart',
    loop: 'vl_pvn_taxi_anmelden_1',
  };

  /** Strength and quality of the radio link, as the taxi reports them. */
  protected readonly link = computed(() => {
    const { rssi, lqi } = this.processes.getSwGet(this.taxis.machine()?.taxi_id) ?? {};
    return rssi || lqi ? `RSSI: ${rssi ?? '-'} LQI: ${lqi ?? '-'}` : '-';
  });
}
