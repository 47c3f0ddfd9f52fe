import { Component, ElementRef, inject, input, linkedSignal, output, signal } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { intOf } from '../../core/values';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { typeDigit } from './clock';
import { ClockFaceComponent } from './clock-face.component';

/** Two digits each. */
export interface TimeSelection {
  time_hour: string;
  time_minute: string;
}

type Face = 'hours' | 'minutes';

const faces = {
  hours: { count: 24, step: 2 },
  minutes: { count: 60, step: 5 },
};
const twoDigits = (value: number) => String(value).padStart(2, '0');

function preset(value: unknown, face: Face): number {
  const number = intOf(value) ?? 0;
  return number >= 0 && number < faces[face].count ? number : 0;
}

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    ov_timepicker_mobile: Dialog<Partial<TimeSelection>, TimeSelection>;
  }
}

/**
 * The dialog "ov_timepicker_mobile": the hour is set on a 24-hour clock face, then the minute. Keys
 * and typed digits do the same.
 */
@Component({
  selector: 'app-ov-timepicker-mobile',
  imports: [DialogButtonsComponent, ClockFaceComponent, LabelPipe],
  templateUrl: './ov-timepicker-mobile.component.html',
  styleUrl: './ov-timepicker-mobile.component.css',
  host: { class: 'dialog' },
})
export class OvTimepickerMobileComponent implements ModalBody<'ov_timepicker_mobile'> {
  /** Its `time_hour` and `time_minute` are the time to start from. */
  readonly settings = input.required<ModalRequest<'ov_timepicker_mobile'>>();
  readonly close = output<TimeSelection | undefined>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly faces = faces;
  protected readonly modes = ['hours', 'minutes'] as const;
  protected readonly twoDigits = twoDigits;

  protected readonly mode = signal<Face>('hours');
  protected readonly time = linkedSignal<Record<Face, number>>(() => ({
    hours: preset(this.settings().time_hour, 'hours'),
    minutes: preset(this.settings().time_minute, 'minutes'),
  }));
  /** The digits typed so far on the face shown. */
  private typed = '';

  protected toggleMode(target: Face): void {
    this.typed = '';
    this.mode.set(target);
    this.element.querySelector<HTMLElement>(`#timepicker_${target}`)?.focus();
  }

  protected set(value: number): void {
    const face = this.mode();
    this.time.update((time) => ({ ...time, [face]: value }));
  }

  protected press(event: KeyboardEvent): void {
    const { key } = event;
    if (/^\d$/.test(key)) this.type(key);
    else if (key === 'Enter') this.goOn();
    else if (!this.step(key)) return;
    event.preventDefault();
  }

  /** From the hour to the minute, and from there out. */
  private goOn(): void {
    if (this.mode() === 'hours') this.toggleMode('minutes');
    else this.saveModal();
  }

  private type(digit: string): void {
    const { typed, value, isWhole } = typeDigit(this.typed, digit, faces[this.mode()].count);
    this.typed = isWhole ? '' : typed;
    this.set(value);
    if (isWhole && this.mode() === 'hours') this.toggleMode('minutes');
  }

  private step(key: string): boolean {
    const { count, step } = faces[this.mode()];
    const steps = new Map([
      ['ArrowUp', 1],
      ['ArrowRight', 1],
      ['ArrowDown', -1],
      ['ArrowLeft', -1],
      ['PageUp', step],
      ['PageDown', -step],
    ]);
    const change = steps.get(key);
    if (change) this.set((this.time()[this.mode()] + change + count) % count);
    return change !== undefined;
  }

  protected saveModal(): void {
    const { hours, minutes } = this.time();
    this.close.emit({ time_hour: twoDigits(hours), time_minute: twoDigits(minutes) });
  }
}
