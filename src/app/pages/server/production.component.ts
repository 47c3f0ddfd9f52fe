import { Component, inject } from '@angular/core';
import { getInternet } from '../../areas/server/internet-commands';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { injectAsked } from '../../core/transport/asked';
import { HelpService } from '../../shell/help/help-service';

/** Where the user who puts a new farm server into service begins, on the server's own page. */
@Component({
  selector: 'app-production-component',
  imports: [NoAnswerComponent],
  template: `
    @if (config.isCommissioning()) {
      <h1>Inbetriebnahme</h1>
      <app-no-answer [to]="internet" />
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-16);
    }
  `,
})
export class ProductionComponent {
  protected readonly config = inject(Config);

  /** The answer goes to the permissions, which then know what the server may do over the internet. */
  protected readonly internet = injectAsked(() => getInternet());

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-privacy';
  }
}
