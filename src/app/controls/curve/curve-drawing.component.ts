import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import type { Measure } from '../../core/format/measures';
import { sameJson } from '../../core/store/tables';
import type { Chart } from '../chart/chart';
import { ChartComponent } from '../chart/chart.component';
import { addPoint, dragPoint, type Curve, type CurvePoint, type CurveRules } from './curve';
import { curveChart, lastShownDay, spotsOf, type CurveBeside } from './curve-chart';
import { axesFor, CurveHand, grownFor, pixelOf, type Axes, type Position } from './curve-hand';

/** A curve as a line, whose points can be dragged, added and picked by hand. */
@Component({
  selector: 'app-curve-drawing',
  imports: [ChartComponent, LabelPipe],
  template: `
    <p class="head" [class.figures]="held()">
      @if (held(); as point) {
        <span>{{ 'day' | label }} {{ point.day }}</span>
        <span>{{ rules().measure.text(point.value) }}</span>
      } @else {
        <span>{{ title() }}</span>
        <span>{{ secondTitle() }}</span>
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
    @if (chart().series.length > 1) {
      <ul>
        @for (series of chart().series; track series.name) {
          <li><i [style.background]="series.color"></i>{{ series.name }}</li>
        }
      </ul>
    }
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
  readonly beside = input<readonly CurveBeside[]>([]);

  /** Index of a point that begins to move. */
  readonly grabbed = output<number>();
  /** What the curve becomes if the point is let go here; nothing once it is. */
  readonly dragged = output<Curve | undefined>();
  readonly changed = output<Curve>();
  /** Index of a point that was tapped. */
  readonly picked = output<number>();

  private readonly converters = inject(Converters);
  private readonly drawing = viewChild.required(ChartComponent);
  private readonly canPoint = matchMedia('(hover: hover)').matches;
  private hand?: CurveHand;
  /** The curve when the hand took hold of a point, and what it becomes if that is let go here. */
  private before: Curve = [];
  private readonly moved = signal<Curve | undefined>(undefined);
  private readonly shown = computed(() => this.moved() ?? this.curve());
  protected readonly held = signal<CurvePoint | undefined>(undefined);
  /** They keep still under a hand. */
  private readonly heldAxes = signal<Axes | undefined>(undefined);
  private readonly axes = computed(
    () => this.heldAxes() ?? axesFor(this.shown(), this.rules(), lastShownDay(this.beside())),
  );

  protected readonly title = computed(() => this.titleOf(this.rules().measure));
  /** Of the axis at the right, where there is one. */
  protected readonly secondTitle = computed(() => {
    const { measure, words } = this.rules();
    const line = this.beside().find(({ isTolerance }) => !isTolerance);
    const second = words.rest ? measure : line?.measure;
    return second && this.titleOf(second);
  });
  private readonly spots = computed(() => spotsOf(this.shown(), this.rules().measure));

  protected readonly chart = computed((): Chart => {
    const [curve, rules, beside] = [this.shown(), this.rules(), this.beside()];
    const drawn = { name: this.name(), color: this.color(), curve, rules, beside };
    return {
      ...curveChart(drawn, this.axes(), this.converters, this.isReadonly()),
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

  private titleOf({ unit }: Measure): string {
    return `${this.converters.getLabel('amount')} (${unit})`;
  }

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
    if (!this.moved()) this.grabbed.emit(hand.index);
    const { curve, point } = dragPoint(this.before, hand.index, spot, this.rules());
    this.held.set(point);
    this.moved.set(curve);
    this.dragged.emit(curve);
    this.heldAxes.update((axes) => axes && grownFor(spot, axes, curve, this.rules()));
  }

  protected release(event: PointerEvent): void {
    if (!event.isPrimary) return;
    const [hand, moved] = [this.hand, this.moved()];
    const tap = hand?.tap(positionOf(event), this.axes());
    this.letGo();
    if (moved) {
      // What others have saved under the hand is not undone.
      if (sameJson(this.curve(), this.before)) this.changed.emit(moved);
    } else if (tap && hand?.index !== undefined) this.picked.emit(hand.index);
    else if (tap) this.changed.emit(addPoint(this.curve(), tap, this.rules()));
  }

  protected letGo(): void {
    this.hand = undefined;
    this.moved.set(undefined);
    this.held.set(undefined);
    this.heldAxes.set(undefined);
    this.dragged.emit(undefined);
  }
}

function positionOf({ currentTarget, clientX, clientY, timeStamp }: PointerEvent): Position {
  const { left, top } = (currentTarget as Element).getBoundingClientRect();
  return { x: clientX - left, y: clientY - top, time: timeStamp };
}
