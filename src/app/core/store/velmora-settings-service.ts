/** Which farm server the screens of the server settings work on, when a farm has several. */
import type { Services } from '../../services';
import { signal } from '@angular/core';
import type { Device } from './device-records';

type Needs = Pick<Services, 'dataHandler' | 'devicesService'>;

export class VelmoraSettingsService {
  private services!: Needs;
  private readonly available = signal<Device[] | undefined>(undefined);
  private readonly selected = signal<Device | undefined>(undefined);

  get available_velmora(): Device[] | undefined {
    return this.available();
  }
  set available_velmora(devices: Device[] | undefined) {
    this.available.set(devices);
  }

  get selected_velmora(): Device | undefined {
    return this.selected();
  }
  set selected_velmora(device: Device | undefined) {
    this.selected.set(device);
  }

  initClasses(services: Needs): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state }) => {
      if (state === 'GET_DEVICES') this.offer(services.devicesService.getVelmoraDevices());
      if (state === 'EVENT_LOGOUT') {
        this.available_velmora = undefined;
        this.selected_velmora = undefined;
      }
    });
  }

  selectVelmora(velmora: string): void {
    const device = this.available_velmora?.find((device) => device.velmora === velmora);
    if (device) this.selected_velmora = device;
    this.services.dataHandler.sendMessageCallback('EVENT_velmora_selection_changed');
  }

  /** The choice stays as long as its server is there; else one that is online is taken. */
  private offer(devices: Device[]): void {
    this.available_velmora = [...devices];
    const selected = devices.find(({ velmora }) => velmora === this.selected_velmora?.velmora);
    const online = devices.find(({ state }) => state === 'ONLINE');
    this.selected_velmora = selected ?? online ?? devices[0];
  }
}
