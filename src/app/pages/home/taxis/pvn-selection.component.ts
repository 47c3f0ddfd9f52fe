import { Component, input } from '@angular/core';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { hasSettings, taxis } from '../../../widgets/machines/machine-kinds';

/** Chooses the milk taxi of all tiles and pages. A farm without one is told so. */
@Component({
  selector: 'app-pvn-selection',
  imports: [MachineChoiceComponent],
  template: '<app-machine-choice [of]="taxi" />',
  styles: ':host { display: block; }',
})
export class PvnSelectionComponent {
  /** Names of the settings that a taxi must have to be chosen. */
  readonly taxi_filter = input<Readonly<Record<string, unknown>>>({});

  protected readonly taxi = injectMachines(taxis, {
    fits: (taxi) => hasSettings(...Object.keys(this.taxi_filter()))(taxi),
  });
}
