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

type Field = keyof Spot;

/** What somebody is typing. Until he leaves the field it shows just that. */
interface Entry {
  index: number;
  field: Field;
  value: number;
  /** The curve when he began, and whether the entry is in it by now. */
  before: Curve;
  isTaken: boolean;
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
  private readonly entry = linkedSignal<unknown, Entry | undefined>({
    source: () => [this.id(), this.isReadonly()],
    computation: () => undefined,
  });
  /** Number of the point whose entry does not fit. It locks all other fields. */
  readonly wrongPoint = computed(() => {
    const entry = this.faults.first() ? this.entry() : undefined;
    return entry && entry.index + 1;
  });

  protected readonly mostDecimals = mostDecimals;
  protected readonly rows = computed(() => {
    const [curve, rules, entry] = [this.curve(), this.rules(), this.entry()];
    const isLocked = this.wrongPoint() !== undefined;
    return curve.map(({ day, value }, index) => {
      const [min, max] = daysFor(entry?.isTaken ? entry.before : curve, index, rules);
      const row = {
        day,
        min,
        max,
        value: rules.measure.shown(value),
        text: rules.measure.text(value),
        canAdd: !isLocked && canAddBehind(curve, index, rules),
        canRemove: !isLocked && index > 0,
      };
      return entry?.index === index ? { ...row, [entry.field]: entry.value } : row;
    });
  });

  constructor() {
    this.faults.takesCut = true;
    // The page hears which point is meant.
    const page = inject(FieldFaults, { skipSelf: true, optional: true });
    effect(() => {
      const [fault, number] = [this.faults.first(), this.wrongPoint()];
      const name = this.converters.getLabel('curve_point');
      page?.tell(this, number === undefined ? undefined : `${name} ${number}: ${fault}`);
    });
    inject(DestroyRef).onDestroy(() => page?.tell(this));
  }

  /** The fields also report what they are given. */
  protected type(index: number, field: Field, { value }: InputResult): void {
    const typed = Number(value);
    const [curve, old] = [this.curve(), this.entry()];
    const entry = old?.index === index && old.field === field ? old : undefined;
    // Before the units are known a field is empty.
    if (!entry && Object.is(typed, this.rows()[index]?.[field] ?? NaN)) return;
    const before = entry?.isTaken ? entry.before : curve;
    // Until an entry fits and says something new, the curve goes on without it.
    const fits = this.faults.first() === undefined;
    const after = fits ? typePoint(before, index, { [field]: typed }, this.rules()) : before;
    const isTaken = !sameJson(after, before);
    this.entry.set({ index, field, value: typed, before, isTaken });
    if (isTaken || entry?.isTaken) this.changed.emit(after);
  }

  /** From now on the field shows what has become of the entry. */
  protected leave(): void {
    if (!this.wrongPoint()) this.entry.set(undefined);
  }

  protected isLocked(index: number, field: Field): boolean {
    const entry = this.entry();
    return this.wrongPoint() !== undefined && !(entry?.index === index && entry.field === field);
  }

  protected add(index: number, { detail }: MouseEvent): void {
    this.changed.emit(addBehind(this.curve(), index, this.rules()));
    // Keys press a button without a click's number. Their way goes on at the new point.
    if (detail === 0) this.focus(index + 1, 'input');
  }

  /** After a point has gone, and perhaps the button that took it away. */
  focusNear(index: number): void {
    this.focus(index, '.remove:enabled', 'button:enabled');
  }

  /** The first of these that there is in the row, or in the last one if that has gone. */
  private focus(index: number, ...selectors: string[]): void {
    const read = () => {
      const rows = [...this.element.querySelectorAll('.point')];
      const row = rows[index] ?? rows.at(-1);
      const found = selectors.map((selector) => row?.querySelector<HTMLElement>(selector));
      const target = found.find(Boolean);
      target?.focus();
      // As the Tab key does: what is typed now replaces the day.
      if (target instanceof HTMLInputElement) target.select();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
