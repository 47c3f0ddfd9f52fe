import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** What paired Bluetooth sensors measure, for whichever screen can use it just now. */
@Injectable({ providedIn: 'root' })
export class BluetoothValues {
  /** Every valid reading of a thermometer, in degrees Celsius. */
  readonly temperatureReceived = new Subject<number>();
}
