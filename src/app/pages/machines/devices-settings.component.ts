import { Component, computed, DestroyRef, inject } from '@angular/core';
import {
  getUnused,
  removeMachine,
  setMachineName,
  type Pairable,
} from '../../areas/machines/machine-commands';
import { FoldComponent } from '../../controls/fold/fold.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import { injectOverwriteQuestion } from '../../core/editing/draft';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { markup } from '../../core/format/markup';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk } from '../../core/transport/ask';
import { isSet } from '../../core/values';
import { answerOf } from '../../core/window/dialogs';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { familiesOf, type MachineRow } from './machine-families';
import { MachineTableComponent } from './machine-table.component';
import { injectNewMachine, type NewMachine } from './new-machine';
import type { Pairing } from './pairing-modal.component';

/** All machines of the farm, which are added, named and removed here. */
@Component({
  selector: 'app-devices-settings',
  imports: [
    EmptyComponent,
    FoldComponent,
    IconComponent,
    LabelPipe,
    MachineTableComponent,
    PageComponent,
    WaitButtonComponent,
  ],
  template: `
    <app-page label="device_overview" icon="feeder">
      <div class="list">
        @if (mayAdd() || mayPair()) {
          <div class="buttons">
            @if (mayAdd()) {
              <button
                type="button"
                class="button primary"
                appWait=""
                [disabled]="isDemo()"
                (click)="add()"
              >
                <app-icon name="plus" />{{ 'add_device' | label }}
              </button>
            }
            @if (mayPair()) {
              <button type="button" class="button" (click)="openSerialNumber()">
                <app-icon name="linked" />{{ 'pair_taxi' | label }}
              </button>
            }
          </div>
        }
        @if (isDemo()) {
          <p class="note"><app-icon name="info" />{{ 'demo_saves_nothing' | label }}</p>
        }
        @if (!hasDevices()) {
          <app-empty icon="server" missing="no_devices_found" />
        }
        @for (family of families(); track family.label) {
          <app-fold [heading]="family.label | label" [icon]="family.icon">
            <ng-template>
              <app-machine-table
                [rows]="family.rows"
                [mayManage]="mayManage()"
                (renamed)="rename($event)"
                (removed)="remove($event)"
              />
            </ng-template>
          </app-fold>
        }
      </div>
    </app-page>
  `,
  styles: `
    .list {
      display: grid;
      gap: var(--space-16);
    }
    .buttons {
      justify-content: flex-start;
    }
  `,
})
export class DevicesSettingsComponent {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly end = inject(DestroyRef);
  private readonly mayOverwrite = injectOverwriteQuestion();
  private readonly permissions = inject(PermissionsService);
  private readonly sameRecord = injectSameRecord();

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly mayManage = computed(() =>
    this.permissions.getUserAccess('manage', 'settings', 'settings_device_overview'),
  );
  /** The farm server's own page brings the first taxi onto the farm. */
  private readonly canHaveTaxis = computed(
    () => this.devices.getPvn4Devices().length > 0 || this.permissions.isLocalBrowser(),
  );
  protected readonly mayAdd = computed(
    () => this.mayManage() && (this.permissions.isCloud() || this.canHaveTaxis()),
  );
  protected readonly mayPair = computed(
    () =>
      this.mayManage() &&
      (this.permissions.isDeveloper() || this.permissions.isService()) &&
      this.canHaveTaxis(),
  );

  protected readonly families = computed(() =>
    familiesOf({
      devices: this.devices,
      isDeveloper: this.permissions.isDeveloper(),
      writeTime: (time) => String(this.converters.calcDateTime(time, 'shortdateshorttime')),
    }),
  );
  /** Hubs are tools for developers, not what a farm works with. */
  protected readonly hasDevices = computed(() =>
    this.families().some(({ label }) => label !== 'lumora'),
  );

