import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import {
  accessorTypes,
  BleAccessorPresets,
  type AccessorType,
  type BleAccessor,
} from '../../areas/accessories/ble-accessors';
import type { BleDevice } from '../../areas/accessories/ble-device';
import { BleService } from '../../areas/accessories/ble-service';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Says what a device is when it is paired. */
    'bluetooth-pairing': Dialog<{ device: BleDevice }, BleAccessor | false>;
  }
}

/** Whoever types a number has ended when he rests for so long. */
const typingTime = 10_000;
/** The device may send the number only with its next reading. */
const retryTime = 500;

/**
 * Says what a Bluetooth device is that is paired: one that the app knows, or another one, of which it
 * learns where its readings stand by a number that the user reads off it.
 */
@Component({
  selector: 'app-bluetooth-pairing',
  imports: [
    DialogButtonsComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvSelectPpComponent,
  ],
  templateUrl: './bluetooth-pairing.component.html',
  styleUrl: './bluetooth-pairing.component.css',
  host: { class: 'dialog' },
})
export class BluetoothPairingComponent implements ModalBody<'bluetooth-pairing'> {
  readonly settings = input.required<ModalRequest<'bluetooth-pairing'>>();
  readonly close = output<BleAccessor | false>();

  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly service = inject(BleService);
  protected readonly device = computed((): BleDevice => this.settings().device);
  /** Why the test has to wait. */
  protected readonly lack = computed((): LabelKey | undefined => {
    if (this.device().connected()) return undefined;
    if (!this.service.bluetoothActive()) return 'ble_is_off';
    return this.device().isSilent() ? 'ble_silent' : 'ble_connecting';
  });
  protected readonly accessors = computed(() =>
    BleAccessorPresets.map((preset) => ({
      ...preset,
      key: preset.device,
      value: preset._CUSTOM_DEVICE ? this.converters.getLabel('custom') : preset.device,
    })),
  );
  protected readonly types = computed(() =>
    accessorTypes.map((key) => ({ key, value: this.converters.getLabel(key) })),
  );
  protected readonly accessor = signal<ReturnType<typeof this.accessors>[number] | undefined>(
    undefined,
  );
  protected readonly accessorType = signal<AccessorType>(accessorTypes[0]);

  protected readonly bars = [0, 1, 2, 3, 4, 5];
  protected readonly testing = signal(false);
  protected readonly typed = signal('');
  /** The number is complete, and looked for in all that the device sends. */
  protected readonly isSought = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected test(): void {
    const accessor = this.accessor();
    if (!accessor || !this.device().connected()) return;
    if (!accessor._CUSTOM_DEVICE) return this.close.emit(this.device().setAccessor(accessor));
    // Whoever presses again does not want to wait.
    if (this.typed()) return this.seek();
    this.testing.set(true);
    const read = () => this.element.querySelector('input')?.focus();
    afterNextRender({ read }, { injector: this.injector });
  }

  protected setValue(value: string | number): void {
    if (String(value) === this.typed()) return;
    clearTimeout(this.timer);
    this.typed.set(String(value));
    this.isSought.set(false);
    if (value !== '') this.timer = setTimeout(() => this.seek(), typingTime);
  }

  private seek(): void {
    clearTimeout(this.timer);
    this.isSought.set(true);
    const found = this.device().findAccessor(this.accessorType(), this.typed());
    if (found) this.close.emit(found);
    else this.timer = setTimeout(() => this.seek(), retryTime);
  }
}
