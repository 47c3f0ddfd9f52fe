import { Component, computed, inject } from '@angular/core';
import {
  getSystemBackups,
  getTaxiBackups,
  readSystemBackups,
} from '../../../areas/server/backup-commands';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectAsked } from '../../../core/transport/asked';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { AbsentServerComponent } from '../absent-server.component';
import { injectChosenServer } from '../chosen-server';
import { SystemBackupsComponent } from './system-backups.component';
import { TaxiBackupsComponent } from './taxi-backups.component';

/** What a farm server has saved, of itself and of its milk taxis. */
@Component({
  selector: 'app-settings-backup',
  imports: [
    AbsentServerComponent,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
    SystemBackupsComponent,
    TaxiBackupsComponent,
  ],
  template: `
    <app-page label="backup" icon="trash-restore">
      <app-machine-choice [of]="server.choice" />
      <app-absent-server [of]="server" [isBusy]="isBusy()" />
      @if (server.isThere() || isBusy()) {
        <div class="lists">
          <div>
            @if (!isBusy()) {
              <app-no-answer [to]="system" />
            }
            @if (system.data(); as known) {
              @if (known.status) {
                <app-system-backups [server]="server" [known]="known" />
              }
            }
          </div>
          @if (mayRestoreTaxis()) {
            <div>
              @if (!isBusy()) {
                <app-no-answer [to]="taxis" />
              }
              @if (taxis.data(); as backups) {
                <app-taxi-backups [backups]="backups" />
              }
            </div>
          }
        </div>
      }
    </app-page>
  `,
  styles: `
    .lists {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 400px), 1fr));
      align-items: start;
      gap: var(--space-16);
    }
    /* Servers without backups leave their place to those of the taxis. */
    .lists > :has(> app-no-answer:only-child:empty) {
      display: none;
    }
  `,
})
export class SettingsBackupComponent {
  private readonly permissions = inject(PermissionsService);
  protected readonly server = injectChosenServer();

  protected readonly system = injectAsked(
    () => {
      const address = this.server.asked();
      return address && getSystemBackups(address);
    },
    {
      renewed: this.server.renewed,
      answers: {
        EVENT_SYSTEM_BACKUP: (told) =>
          this.server.hasTold(told) ? readSystemBackups(told.data) : undefined,
      },
    },
  );
  protected readonly mayRestoreTaxis = computed(() =>
    this.permissions.getUserAccess('access', 'pvn'),
  );
  protected readonly taxis = injectAsked(() => {
    const address = this.server.asked();
    return this.mayRestoreTaxis() && address ? getTaxiBackups(address) : undefined;
  });
  /** A server that goes back to what a backup holds is silent for a while. */
  protected readonly isBusy = computed(() =>
    ['CREATE', 'RESTORE'].includes(this.system.data()?.status ?? ''),
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-backup';
  }
}