  private readonly register = injectNewMachine(() => this.mayManage());

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-devices';
  }

  protected async add(): Promise<void> {
    if (this.permissions.isLocal()) return this.pair('taxi');
    const label = (key: LabelKey) => this.converters.getLabel(key);
    const hasServer = this.devices.getVelmoraPvnDevices().length > 0;
    const hubs = hasServer && this.permissions.isDeveloper();
    const choice = await answerOf(this.config, {
      type: 'select_mobile',
      header: 'add_device',
      content: {
        obj_array: [
          { key: 'DVX', value: label('dv_') },
          ...(hasServer ? [{ key: 'PVN4', value: label('Pelvano') }] : []),
          ...(hubs ? [{ key: 'LUMORA', value: label('lumora') }] : []),
          { key: 'PJ', value: label('scalora') },
          { key: 'VL', value: label('Velmora') },
        ],
      },
    });
    if (!choice) return;
    const { key } = choice;
    if (key === 'PVN4' || key === 'LUMORA') {
      const kind = key === 'PVN4' ? 'taxi' : 'lumora';
      this.devices.selectVelmora((velmora) => void this.pair(kind, velmora));
    } else await this.register(key as NewMachine);
  }

  private async pair(kind: Pairable, velmora?: string): Promise<void> {
    const answer = await this.ask(getUnused(kind, velmora), { tellRefusal: true });
    if (answer.state !== 'done') return;
    this.openPairing({ type: `select_${kind}`, velmora, taxis: answer.data });
  }

  protected openSerialNumber(): void {
    const open = (velmora?: string) => this.openPairing({ type: 'set_sernr', velmora });
    if (this.permissions.isLocal()) open();
    else this.devices.selectVelmora(open);
  }

  private openPairing(content: Pairing): void {
    this.config.openModal({ type: 'feeder-overview-modal', content, max_screen_size: true });
  }

  /** As people know it who have given it no name. */
  private nameOf({ device, facts }: MachineRow): string {
    const known = [device.device_name, facts[0]?.text].filter(isSet).join(', ');
    return known || this.converters.getLabel('farm_server');
  }

  /** As it stands by now: somebody else may have named or removed it. */
  private rowNow({ id }: MachineRow): MachineRow | undefined {
    return this.families()
      .flatMap(({ rows }) => rows)
      .find((row) => row.id === id);
  }

  /** What was typed comes back into the dialog when the machine has not taken it. */
  protected async rename(row: MachineRow, typed?: string): Promise<void> {
    const { device_mac, device_name: before = '', velmora } = row.device;
    const isSame = this.sameRecord(this.nameOf(row), () => this.rowNow(row)?.id);
    const answer = await answerOf(this.config, {
      type: 'text_input',
      header: 'device_name',
      text_input_description: 'device_name',
      text_input: typed ?? before,
      text_input_min_length: 1,
      text_input_max_length: 50,
      ok_button: 'ok',
      cancel_button: 'cancel',
    });
    if (!answer || !(await isSame())) return;
    const mine = answer.text_input;
    const theirs = this.rowNow(row)?.device.device_name ?? '';
    const isNamed = theirs !== before && theirs !== mine;
    if (isNamed && !(await this.mayOverwrite([{ name: 'device_name', mine, theirs }]))) return;
    const command = setMachineName(device_mac, mine, velmora);
    const named = await this.ask(command);
    if (named.state === 'done') return;
    if (!this.end.destroyed && this.mayManage()) void this.rename(this.rowNow(row) ?? row, mine);
    if (named.state !== 'refused') return;
    // Above the text that comes back.
    const refusal = { message: command.message, word: named.word };
    this.config.openModal({ type: 'info_dialog', header: 'caution', refusal });
  }

  protected async remove(row: MachineRow): Promise<void> {
    const name = this.nameOf(row);
    const isSame = this.sameRecord(name, () => {
      const present = this.rowNow(row);
      return present && this.nameOf(present);
    });
    const question = {
      type: 'delete_dialog',
      content: 'confirm_delete_device',
      ok_button: 'delete',
      cancel_button: 'cancel',
    } as const;
    const warning = row.isPaired ? '' : this.converters.getLabel('warning_remove_cloud_data');
    const isSure = await answerOf(this.config, {
      ...question,
      header: 'confirm_delete',
      content_no_label: markup`<p><strong>${name}</strong></p><p>${warning}</p>`,
    });
    if (!isSure) return;
    // What a taxi knows of its boxes is lost with it.
    if (row.isPaired) {
      const isQuiteSure = await answerOf(this.config, {
        ...question,
        header: 'danger',
        content_no_label: markup`<p><strong>${name}</strong></p>`,
        switch_delete_buttons: true,
      });
      if (!isQuiteSure) return;
    }
    if (!(await isSame())) return;
    const { state } = await this.ask(removeMachine(row.removal), { tellRefusal: true });
    if (state !== 'done') return;
    const { api_mac: api, feeder_mac: feeder, vorda_api, vorda_feeder } = row.removal;
    this.dataHandler.clearCalfData({ api, feeder, vorda_api, vorda_feeder });
  }
}
