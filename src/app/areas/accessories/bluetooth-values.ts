import { Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';

export interface BleReading {
  value: number;
  /** Unix seconds, with their fraction. */
  timestamp: number;
}

const mostReadings = 25;

/** What paired Bluetooth sensors measure, for whichever screen can use it just now. */
@Injectable({ providedIn: 'root' })
export class BluetoothValues {
  /** Every valid reading of a thermometer, in degrees Celsius. */
  readonly temperatureReceived = new Subject<number>();
  private readonly readings = signal<readonly BleReading[]>([]);
  /** The newest first. */
  readonly temperature = this.readings.asReadonly();

  addTemperature(value: number): void {
    const reading = { value, timestamp: Date.now() / 1000 };
    this.readings.update((readings) => [reading, ...readings].slice(0, mostReadings));
    this.temperatureReceived.next(value);
  }
}
