import {
  ChangeDetectorRef,
  Component,
  computed,
  inject,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import type { BleDevice } from '../../areas/accessories/ble-device';
import { BleService } from '../../areas/accessories/ble-service';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { SwitchComponent } from '../../controls/toggle/switch.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { pageIcons } from '../../shell/frame/page-icons';
import { PageComponent } from '../../shell/frame/page.component';
import { BluetoothDeviceComponent } from './bluetooth-device.component';
import { SignalBarsComponent } from './signal-bars.component';

/** Farther away than this, in dBm, a device is hardly heard. */
const weakSignal = -70;

/** The phone's Bluetooth, and the accessories nearby. */
@Component({
  selector: 'app-bluetooth-settings-page',
  imports: [
    BluetoothDeviceComponent,
    EmptyComponent,
    IconComponent,
    LabelPipe,
    PageComponent,
    SignalBarsComponent,
    SwitchComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './bluetooth-settings.component.html',
  styleUrl: './bluetooth-settings.component.css',
})
export class BluetoothSettingsPage {
  protected readonly service = inject(BleService);
  private readonly changes = inject(ChangeDetectorRef);
  protected readonly bluetooth = pageIcons.bluetooth;
  protected readonly weakSignal = weakSignal;

  /** Where a switch is on its way to, until the phone has done it. */
  protected readonly toggling_bl = signal<boolean | undefined>(undefined);
  protected readonly toggling_scanning = signal<boolean | undefined>(undefined);

  protected readonly selectedDevice = signal<BleDevice | undefined>(undefined);
  protected readonly wayBack = computed(
    () => this.selectedDevice() && (() => this.selectedDevice.set(undefined)),
  );

  /**
   * By name from Z to A, then the nearest first. Signals change all the time, and must not move a row
   * from under a finger.
   */
  protected readonly devices = computed(() => {
    const devices = [...this.service.knownDevices().values()];
    const names = new Map(devices.map((device) => [device, device.name()]));
    return untracked(() =>
      devices
        .sort((a, b) => b.rssi() - a.rssi())
        .sort((a, b) => (names.get(b) ?? '').localeCompare(names.get(a) ?? '')),
    );
  });

  protected toggleBluetooth(isOn: boolean): Promise<void> {
    const work = () => (isOn ? this.service.enable() : this.service.disable());
    return this.toggle(this.toggling_bl, isOn, work);
  }

  protected toggleScanning(isOn: boolean): Promise<void> {
    const work = () => (isOn ? this.service.requestLEScan() : this.service.stopLEScan());
    return this.toggle(this.toggling_scanning, isOn, work);
  }

  private async toggle(
    toggling: WritableSignal<boolean | undefined>,
    isOn: boolean,
    work: () => Promise<void>,
  ): Promise<void> {
    toggling.set(isOn);
    // A switch that never heard where it was going to would not come back from there.
    this.changes.detectChanges();
    await work();
    toggling.set(undefined);
  }
}
