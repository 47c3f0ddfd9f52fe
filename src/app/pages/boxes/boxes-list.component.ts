import { Component, DestroyRef, inject } from '@angular/core';
import { Config } from '../../core/app/config';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { BoxesListTableComponent } from './list/boxes-list-table.component';

/** The boxes that the farm's milk taxis feed. */
@Component({
  selector: 'app-boxes-list',
  imports: [BoxesListTableComponent, PageComponent],
  template: `
    <app-page
      label="boxes_list"
      icon="pvn"
      [fills]="true"
      [filterButton]="true"
      [infoButton]="true"
    >
      <app-boxes-list-table />
    </app-page>
  `,
})
export class BoxesListComponent {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-boxes-list';
    // The rows need the room of small windows until somebody asks for the filters.
    const { hide_filter, window_size } = inject(Config);
    const before = hide_filter();
    if (['xs', 'sm', 'md'].includes(window_size())) hide_filter.set(true);
    inject(DestroyRef).onDestroy(() => hide_filter.set(before));
  }
}
