import { Component } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { AskedSectionComponent } from './asked-section.component';
import { CurveSectionComponent } from './curve-section.component';
import { DialogsSectionComponent } from './dialogs-section.component';
import { ChartSectionComponent } from './chart-section.component';
import { FaceSectionComponent } from './face-section.component';
import { InputSectionComponent } from './input-section.component';
import { MachinesSectionComponent } from './machines-section.component';
import { PickersSectionComponent } from './pickers-section.component';
import { SelectSectionComponent } from './select-section.component';
import { SettingsSectionComponent } from './settings-section.component';
import { SliderSectionComponent } from './slider-section.component';
import { TableSectionComponent } from './table-section.component';
import { ToggleSectionComponent } from './toggle-section.component';
import { ValuesSectionComponent } from './values-section.component';

/** Shows every control in every state, for those who build and judge them. */
@Component({
  selector: 'app-controls',
  imports: [
    AskedSectionComponent,
    DialogsSectionComponent,
    ChartSectionComponent,
    CurveSectionComponent,
    FaceSectionComponent,
    InputSectionComponent,
    MachinesSectionComponent,
    PageComponent,
    PickersSectionComponent,
    SelectSectionComponent,
    SettingsSectionComponent,
    SliderSectionComponent,
    TableSectionComponent,
    ToggleSectionComponent,
    ValuesSectionComponent,
  ],
  template: `
    <app-page label="controls" icon="sliders-v" [standsAlone]="true">
      <app-face-section />
      <app-asked-section class="card" />
      <app-machines-section class="card" />
      <app-values-section class="card" />
      <app-input-section class="card" />
      <app-settings-section class="card" />
      <app-select-section class="card" />
      <app-toggle-section class="card" />
      <app-slider-section class="card" />
      <app-pickers-section class="card" />
      <app-dialogs-section class="card" />
      <app-table-section class="card" />
      <app-chart-section class="card" />
      <app-curve-section class="card" />
    </app-page>
  `,
  styles: `
    /* So many icons on one page would slow the table down. The others open calendars over the page. */
    app-face-section {
      content-visibility: auto;
      contain-intrinsic-height: auto 800px;
    }
  `,
})
export class ControlsComponent {}
