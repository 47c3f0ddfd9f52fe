import { Component, computed, inject, input, output, signal } from '@angular/core';
import { faExpand, faCompress } from '@fortawesome/free-solid-svg-icons';
import type { BleDevice } from '../../areas/accessories/ble-device';
import type { LogEntry } from '../../areas/accessories/ble-log';
import { BluetoothValues } from '../../areas/accessories/bluetooth-values';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';

type LogPanel = 'window' | 'fullscreen';

/** What one Bluetooth device has measured, what it did, and what one can do with it. */
@Component({
  selector: 'app-bluetooth-device',
  imports: [IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './bluetooth-device.component.html',
  styleUrl: './bluetooth-device.component.css',
})
export class BluetoothDeviceComponent {
  readonly device = input.required<BleDevice>();
  readonly closed = output();

  private readonly converters = inject(Converters);
  private readonly permissions = inject(PermissionsService);
  protected readonly icons = { expand: faExpand, shrink: faCompress };

  /** Of all devices, as whoever measures looks here. */
  protected readonly readings = computed(() =>
    this.values.temperature().map(({ timestamp, value }) => ({
      time: this.converters.calcDateTime(timestamp, 'shorttime'),
      value: this.converters.measures.temperature.to(1).text(value),
    })),
  );
  private readonly values = inject(BluetoothValues);

  protected readonly isDeveloper = computed(() => this.permissions.isDeveloper());
  /** Others may look at the screen too: it shows when one points at it. */
  protected readonly secrets = computed(() => {
    const { deviceId, rssi } = this.device();
    return [
      { label: 'device_id', text: deviceId },
      { label: 'quality', text: String(rssi()) },
    ] as const;
  });
  protected readonly legible = signal<string | undefined>(undefined);

  protected readonly logs = computed(() => this.device().logs.getLogs(this.isDeveloper()));
  protected readonly logPanel = signal<LogPanel>('window');
  protected readonly isMinimised = signal(false);

  protected getStars(text: string): string {
    return '*'.repeat(text.length);
  }

  protected toggleLogContainer(): void {
    this.logPanel.update((panel) => (panel === 'window' ? 'fullscreen' : 'window'));
  }

  protected timeOf({ time }: LogEntry): string {
    const isOld = Date.now() - time > 86_400_000;
    return String(this.converters.calcDateTime(time / 1000, isOld ? 'shortdate' : 'time'));
  }
}
