import { Component, computed, inject, linkedSignal } from '@angular/core';
import {
  getTaxiCurves,
  readTaxiCurves,
  type TaxiCurve,
} from '../../../../areas/taxis/taxi-settings-commands';
import { EmptyComponent } from '../../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../../controls/state/no-answer.component';
import { Config } from '../../../../core/app/config';
import { isSet } from '../../../../core/values';
import { PageComponent } from '../../../../shell/frame/page.component';
import { HelpService } from '../../../../shell/help/help-service';
import { injectMachines } from '../../../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../../../widgets/machines/machine-choice.component';
import { hasSettings, taxis } from '../../../../widgets/machines/machine-kinds';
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
  private readonly config = inject(Config);
  protected readonly taxis = injectMachines(taxis, { fits: hasSettings('ident', 'pump') });
  protected readonly asked = injectToldByTaxi(() => this.taxis.machine(), {
    event: 'EVENT_pvn4_curves',
    get: (taxi) => getTaxiCurves(taxi, isSet(this.config.is_demo_version())),
    take: readTaxiCurves,
  });
  protected readonly taxiId = computed(() => this.taxis.machine()?.taxi_id);
  /** Number of the one curve in edit. It ends with its taxi, and when the taxi has it no more. */
  protected readonly edited = linkedSignal<
    { taxi?: string; curves?: readonly TaxiCurve[] },
    number | undefined
  >({
    source: () => ({ taxi: this.taxiId(), curves: this.asked.data() }),
    computation: ({ taxi, curves = [] }, previous) => {
      if (taxi !== previous?.source.taxi) return undefined;
      return curves.find(({ curve_number }) => curve_number === previous?.value)?.curve_number;
    },
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-feeding-curves';
  }
}
