import { Component, computed, input, output } from '@angular/core';
import { pointOf, valueAt } from './clock';

/** Percent of the clock's radius: a knob reaches the rim. */
const ring = 88;

/** A clock face with one hand, which follows the pointer. */
@Component({
  selector: 'app-clock-face',
  template: `
    <svg
      #clock
      id="timepicker_canvas"
      aria-hidden="true"
      viewBox="-101 -101 202 202"
      (pointerdown)="clock.setPointerCapture($event.pointerId)"
      (pointermove)="turn($event, clock)"
      (pointerup)="turn($event, clock) && released.emit()"
    >
      <circle class="disc" r="100" />
      <circle class="middle" r="3" />
      <line [attr.x2]="hand().x" [attr.y2]="hand().y" />
      <circle class="knob" r="12" [attr.cx]="hand().x" [attr.cy]="hand().y" />
      @for (figure of figures(); track figure.value) {
        <text dy="3.6" [attr.x]="figure.x" [attr.y]="figure.y">{{ figure.value || '00' }}</text>
      }
    </svg>
  `,
  styleUrl: './clock-face.component.css',
})
export class ClockFaceComponent {
  readonly value = input.required<number>();
  readonly count = input.required<number>();
  /** Every so many values one has its figure. */
  readonly step = input.required<number>();
  readonly pick = output<number>();
  readonly released = output();

  protected readonly hand = computed(() => pointOf(this.value(), this.count(), ring));
  protected readonly figures = computed(() =>
    Array.from({ length: this.count() }, (_, value) => value)
      .filter((value) => value % this.step() === 0 || value === this.value())
      .map((value) => ({ value, ...pointOf(value, this.count(), ring) })),
  );

  /** False for a pointer that was not put down on the clock. */
  protected turn(event: PointerEvent, clock: Element): boolean {
    if (!clock.hasPointerCapture(event.pointerId)) return false;
    const { left, top, width, height } = clock.getBoundingClientRect();
    const point = { x: event.clientX - left - width / 2, y: event.clientY - top - height / 2 };
    this.pick.emit(valueAt(point, this.count()));
    return true;
  }
}
