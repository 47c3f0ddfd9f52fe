import { Component, computed, inject } from '@angular/core';
import { getInternet } from '../../areas/server/internet-commands';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsked } from '../../core/transport/asked';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { HelpService } from '../../shell/help/help-service';

/** Where the user who puts a new farm server into service begins, on the server's own page. */
@Component({
  selector: 'app-production-component',
  imports: [NoAnswerComponent],
  template: `
    @if (isCommissioning()) {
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
  private readonly build = inject(BUILD_SETTINGS);
  private readonly dataHandler = inject(DataHandler);
  private readonly permissions = inject(PermissionsService);

  /** The answer goes to the permissions, which then know what the server may do over the internet. */
  protected readonly internet = injectAsked(() => getInternet());
  protected readonly isCommissioning = computed(
    () =>
      this.permissions.isLocalBrowser() &&
      this.dataHandler.getUserId() === this.build.commissioning_user_id,
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-privacy';
  }
}
