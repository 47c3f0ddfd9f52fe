import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { FieldFaults } from '../../core/editing/field-faults';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { sameJson } from '../../core/store/tables';
import { IconButtonComponent } from '../icon/icon-button.component';
import type { InputResult } from '../input/input-rules';
import { InputTwoWayDatabindingComponent } from '../input/input-two-way-databinding.component';
import { typeOver } from '../type-over';
import {
  addBehind,
  canAddBehind,
  daysFor,
  mostDecimals,
  typePoint,
  type Curve,
  type CurveRules,
  type Spot,
} from './curve';
import { forget, recognise, type KnownPoint } from './known-points';

type Field = keyof Spot;

/**
 * What somebody has typed. Until he leaves the field it shows just that; an entry that does not fit stays
 * until it is typed anew, or its point is dragged or removed.
 */
interface Entry {
  /** Number of the point. */
  point: number;
  field: Field;
  value: number;
  /** The curve when he began, and whether the entry is in it by now. */
  before: Curve;
  isTaken: boolean;
  /** What is wrong with it, in words. */
  fault?: string;
  /** The field shows only the beginning of a number above the most. */
  isCut: boolean;
}

/** The points of a curve in rows, to read or to type. It alone is enough to edit a curve. */
@Component({
  selector: 'app-curve-table',
  imports: [IconButtonComponent, InputTwoWayDatabindingComponent, LabelPipe],
  providers: [FieldFaults],
  templateUrl: './curve-table.component.html',
  styleUrl: './curve-table.component.css',
})
export class CurveTableComponent {
  readonly curve = input.required<Curve>();
  readonly rules = input.required<CurveRules>();
  readonly name = input.required<string>();
  readonly isReadonly = input.required<boolean>();
  /** Another curve's fields show nothing of what was typed for this one. */
  readonly id = input<unknown>();

  readonly changed = output<Curve>();
  readonly removed = output<number>();

  private readonly converters = inject(Converters);
  private readonly faults = inject(FieldFaults, { self: true });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  /** Wherever a point moves, its fields and its entries go with it. */
  private readonly points = linkedSignal<{ curve: Curve; id: unknown }, readonly KnownPoint[]>({
    source: () => ({ curve: this.curve(), id: this.id() }),
    computation: ({ curve, id }, old) =>
      recognise(curve, old && old.source.id === id ? old.value : []),
  });
  /** They end with their curve, and with their unit: a field that goes away is never left. */
  private readonly entries = linkedSignal<string, readonly Entry[]>({
    source: () => JSON.stringify([this.isReadonly(), this.id(), this.rules().measure.unit]),
    computation: () => [],
  });
  /** The entry that has to be put right first, with the place of its point. */
  private readonly wrong = computed(() => {
    if (this.faults.first() === undefined) return undefined;
    const wrong = this.entries().flatMap((entry) => {
      const index = this.points().findIndex(({ number }) => number === entry.point);
      return entry.fault === undefined || index < 0 ? [] : [{ ...entry, index }];
    });
    return wrong.find(({ isCut }) => !isCut) ?? wrong[0];
  });
  /** Number of its point, from 1. */
  readonly wrongPoint = computed(() => {
    const entry = this.wrong();
    return entry && entry.index + 1;
  });
  /** All else waits for it; one that was cut lets the other points be changed. */
  readonly isLocked = computed(() => this.wrong()?.isCut === false);

  protected readonly mostDecimals = mostDecimals;
  protected readonly rows = computed(() => {
    const [curve, rules, entries] = [this.curve(), this.rules(), this.entries()];
    const before = entries.find(({ isTaken }) => isTaken)?.before ?? curve;
    return this.points().map(({ day, value, number }, index) => {
      const [min, max] = daysFor(before, index, rules);
      return {
        number,
        // In another unit, what is being typed would be another number.
        key: `${number} ${rules.measure.unit}`,
        day: this.entryOf(number, 'day')?.value ?? day,
        min,
        max,
        value: this.entryOf(number, 'value')?.value ?? rules.measure.shown(value),
        text: rules.measure.text(value),
        canAdd: !this.isLocked() && canAddBehind(curve, index, rules),
        canRemove: !this.isLocked() && index > 0,
      };
    });
  });

  constructor() {
    // The page hears which point is meant.
    const page = inject(FieldFaults, { skipSelf: true, optional: true });
    effect(() => {
      const entry = this.wrong();
      const name = this.converters.getLabel('curve_point');
      page?.tell(this, entry && `${name} ${entry.index + 1}: ${entry.fault}`);
    });
    inject(DestroyRef).onDestroy(() => page?.tell(this));
  }

  private entryOf(point: number, field: Field): Entry | undefined {
    return this.entries().find((entry) => entry.point === point && entry.field === field);
  }

  /** The fields also report what they are given. */
  protected type(index: number, field: Field, result: InputResult, input: object): void {
    const typed = Number(result.value);
    const [curve, row] = [this.curve(), this.rows()[index]];
    if (!row) return;
    const [old, fault] = [this.entryOf(row.number, field), this.faults.of(input)];
    // Before the units are known a field is empty.
    if (!old && fault === undefined && Object.is(typed, row[field] ?? NaN)) return;
    const before = old?.isTaken ? old.before : curve;
    // Until an entry fits and says something new, the curve goes on without it.
    const after =
      fault === undefined ? typePoint(before, index, { [field]: typed }, this.rules()) : before;
    const isTaken = !sameJson(after, before);
    const entry = { point: row.number, field, value: typed, before, isTaken, fault };
    this.entries.update((entries) => [
      ...entries.filter((other) => other !== old),
      { ...entry, isCut: result.warning_length },
    ]);
    if (isTaken || old?.isTaken) this.changed.emit(after);
  }

  /** From now on the field shows what has become of the entry. */
  protected leave(): void {
    this.entries.update((entries) => entries.filter(({ fault }) => fault !== undefined));
  }

  /**
   * A hand changes the curve. What is being typed ends first: a finger leaves the focus where it is. What
   * was typed for the point that it moves or removes is over.
   */
  endEntry(index?: number): void {
    const field = document.activeElement;
    if (field instanceof HTMLInputElement && this.element.contains(field)) field.blur();
    if (index !== undefined) this.points.update((points) => forget(points, index));
  }

  protected isOff(point: number, field: Field): boolean {
    const { fault, isCut } = this.entryOf(point, field) ?? {};
    return this.isLocked() && (fault === undefined || isCut === true);
  }

  protected add(index: number, { detail }: MouseEvent): void {
    this.endEntry();
    this.changed.emit(addBehind(this.curve(), index, this.rules()));
    // Keys press a button without a click's number. Their way goes on at the new point.
    if (detail === 0) this.focus(index + 1, 'input');
  }

  /** After a point has gone, and perhaps the button that took it away. */
  focusNear(index: number): void {
    this.focus(index, '.delete:enabled', 'button:enabled');
  }

  /** The first of these that there is in the row, or in the last one if that has gone. */
  private focus(index: number, ...selectors: string[]): void {
    const read = () => {
      const rows = [...this.element.querySelectorAll('.point')];
      const row = rows[index] ?? rows.at(-1);
      const found = selectors.map((selector) => row?.querySelector<HTMLElement>(selector));
      typeOver(found.find(Boolean));
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
