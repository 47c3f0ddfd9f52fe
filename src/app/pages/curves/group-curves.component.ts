import { faToggleOff, faToggleOn } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { curveKey } from '../../areas/curves/curve-commands';
import type { FeedingCurveKind } from '../../areas/curves/curve-kinds';
import { generationOf, hasRoom } from '../../areas/curves/generations';
import type { CurveBeside } from '../../controls/curve/curve-chart';
import { CurveEditorComponent } from '../../controls/curve/curve-editor.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { canCompare, editedWith, isTolerance } from './curve-choice';
import { CurveListComponent } from './curve-list.component';
import { measureOf, rulesOf } from './curve-rules';
import type { FeederGroups, FeedingGroup } from './feeder-groups';
import { GroupBarComponent } from './group-bar.component';
import { injectGroupEditing, isCurve } from './group-editing';

/** The curves of a group that is in use: one is edited, and others can be seen beside it. */
@Component({
  selector: 'app-group-curves',
  imports: [
    CurveEditorComponent,
    CurveListComponent,
    GroupBarComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
  ],
  templateUrl: './group-curves.component.html',
  styleUrl: './group-curves.component.css',
})
export class GroupCurvesComponent {
  readonly groups = input.required<FeederGroups>();
  readonly group = input.required<FeedingGroup>();

  private readonly converters = inject(Converters);
  protected readonly icons = { on: faToggleOn, off: faToggleOff };
  protected readonly editing = injectGroupEditing(() => ({
    groups: this.groups(),
    group_nr: this.group().group_nr,
  }));
  private readonly editor = viewChild(CurveEditorComponent);
  /** Until its entry is right nothing else can be done. */
  protected readonly wrongPoint = computed(() => this.editor()?.wrongPoint());

  private readonly generation = computed(() => generationOf(this.groups().feeder() ?? {}));
  protected readonly switchesChosen = computed(() => this.generation()?.switchesChosen ?? false);
  /** Some feeders lack a curve that others of their generation have. */
  protected readonly entries = computed(() => {
    const curves = this.editing.curves();
    const isThere = (graph: number) => !curves || curves[curveKey(graph)] !== undefined;
    return this.editing.kinds().filter(({ display, graph_key }) => display && isThere(graph_key));
  });

  private readonly chosenKey = signal<number | undefined>(undefined);
  protected readonly chosen = computed(
    () =>
      this.entries().find(({ graph_key }) => graph_key === this.chosenKey()) ?? this.entries()[0],
  );
  protected readonly chosenName = computed(() => {
    const { label } = this.chosen() ?? {};
    return label ? this.converters.getLabel(label) : '';
  });

  /** What the drawing and the table show. */
  protected readonly edited = computed(() => {
    const [chosen, generation, curves] = [this.chosen(), this.generation(), this.editing.curves()];
    if (!chosen || !generation || this.obstacle()) return undefined;
    const kind = editedWith(chosen, this.editing.kinds());
    const curve = curves?.[curveKey(kind.graph_key)];
    const rules = rulesOf(kind, generation, this.converters.measures);
    return curve && { kind, curve, rules };
  });
  /** Why the chosen curve cannot be edited. */
  protected readonly obstacle = computed(() => {
    const { enabled, label, label2, not_selectable } = this.chosen() ?? {};
    if (!this.switchesChosen() || !label) return undefined;
    if (!enabled) return this.converters.getLabel('curve_is_off');
    if (!not_selectable) return undefined;
    const second = this.entries().find((kind) => kind.label === label2);
    const names = [label, second?.label ?? []].flat().map((key) => this.converters.getLabel(key));
    return this.converters.getExtLabel(second ? 'curve_follows' : 'curve_is_whole', ...names);
  });

  /** What is wrong with the mixes on the feeder, and that a save mends it. */
  protected readonly mixFaults = computed(() => {
    if (this.editing.isSaving()) return [];
    const { measures } = this.converters;
    return this.editing.brokenMixes().map(({ kind, second, gap }) => {
      const names = [kind, second].map(({ label }) => this.converters.getLabel(label));
      if (!gap) return this.converters.getExtLabel('mix_unknown', ...names);
      const [share = 0] = gap.shares;
      const amounts = [share, gap.shares.at(-1) ?? 0].map((value) => measures.percent.text(value));
      const parts = names.flatMap((name, at) => [name, amounts[at]]);
      return this.converters.getExtLabel('mix_incomplete', gap.day, ...parts, names[1]);
    });
  });

