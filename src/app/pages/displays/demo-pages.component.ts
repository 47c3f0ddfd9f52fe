import { Component } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { DisplayDemoComponent } from './display-demo.component';

@Component({
  selector: 'app-vnc-dvx-demo-page',
  imports: [DisplayDemoComponent, PageComponent],
  template: `
    <app-page
      label="dv_"
      icon="feeder"
      [standsAlone]="true"
      [hide_menu_and_logout]="true"
      [is_dvx_demo_header]="true"
    >
      <app-display-demo />
    </app-page>
  `,
})
export class VncDvxDemoPageComponent {}

@Component({
  selector: 'app-vnc-pj-demo-page',
  imports: [DisplayDemoComponent, PageComponent],
  template: `
    <app-page
      label="pj_"
      icon="balance-scale"
      [standsAlone]="true"
      [hide_menu_and_logout]="true"
      [is_pj_demo_header]="true"
    >
      <app-display-demo [isScale]="true" />
    </app-page>
  `,
})
export class VncPjDemoPageComponent {}
