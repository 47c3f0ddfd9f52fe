import { Component } from '@angular/core';
import { InputSectionComponent } from './input-section.component';
import { PickersSectionComponent } from './pickers-section.component';
import { SelectSectionComponent } from './select-section.component';
import { ToggleSectionComponent } from './toggle-section.component';

/** Shows every control in every state, for those who build and judge them. */
@Component({
  selector: 'app-controls',
  imports: [
    InputSectionComponent,
    PickersSectionComponent,
    SelectSectionComponent,
    ToggleSectionComponent,
  ],
  template: `
    <app-input-section class="card" />
    <app-select-section class="card" />
    <app-toggle-section class="card" />
    <app-pickers-section class="card" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: calc(2 * var(--unit));
      padding: calc(2 * var(--unit));
    }
  `,
})
export class ControlsComponent {}
