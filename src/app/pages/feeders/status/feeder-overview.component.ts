import { faFan, faTable, faWaveSquare } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { isSet } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import type { HelpId } from '../../../shell/help/help-ids';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { feeders } from '../../../widgets/machines/machine-kinds';
import { AllFeedersComponent } from './all-feeders.component';
import { AmmoniaChartComponent } from './ammonia-chart.component';
import { StatusBehaviourComponent } from './behaviour/status-behaviour.component';
import {
  StatusBehaviour110Component,
  StatusBehaviour116Component,
} from './behaviour/visit-overviews.component';
import { fittedOf } from './fitted';
import { amountPanels, behaviourPanels } from './panels';
import { StatusAmountComponent } from './status-amount.component';
import { StatusAmount110Component, StatusAmount116Component } from './status-amounts.component';

const helpIds = {
  status_amount: 'velmora-help-feeder-overview',
  status_behaviour: 'velmora-help-behavior-overview',
  status_ammonia: 'velmora-help-ammonia-concentration',
} as const satisfies Record<string, HelpId>;

type Section = keyof typeof helpIds;

/** What each feeder did today and in the days before: amounts, behaviour of its calves, and air. */
@Component({
  selector: 'app-feeder-overview-page',
  imports: [
    AllFeedersComponent,
    AmmoniaChartComponent,
    FoldComponent,
    LabelPipe,
    MachineChoiceComponent,
    PageComponent,
    StatusAmount110Component,
    StatusAmount116Component,
    StatusAmountComponent,
    StatusBehaviour110Component,
    StatusBehaviour116Component,
    StatusBehaviourComponent,
  ],
  templateUrl: './feeder-overview.component.html',
})
export class FeederOverviewPage {
  private readonly devices = inject(DevicesService);
  private readonly help = inject(HelpService);

  protected readonly machines = injectMachines(feeders, { all: 'all_feeders' });
  protected readonly open_status = signal<Section | undefined>('status_amount');

  protected readonly fitted = computed(() => {
    const feeder = this.machines.connected();
    return feeder && fittedOf(feeder, this.devices);
  });
  protected readonly amounts = amountPanels;
  protected readonly behaviours = behaviourPanels;
  protected readonly isSet = isSet;
  protected readonly pictures = { table: faTable, wave: faWaveSquare, fan: faFan };

  constructor() {
    this.help.current_identifier = helpIds.status_amount;
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'SELECT_FARM') this.open_status.set('status_amount');
      });
  }

  protected openFeederOverviewPanel(section: Section, isOpen: boolean): void {
    if (isOpen) {
      this.open_status.set(section);
      this.help.current_identifier = helpIds[section];
    } else if (this.open_status() === section) {
      this.open_status.set(undefined);
    }
  }
}
