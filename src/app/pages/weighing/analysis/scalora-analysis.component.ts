import { Component, computed, inject, signal } from '@angular/core';
import { faTable } from '@fortawesome/free-solid-svg-icons';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { PageComponent } from '../../../shell/frame/page.component';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { scales } from '../../../widgets/machines/machine-kinds';
import { TabButtonComponent } from '../../../widgets/tabs/tab-button.component';
import { AnalysisTableComponent } from './analysis-table.component';
import { AnalysisComponent } from './analysis.component';

/** The page of a scale's months, as charts or as a table. */
@Component({
  selector: 'app-scalora-analysis',
  imports: [
    AnalysisComponent,
    AnalysisTableComponent,
    MachineChoiceComponent,
    OvSelectPpComponent,
    PageComponent,
    TabButtonComponent,
  ],
  template: `
    @let isTable = active_tab() === 'table';
    <app-page
      label="analysis"
      icon="chart-line"
      [fills]="isTable"
      [filterButton]="isTable"
      [infoButton]="isTable"
    >
      <div class="choices" pageChoice>
        <app-machine-choice [of]="scale" />
        @if (config.isMobileSize()) {
          <app-ov-select-pp
            headline="NAV_HELP_change_detail_view"
            [obj_array]="tabs()"
            [selected_object]="selected_tab()"
            [full_width]="true"
            (selected_item_output)="active_tab.set($event.key)"
          />
        } @else {
          <div class="views" role="group">
            @for (tab of tabs(); track tab.key) {
              <app-tab-button
                [item_id]="tab.key"
                [selected_item]="active_tab()"
                [label]="tab.value"
                [icon]="tab.icon"
                [border_top]="true"
                [border_bottom]="true"
                (change_item)="active_tab.set(tab.key)"
              />
            }
          </div>
        }
      </div>
      @if (isTable) {
        <app-analysis-table [scalora]="scalora()" />
      } @else {
        <app-analysis [scalora]="scalora()" />
      }
    </app-page>
  `,
  styles: `
    .choices {
      display: flex;
      flex-wrap: wrap;
      align-items: end;
      gap: var(--space-8) var(--space-16);
    }
    /* It has room for tabs there, or a line of its own. */
    app-machine-choice {
      flex: 1 1 720px;
      min-width: 0;
    }
    app-ov-select-pp {
      width: 100%;
    }
    .views {
      display: flex;
      margin-inline-start: auto;
    }
    app-analysis-table {
      flex: 1;
      min-height: 0;
    }
    @media (height < 480px) and (width >= 576px) {
      .choices {
        flex-wrap: nowrap;
        width: 340px;
      }
      app-machine-choice {
        flex: 1 1 0;
      }
      app-ov-select-pp {
        width: 140px;
      }
    }
  `,
})
export class ScaloraAnalysisComponent {
  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly scale = injectMachines(scales);
  protected readonly scalora = computed(() => this.scale.machine() ?? { device_mac: 'CLOUD' });

  protected readonly tabs = computed(
    () =>
      [
        { key: 'chart', value: this.converters.getLabel('chart'), icon: 'chart' },
        { key: 'table', value: this.converters.getLabel('table'), icon: faTable },
      ] as const,
  );
  protected readonly active_tab = signal<'chart' | 'table'>('chart');
  protected readonly selected_tab = computed(() =>
    this.tabs().find(({ key }) => key === this.active_tab()),
  );
}
