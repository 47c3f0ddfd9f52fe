import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { Converters } from '../../core/format/converters';
import type { Chart } from '../chart/chart';
import { ChartComponent } from '../chart/chart.component';
import { addPoint, dragPoint, type Curve, type CurvePoint, type CurveRules } from './curve';
import { axesFor, CurveHand, grownFor, pixelOf, type Axes, type Position } from './curve-hand';

/** The curve goes on as it ends, out of sight. */
const farAway = 300;

/** A curve as a line, whose points can be dragged, added and picked by hand. */
@Component({
  selector: 'app-curve-drawing',
  imports: [ChartComponent],
  template: `
    <p class="head" [class.figures]="held()">
      @if (held(); as point) {
        <span>{{ point.day }} {{ converters.getLabel('days') }}</span>
        <span>{{ rules().measure.text(point.value) }}</span>
      } @else {
        {{ title() }}
      }
    </p>
    <app-chart
      [chart]="chart()"
      [height]="height()"
      [hasTable]="false"
      (pointerdown)="press($event)"
      (pointermove)="move($event)"
      (pointerup)="release($event)"
      (pointercancel)="letGo()"
      (touchstart)="holdPage($event)"
    >
      @if (guides(); as guides) {
        <span class="guide up" [style.left.px]="guides.x" [style.height.px]="guides.y">
          <b>{{ guides.day }}</b>
        </span>
        <span class="guide across" [style.top.px]="guides.y" [style.width.px]="guides.x">
          <b>{{ guides.value }}</b>
        </span>
      }
    </app-chart>
  `,
  styleUrl: './curve-drawing.component.css',
})
export class CurveDrawingComponent {
  readonly curve = input.required<Curve>();
  readonly rules = input.required<CurveRules>();
  readonly name = input.required<string>();
  readonly color = input.required<string>();
  readonly height = input.required<number>();
  readonly isReadonly = input.required<boolean>();

  /** What the curve becomes if the point is let go here; nothing once it is. */
  readonly dragged = output<Curve | undefined>();
  readonly changed = output<Curve>();
  /** Index of a point that was tapped. */
  readonly picked = output<number>();

  protected readonly converters = inject(Converters);
  private readonly drawing = viewChild.required(ChartComponent);
  private readonly canPoint = matchMedia('(hover: hover)').matches;
  private hand?: CurveHand;
  /** The curve before the hand moved its point, and as it is by now. */
  private before: Curve = [];
  private moved?: Curve;
  protected readonly held = signal<CurvePoint | undefined>(undefined);
  /** They keep still under a hand. */
  private readonly heldAxes = signal<Axes | undefined>(undefined);
  private readonly axes = computed(() => this.heldAxes() ?? axesFor(this.curve(), this.rules()));

  protected readonly title = computed(
    () => `${this.converters.getLabel('amount')} (${this.rules().measure.unit})`,
  );
  private readonly spots = computed(() =>
    this.curve().map(({ day, value }) => ({
      day,
      value: this.rules().measure.shown(value) ?? 0,
    })),
  );

  protected readonly chart = computed((): Chart => {
    const { words, measure } = this.rules();
    const label = this.converters.getLabel.bind(this.converters);
    const [curve, spots, axes] = [this.curve(), this.spots(), this.axes()];
    return {
      name: this.name(),
      places: [...spots.map(({ day }) => day), farAway],
      placeText: String,
      facts: (index) => {
        const point = curve[index];
        return point
          ? [
              [label('day'), String(point.day)],
              [label('amount'), measure.text(point.value)],
            ]
          : [];
      },
      below: { title: label(words.day), from: 0, to: axes.day },
      axes: [{ side: 'left', to: axes.value }],
      series: [
        {
          ...{ name: this.name(), kind: 'line', axis: 0, color: this.color() },
          values: [...spots, ...spots.slice(-1)].map(({ value }) => value),
          hasPoints: this.isReadonly() ? true : 'handles',
        },
      ],
      ...{ hasStrip: false, hasLegend: false, isStill: true },
      // A finger would call it with each tap, and stands in its way.
      hasTip: this.isReadonly() || this.canPoint,
    };
  });

  /** From the point that is dragged to both axes. */
  protected readonly guides = computed(() => {
    const [point, plot] = [this.held(), this.drawing().plot()];
    if (!point || !plot) return undefined;
    const value = this.rules().measure.shown(point.value) ?? 0;
    return {
      ...pixelOf({ day: point.day, value }, plot),
      day: point.day,
      value: this.converters.writeDecimals(value),
    };
  });

  protected press(event: PointerEvent): void {
    const plot = this.drawing().plot();
    if (this.isReadonly() || !plot || !event.isPrimary || event.button !== 0) return;
    this.hand = new CurveHand(positionOf(event), this.spots(), plot);
    this.before = this.curve();
    if (this.hand.index === undefined) return;
    this.heldAxes.set(this.axes());
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
  }

  /** A finger that holds a point does not scroll the page. */
  protected holdPage(event: TouchEvent): void {
    if (this.hand?.index !== undefined) event.preventDefault();
  }

  protected move(event: PointerEvent): void {
    const [hand, plot] = [this.hand, this.drawing().plot()];
    const spot = event.isPrimary && plot && hand?.drag(positionOf(event), plot);
    if (!spot || hand?.index === undefined) return;
    const { curve, point } = dragPoint(this.before, hand.index, spot, this.rules());
    this.held.set(point);
    this.moved = curve;
    this.dragged.emit(curve);
    this.heldAxes.update((axes) => axes && grownFor(spot, axes, curve, this.rules()));
  }

  protected release(event: PointerEvent): void {
    if (!event.isPrimary) return;
    const { hand, moved } = this;
    const tap = hand?.tap(positionOf(event), this.axes());
    this.letGo();
    if (moved) this.changed.emit(moved);
    else if (tap && hand?.index !== undefined) this.picked.emit(hand.index);
    else if (tap) this.changed.emit(addPoint(this.curve(), tap, this.rules()));
  }

  protected letGo(): void {
    this.hand = this.moved = undefined;
    this.held.set(undefined);
    this.heldAxes.set(undefined);
    this.dragged.emit(undefined);
  }
}

function positionOf({ currentTarget, clientX, clientY, timeStamp }: PointerEvent): Position {
  const { left, top } = (currentTarget as Element).getBoundingClientRect();
  return { x: clientX - left, y: clientY - top, time: timeStamp };
}
