import { Component, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { CalendarComponent } from './calendar.component';

/** The page of the farm's calendar. */
@Component({
  selector: 'app-show-calendar-page',
  imports: [CalendarComponent, PageComponent],
  template: `
    <app-page
      label="ur_calendar"
      icon="calendar-alt"
      [standsAlone]="true"
      [hidesTitle]="true"
      [closeComponentCallback]="calendar.wayBack()"
    >
      <app-calendar-component #calendar />
    </app-page>
  `,
})
export class ShowCalendarPage {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-calendar';
  }
}