  /** Changed curves with a point more than the feeder keeps: a full one got a value on day 0. */
  protected readonly tooLong = computed(() => {
    const [curves, generation] = [this.editing.curves(), this.generation()];
    return this.editing.changes().flatMap((change) => {
      const { graph_key, label } = change.kind;
      const curve = isCurve(change) ? curves?.[curveKey(graph_key)] : undefined;
      const fits = !curve || !generation || hasRoom(graph_key, curve, generation);
      return fits ? [] : [label];
    });
  });
  /** Why nothing can be saved now, in short. */
  protected readonly fault = computed(() => {
    const number = this.wrongPoint();
    if (number !== undefined) return `${this.converters.getLabel('curve_point')} ${number}`;
    return this.tooLong().length > 0 ? this.converters.getLabel('too_many_points') : undefined;
  });

  private readonly editedKey = computed(() => this.edited()?.kind.graph_key);

  /** Numbers of the curves to compare, which go with the edited one. */
  private readonly comparedKeys = linkedSignal<number | undefined, readonly number[]>({
    source: this.editedKey,
    computation: () => [],
  });
  protected readonly compared = computed(() =>
    this.entries()
      .filter(({ graph_key }) => this.comparedKeys().includes(graph_key))
      .toSorted((a, b) => a.graph_key - b.graph_key),
  );
  protected readonly comparedNames = computed(
    () =>
      this.compared()
        .map(({ label }) => this.converters.getLabel(label))
        .join(', ') || this.converters.getLabel('nothing_compared'),
  );
  protected readonly beside = computed((): CurveBeside[] => {
    const [curves, { measures }] = [this.editing.curves(), this.converters];
    return this.compared().flatMap((kind) => {
      const curve = curves?.[curveKey(kind.graph_key)];
      const name = this.converters.getLabel(kind.label);
      const look = { name, color: kind.color_hex, isTolerance: isTolerance(kind) };
      return curve ? [{ ...look, curve, measure: measureOf(kind.unit, measures) }] : [];
    });
  });
  /** Why the curve that was tapped last cannot be compared. */
  protected readonly refusal = linkedSignal<string, string>({
    source: computed(() => [this.editedKey(), ...this.comparedKeys()].join()),
    computation: () => '',
  });

  protected canChoose({ enabled }: FeedingCurveKind): boolean {
    return this.wrongPoint() === undefined && (enabled || this.switchesChosen());
  }

  protected choose({ graph_key }: FeedingCurveKind): void {
    this.chosenKey.set(graph_key);
  }

  /** Newer feeders have it in two steps, so that no thumb switches a curve by mistake. */
  protected toggleEnableCurve(kind: FeedingCurveKind): void {
    if (this.switchesChosen() && kind !== this.chosen()) this.choose(kind);
    else this.editing.switchCurve(kind.graph_key, !kind.enabled);
  }

  protected isComparable(kind: FeedingCurveKind): boolean {
    const [edited, generation] = [this.edited()?.kind, this.generation()];
    return (
      edited !== undefined &&
      generation !== undefined &&
      canCompare(kind, edited, this.compared(), generation)
    );
  }

  protected toggleShowCurve(kind: FeedingCurveKind): void {
    const { graph_key } = kind;
    if (!this.isComparable(kind)) return this.refusal.set(this.whyNot(kind));
    this.comparedKeys.update((keys) =>
      keys.includes(graph_key) ? keys.filter((key) => key !== graph_key) : [...keys, graph_key],
    );
  }

  /** In the order of the text: what is edited, and what cannot stand beside it. */
  protected whyNot({ label }: FeedingCurveKind): string {
    const names = [this.edited()?.kind.label ?? label, label];
    return this.converters.getExtLabel(
      'curve_compare_disabled',
      ...names.map((key: LabelKey) => this.converters.getLabel(key)),
    );
  }
}
