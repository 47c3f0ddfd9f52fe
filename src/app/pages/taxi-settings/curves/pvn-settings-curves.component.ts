import { Component, computed, inject, linkedSignal } from '@angular/core';
import { getTaxiCurves, readTaxiCurves } from '../../../areas/taxis/taxi-settings-commands';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { isSet } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { taxis } from '../../../widgets/machines/machine-kinds';
import { injectToldByTaxi } from '../told-by-taxi';
import { TaxiCurveComponent } from './taxi-curve.component';

/** How much milk a taxi doses for calves of which age. */
@Component({
  selector: 'app-pvn-settings-curves',
  imports: [
    EmptyComponent,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
    TaxiCurveComponent,
  ],
  template: `
    <app-page label="curves" icon="feedingcurves">
      <app-machine-choice [of]="taxis" />
      @if (taxis.machine(); as taxi) {
        <app-no-answer [to]="asked" />
        @for (curve of asked.data(); track taxiId() + ' ' + curve.curve_number) {
          <app-taxi-curve
            [taxi]="taxi"
            [curve]="curve"
            [edited]="edited()"
            (edit)="edited.set($event ? curve.curve_number : undefined)"
          />
        } @empty {
          @if (asked.hasData()) {
            <app-empty icon="chart" missing="no_data" />
          }
        }
      }
    </app-page>
  `,
})
export class PvnSettingsCurvesComponent {
  protected readonly taxis = injectMachines(taxis, {
    fits: ({ settings }) => isSet(settings?.['ident']) && isSet(settings?.['pump']),
  });
  protected readonly asked = injectToldByTaxi(() => this.taxis.machine(), {
    event: 'EVENT_pvn4_curves',
    get: getTaxiCurves,
    take: readTaxiCurves,
  });
  protected readonly taxiId = computed(() => this.taxis.machine()?.taxi_id);
  /** Number of the one curve in edit. */
  protected readonly edited = linkedSignal<unknown, number | undefined>({
    source: this.taxiId,
    computation: () => undefined,
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-feeding-curves';
  }
}
