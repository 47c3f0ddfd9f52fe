import { Component, computed, DestroyRef, inject, input, linkedSignal } from '@angular/core';
import type { TaxiBackup } from '../../../areas/server/backup-commands';
import { TaxiRestore } from '../../../areas/server/taxi-restore';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { Config } from '../../../core/app/config';
import { injectSameRecord } from '../../../core/editing/same-record';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DevicesService } from '../../../core/store/devices-service';
import { answerOf } from '../../../core/window/dialogs';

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
    @if (restoring.state().target; as target) {
      <p class="note" role="status">
        <span class="ring"></span>{{ 'taxi_backup_runs' | label: target }}
      </p>
    } @else if (restoring.state().notice; as notice) {
      <p [class]="['note', notice.kind]" role="status">
        <app-icon [name]="notice.kind === 'good' ? 'check' : 'error'" />{{ notice.text | label }}
      </p>
    }
    <ul class="rows">
      @for (row of rows(); track row.backup.timestamp) {
        <li>
          <button
            type="button"
            class="row"
            [disabled]="restoring.state().target !== undefined"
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

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly pvn = inject(PvnSettingsService);
  private readonly sameRecord = injectSameRecord();
  protected readonly restoring = inject(TaxiRestore);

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

  /** Those that can take one. */
  private readonly targets = computed(() =>
    this.pvn
      .available_pvn()
      .flatMap(({ taxi_id: key }) => (key ? { key, value: this.nameOf(key) } : [])),
  );

  constructor() {
    this.restoring.isInView.set(true);
    inject(DestroyRef).onDestroy(() => this.restoring.isInView.set(false));
  }

  /** One that has left the farm keeps its number. */
  private nameOf(id: string | number): string {
    const taxi = this.pvn.available_pvn().find(({ taxi_id }) => String(taxi_id) === String(id));
    return this.devices.getDeviceName(taxi) || String(id);
  }

  protected choose(taxi: { key: string; value: string }): void {
    this.forgetNotice();
    this.taxi.set(taxi);
  }

  private forgetNotice(): void {
    this.restoring.state.update(({ target }) => ({ target }));
  }

  protected async restore(backup: TaxiBackup): Promise<void> {
    this.forgetNotice();
    const targets = this.targets();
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
    const isSame = this.sameRecord(target.value, () =>
      this.targets().find(({ key }) => key === target.key),
    );
    const isConfirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'PVN_126',
      content_no_label: this.converters.getExtLabel('restore_taxi_backup', from, date, to, to),
      ok_button: 'PVN_126',
      cancel_button: 'cancel',
    });
    if (!isConfirmed || !(await isSame())) return;
    await this.restoring.begin(backup, target.key, target.value);
  }
}
