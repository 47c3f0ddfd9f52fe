import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/app/login-service';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { PageComponent } from '../../shell/frame/page.component';
import { injectLeaveFarm } from '../../shell/leave-farm';
import { farmServersOf } from './machines';

/** The farm at a glance: which machines answer, and how old the picture is. */
@Component({
  selector: 'app-home',
  imports: [IconComponent, NgTemplateOutlet, PageComponent],
  templateUrl: './home.component.html',
  styleUrl: './home.component.css',
})
export class HomeComponent {
  protected readonly converters = inject(Converters);
  protected readonly dataHandler = inject(DataHandler);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly login = inject(LoginService);
  protected readonly leaveFarm = injectLeaveFarm();

  protected readonly farm = computed(() => ({
    name: this.config.getSelectedTechnicianFarmName() || this.dataHandler.getFarmName(),
    /** The farm server has told its machines. */
    isKnown: this.dataHandler.getFarmId() !== undefined,
    servers: farmServersOf(this.devices.getDevices()),
    time: this.dataHandler.getLastListTimestamp() ?? this.newestStoredList(),
  }));
  /** Label key of what keeps the page from being up to date. */
  protected readonly interruption = computed<LabelKey | undefined>(() => {
    const state = this.login.getOnlineState();
    if (state === 'LOGGED_IN_ONLINE') return undefined;
    return state === 'LOGGED_IN_OFFLINE' ? 'farm_offline' : 'farm_reconnecting';
  });

  /** After a reload without a connection: when the calves on screen were last named. */
  private newestStoredList(): number {
    const calves = Object.values(this.dataHandler.getCalvesListIso());
    return calves.reduce((newest, { time = 0 }) => Math.max(newest, time), 0);
  }
}
