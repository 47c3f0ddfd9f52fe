import { Component, computed, inject } from '@angular/core';
import { resetToFactoryDefaults } from '../../../areas/server/reset-command';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LoginService } from '../../../core/session/login-service';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAsk } from '../../../core/transport/ask';
import { answerOf } from '../../../core/window/dialogs';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';

/** The login page is on show before the app starts anew. */
const restartDelay = 200;

/** Which app this is. On the farm network its server can be set back to how it left the factory. */
@Component({
  selector: 'app-info-settings-component',
  imports: [IconComponent, LabelPipe, PageComponent],
  template: `
    <app-page label="information" icon="info-circle">
      @if (isKnown()) {
        <section class="card">
          <dl class="facts">
            <div>
              <dt>{{ 'timezone' | label }}</dt>
              <dd>{{ config.automatic_timezone }}</dd>
            </div>
            <div>
              <dt>{{ 'version' | label }}</dt>
              <dd>{{ config.getAppVersion() }}</dd>
            </div>
            <div>
              <dt>{{ 'dsgvo_12' | label }}</dt>
              <dd>
                <button type="button" class="button" (click)="showDsgvo()">
                  <app-icon name="info" />{{ 'display' | label }}
                </button>
              </dd>
            </div>
          </dl>
        </section>
      }
      @if (mayReset()) {
        <button type="button" class="button danger" (click)="resetToFactoryDefaults()">
          <app-icon name="warning" />{{ 'reset_velmora_to_factory_default' | label }}
        </button>
      }
    </app-page>
  `,
  styles: `
    .facts > div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
    }
    .danger {
      justify-self: start;
    }
  `,
})
export class InfoSettingsComponent {
  protected readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();

  protected readonly isKnown = computed(() => this.dataHandler.getSettings().languages);
  protected readonly mayReset = computed(() => {
    const { permissions } = this;
    return permissions.isLocal() && (permissions.isAdmin() || permissions.isDeveloper());
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-info';
  }

  protected showDsgvo(): void {
    void answerOf(this.config, {
      type: 'privacy_dialog',
      header: 'privacy_header',
      cancel_button: 'cancel',
    });
  }

  protected async resetToFactoryDefaults(): Promise<void> {
    const isWarned = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'caution',
      content: 'warning_factory_reset',
      ok_button: 'ok',
      cancel_button: 'cancel',
    });
    if (!isWarned) return;
    const isMeant = await answerOf(this.config, {
      type: 'app-reset-to-factory-modal',
      content: 'reset_to_factory',
      ok_button: 'reset_velmora_to_factory_default',
    });
    if (!isMeant) return;
    const { state } = await this.ask(resetToFactoryDefaults(), { tellRefusal: true });
    if (state !== 'done') return;
    await this.login.logout();
    setTimeout(() => location.reload(), restartDelay);
  }
}
