import {
  faGears,
  faHand,
  faIndustry,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import {
  createSystemBackup,
  restoreSystemBackup,
  type SystemBackup,
  type SystemBackups,
} from '../../../areas/server/backup-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { injectSameRecord } from '../../../core/editing/same-record';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LoginService } from '../../../core/session/login-service';
import { sameJson } from '../../../core/store/tables';
import { injectAsk } from '../../../core/transport/ask';
import { answerOf } from '../../../core/window/dialogs';
import type { ChosenServer } from '../chosen-server';

const notices: Readonly<Record<string, LabelKey>> = {
  CREATE: 'NAV_Backups_new',
  RESTORE: 'pj_restoring_backup',
  ERROR: 'backup_error',
  ERROR_UPDATE_BEFORE_INSTALL: 'error_backup_version',
};

interface Kind {
  readonly icon: IconDefinition;
  readonly name: LabelKey;
}

/** Who has made it stands in the name of its file. */
function kindOf({ file }: SystemBackup): Kind {
  if (file.includes('.man')) return { icon: faHand, name: 'backup_by_hand' };
  if (file.includes('.prod')) return { icon: faIndustry, name: 'backup_of_factory' };
  return { icon: faGears, name: 'backup_by_server' };
}

interface Report {
  readonly known: SystemBackups;
  /** Counts the connections. */
  readonly connection: number;
}

interface Restore {
  /** The connection on which the server has said that it restores a backup. */
  readonly since?: number;
  readonly end?: 'restored' | 'unsure';
}

/** The backups of a farm server of itself. It does one thing at a time, and says what. */
@Component({
  selector: 'app-system-backups',
  imports: [EmptyComponent, IconComponent, LabelPipe, WaitButtonComponent],
  templateUrl: './system-backups.component.html',
  styleUrls: ['../../../controls/toggle/toggle.css', './backups.css'],
  host: { class: 'card' },
})
export class SystemBackupsComponent {
  readonly server = input.required<ChosenServer>();
  readonly known = input.required<SystemBackups>();

  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly login = inject(LoginService);
  private readonly sameRecord = injectSameRecord();

  protected readonly isIdle = computed(() => this.known().status === 'IDLE');
  protected readonly notice = computed(() => notices[this.known().status ?? '']);
  /**
   * Whether it has gone back to what a backup held while somebody looked on. A failure is told once: who
   * was cut off meanwhile may have missed it.
   */
  private readonly lastRestore = linkedSignal<Report, Restore>({
    source: () => ({ known: this.known(), connection: this.login.onlineCount() }),
    computation: ({ known, connection }, before) => {
      const { since, end } = before?.value ?? {};
      if (known.status === 'RESTORE') {
        return { since: known === before?.source.known ? since : connection };
      }
      if (known.status !== 'IDLE') return {};
      if (since === undefined) return { end };
      return { end: since === connection ? 'restored' : 'unsure' };
    },
  });
  protected readonly end = computed(() => this.lastRestore().end);
  protected readonly rows = computed(() =>
    this.known().backups.map((backup) => ({
      backup,
      date: this.dateOf(backup),
      kind: kindOf(backup),
    })),
  );
  /** One is always chosen: the oldest, until somebody takes another that is there. */
  protected readonly selected = linkedSignal<readonly SystemBackup[], SystemBackup | undefined>({
    source: () => this.known().backups,
    computation: (backups, before) =>
      backups.find(({ timestamp }) => timestamp === before?.value?.timestamp) ?? backups[0],
  });

  /** One whose time cannot be read is known by its file. */
  private dateOf({ timestamp, file }: SystemBackup): string {
    return String(this.converters.calcDateTime(Number(timestamp), 'datetime') || file);
  }

  protected async create(): Promise<void> {
    await this.ask(createSystemBackup(this.server().address()), {
      loading: 'LOADING_NO_CANCEL',
      tellRefusal: true,
    });
  }

  protected async restore(): Promise<void> {
    // Both are those that the question names, whatever is chosen meanwhile.
    const [backup, address] = [this.selected(), this.server().address()];
    if (!backup) return;
    const isSame = this.sameRecord(this.dateOf(backup), () => [
      this.server().address(),
      this.known().backups.find((one) => sameJson(one, backup)),
    ]);
    const isConfirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'PVN_126',
      content_no_label: this.converters.getExtLabel('restore_system_backup', this.dateOf(backup)),
      ok_button: 'PVN_126',
      cancel_button: 'cancel',
    });
    if (!isConfirmed) return;
    // Somebody else was quicker. Sent now, it would wait for the server and undo what he has restored.
    if (!this.isIdle()) {
      this.config.openModal({ type: 'info_dialog', header: 'PVN_126', content: 'backup_busy' });
      return;
    }
    if (!(await isSame())) return;
    await this.ask(restoreSystemBackup(address, backup), {
      loading: 'LOADING_NO_CANCEL',
      tellRefusal: true,
    });
  }
}
