import {
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { restoreTaxiBackup, type TaxiBackup } from '../../../areas/server/backup-commands';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DevicesService } from '../../../core/store/devices-service';
import { demoWord, injectAsk } from '../../../core/transport/ask';
import { answerOf } from '../../../core/window/dialogs';

interface Notice {
  readonly kind: 'good' | 'bad';
  readonly text: LabelKey;
}

/** By the word of the taxi, or by what has become of the command. */
const notices: Readonly<Record<string, Notice>> = {
  done: { kind: 'good', text: 'backup_successful' },
  ERROR_TAXI: { kind: 'bad', text: 'selected_taxi_not_found' },
  ERROR_POWER_SUPPLY: { kind: 'bad', text: 'no_power_supply' },
  ERROR_UPLOAD: { kind: 'bad', text: 'error_upload_to_taxi' },
  [demoWord]: { kind: 'bad', text: 'demo_saves_nothing' },
  timeout: { kind: 'bad', text: 'taxi_backup_unsure' },
  offline: { kind: 'bad', text: 'change_unsent' },
};

/** The backups of milk taxis on a farm server. Each can be put onto any taxi of the farm. */
@Component({
  selector: 'app-taxi-backups',
  imports: [EmptyComponent, IconComponent, LabelPipe, OvSelectPpComponent],
  template: `
    <h2>{{ 'backup_from_taxi' | label }}:</h2>
    @if (taxis().length > 0) {
      <app-ov-select-pp
        headline="select_taxi"
        [obj_array]="taxis()"
        [selected_object]="taxi()"
        [full_width]="true"
        [allow_one_value]="true"
        (selected_item_output)="choose($event)"
      />
    } @else {
      <app-empty icon="archive" missing="no_backups" why="no_taxi_backups_why" />
    }
    @if (target(); as target) {
      <p class="note" role="status">
        <span class="ring"></span>{{ 'taxi_backup_runs' | label: target }}
      </p>
    } @else if (notice(); as notice) {
      <p [class]="['note', notice.kind]" role="status">
        <app-icon [name]="notice.kind === 'good' ? 'check' : 'error'" />{{ notice.text | label }}
      </p>
    }
    <ul class="rows">
      @for (row of rows(); track $index) {
        <li>
          <button
            type="button"
            class="row"
            [disabled]="target() !== undefined"
            (click)="restore(row.backup)"
          >
            <span>{{ row.date }}</span>
            <strong>{{ 'PVN_126' | label }}</strong>
          </button>
        </li>
      }
    </ul>
  `,
  styleUrl: './backups.css',
  host: { class: 'card' },
})
export class TaxiBackupsComponent {
  readonly backups = input.required<readonly TaxiBackup[]>();

  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly pvn = inject(PvnSettingsService);
  private readonly end = inject(DestroyRef);

  protected readonly taxis = computed(() =>
    [...new Set(this.backups().map(({ taxi_id }) => String(taxi_id)))].map((key) => ({
      key,
      value: this.nameOf(key),
    })),
  );
  protected readonly taxi = linkedSignal<
    readonly { key: string; value: string }[],
    { key: string; value: string } | undefined
  >({
    source: this.taxis,
    computation: (taxis, before) => taxis.find(({ key }) => key === before?.value?.key) ?? taxis[0],
  });
  protected readonly rows = computed(() =>
    this.backups()
      .filter(({ taxi_id }) => String(taxi_id) === this.taxi()?.key)
      .map((backup) => ({
        backup,
        date: this.converters.calcDateTime(backup.timestamp, 'shortdateshorttime'),
      })),
  );
  /** The taxi that gets a backup now. It may take ten minutes, in which the app serves for other things. */
  protected readonly target = signal<string | undefined>(undefined);
  /** What came of the last restore stays until another one is looked for. */
  protected readonly notice = signal<Notice | undefined>(undefined);

  /** One that has left the farm keeps its number. */
  private nameOf(id: string | number): string {
    const taxi = this.pvn.available_pvn().find(({ taxi_id }) => String(taxi_id) === String(id));
    return this.devices.getDeviceName(taxi) || String(id);
  }

  protected choose(taxi: { key: string; value: string }): void {
    this.notice.set(undefined);
    this.taxi.set(taxi);
  }

  protected async restore(backup: TaxiBackup): Promise<void> {
    this.notice.set(undefined);
    const targets = this.pvn
      .available_pvn()
      .flatMap(({ taxi_id: key }) => (key ? { key, value: this.nameOf(key) } : []));
    if (targets.length === 0) return;
    const target = await answerOf(this.config, {
      type: 'select_mobile',
      header: 'select_taxi',
      content: { obj_array: targets },
      max_screen_size: true,
    });
    if (!target) return;
    const date = this.converters.calcDateTime(backup.timestamp, 'shortdateshorttime');
    // The question itself says that they are Pelvanos.
    const [from, to] = [backup.taxi_id, target.key].map(
      (id) => this.pvn.getTaxiNameByTaxiId(String(id)) ?? id,
    );
    const isConfirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'PVN_126',
      content_no_label: this.converters.getExtLabel('restore_taxi_backup', from, date, to, to),
      ok_button: 'PVN_126',
      cancel_button: 'cancel',
    });
    if (!isConfirmed) return;
    this.target.set(this.nameOf(target.key));
    const answer = await this.ask(restoreTaxiBackup(backup, target.key), { loading: '' });
    this.target.set(undefined);
    const word = answer.state === 'refused' ? answer.word : answer.state;
    const notice = notices[word] ?? { kind: 'bad', text: 'taxi_backup_refused' };
    this.notice.set(notice);
    // Whoever has gone on to another page hears of it there.
    if (this.end.destroyed) {
      this.config.openModal({ type: 'info_dialog', header: 'PVN_126', content: notice.text });
    }
  }
}
