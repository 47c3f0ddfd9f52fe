/**
 * The curves of one feeding group while they are edited. Each curve is one value of a draft, so it is
 * never mixed of what two people have drawn; the switches are merged one by one.
 */
import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom } from 'rxjs';
import {
  curveKey,
  getGroupCurves,
  graphOf,
  readCurves,
  setGroupCurve,
  type GroupAddress,
  type GroupCurves,
} from '../../areas/curves/curve-commands';
import { checkOption, kindsOf, type FeedingCurveKind } from '../../areas/curves/curve-kinds';
import { generationOf } from '../../areas/curves/generations';
import { gapOf, type MixGap } from '../../areas/curves/mix-gap';
import type { Curve } from '../../controls/curve/curve';
import { Config } from '../../core/app/config';
import { injectDraft, type Draft } from '../../core/editing/draft';
import { reportSave, type SavedPart } from '../../core/editing/save-report';
import { registerEntries } from '../../core/editing/section-entries';
import { sendOnce } from '../../core/editing/send-whole';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { DevicesService } from '../../core/store/devices-service';
import type { GroupGraph } from '../../core/store/records';
import { injectAsk, type AskOne } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';
import { intOf } from '../../core/values';
import { measureOf } from './curve-rules';
import type { FeederGroups } from './feeder-groups';
import { sendGroup, takeBack, type GroupToSave, type SavedGroup } from './save-group';

/** What is not saved yet, for the list in front of the save. */
export interface CurveChange {
  kind: FeedingCurveKind;
  /** `incomplete`: a mix that the feeder has only a part of, and that nobody has touched here. */
  change: 'edited' | 'incomplete' | 'activated' | 'deactivated';
}

/** A mix whose shares on the feeder do not make 100 %: one in use, or one that was sent from here. */
export interface BrokenMix {
  kind: FeedingCurveKind;
  /** The part that gets the rest. */
  second: FeedingCurveKind;
  /** Nothing while it is not known what the feeder has. */
  gap?: MixGap;
}

export interface GroupEditing {
  /** For `<app-no-answer>`. */
  readonly asked: Question;
  /** In the order of the list, each with whether the feeder can and the group does use it. */
  readonly kinds: Signal<readonly FeedingCurveKind[]>;
  /** As they would be saved now, by `curveKey(graph)`; nothing until the feeder has told them. */
  readonly curves: Signal<GroupCurves | undefined>;
  readonly changes: Signal<readonly CurveChange[]>;
  readonly hasChanges: Signal<boolean>;
  /** Whoever has left them so: the next save completes them. */
  readonly brokenMixes: Signal<readonly BrokenMix[]>;
  readonly isSaving: Signal<boolean>;
  change(graph: number, curve: Curve): void;
  switchCurve(graph: number, isOn: boolean): void;
  /** Gives the changes up. */
  drop(): void;
  /**
   * Sends what is in `changes`, and gives whether the feeder has it all. Otherwise a dialog has told
   * what it has, and the rest stays in `changes`.
   */
  save(): Promise<boolean>;
}

interface GroupPlace {
  groups: FeederGroups;
  group_nr: number;
}

export const injectGroupEditing = (place: () => GroupPlace): GroupEditing => new Editing(place);

class Editing implements GroupEditing {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);

  private readonly feeder = computed(() => this.place().groups.feeder());
  private readonly generation = computed(() => generationOf(this.feeder() ?? {}));
  private readonly address = computed((): GroupAddress => {
    const { api, feeder } = this.feeder() ?? {};
    return { api, feeder, GROUP_nr: this.place().group_nr };
  });
  private readonly id = computed(() => JSON.stringify(this.address()));
  private readonly group = computed(() => {
    const { groups, group_nr } = this.place();
    return groups.groups()?.find((group) => group.group_nr === group_nr);
  });
  private readonly optionsText = computed(() => JSON.stringify(this.group()?.options));

  readonly asked = injectAsked(
    () => {
      const generation = this.generation();
      return generation && this.group()?.enabled
        ? getGroupCurves(this.address(), generation)
        : undefined;
    },
    {
      // Of a group that somebody sets up anew, only the options are told for certain.
      renewed: this.optionsText,
      told: { EVENT_GROUP_graph: (known, news) => this.withNews(known, news) },
    },
  );

  private readonly drawn: Draft<GroupCurves | undefined> = injectDraft(() => this.asked.data(), {
    id: this.id,
    tell: (curves) =>
      this.kinds().map((kind) => [
        kind.label,
        this.wordsOf(kind, curves[curveKey(kind.graph_key)]),
      ]),
  });
  private readonly switched = injectDraft(() => this.group()?.options, {
    id: this.id,
    // A switch that two people have turned stands the same for both: there is nothing to ask.
    tell: () => [],
  });
  /** Mixes that were sent from here, and perhaps not whole, with the parts that they had before. */
  private readonly halfSent = linkedSignal<string, ReadonlyMap<number, GroupCurves>>({
    source: this.id,
    computation: () => new Map(),
  });
  /** What was touched, the latest last. */
  private readonly touched = signal<readonly string[]>([]);

  readonly kinds = computed(() => {
    const hasConcentrate = this.devices.getOneStationHasConcentrate();
    const parts = { equipment: this.feeder()?.equipment, hasConcentrate };
    return kindsOf(this.generation()?.kinds ?? [], parts, this.switched.value());
  });

  readonly brokenMixes = computed(() => {
    const [known, kinds] = [this.asked.data(), this.kinds()];
    return kinds.flatMap((kind): BrokenMix[] => {
      const second = kinds.find(({ label }) => label === kind.label2);
      const isUsed = second?.display && (kind.enabled || second.enabled);
      if (!known || !second || !(isUsed || this.halfSent().has(kind.graph_key))) return [];
      const others = this.companionsOf(kind.graph_key, known).map(([graph]) => graph);
      const parts = [kind.graph_key, ...others].map((graph) => known[curveKey(graph)]);
      const told = parts.filter((part) => part !== undefined);
      const gap = told.length === parts.length ? gapOf(told) : undefined;
      return gap || told.length < parts.length ? [{ kind, second, gap }] : [];
    });
  });

  /** Numbers of the curves that were changed here, in the order in which they first were. */
  private readonly changed = computed(() => {
    const broken = this.brokenMixes().map(({ kind }) => kind.graph_key);
    const half = [...this.halfSent().keys()].filter((graph) => broken.includes(graph));
    return [...new Set([...half, ...Object.keys(this.drawn.entries()).map(graphOf)])];
  });
  /** Also what the feeder has only a part of. */
  private readonly unsaved = computed(() => {
    const broken = this.brokenMixes().map(({ kind }) => kind.graph_key);
    return [...new Set([...this.changed(), ...broken])];
  });

  readonly curves = computed(() => {
    const curves = this.drawn.value();
    if (!curves) return undefined;
    const following = this.changed().flatMap((graph) => this.companionsOf(graph, curves));
    const mixed = following.map(([graph, curve]) => [curveKey(graph), curve]);
    return { ...curves, ...(Object.fromEntries(mixed) as GroupCurves) };
  });

  readonly changes = computed((): CurveChange[] => {
    const options = this.switched.entries();
    const [changed, unsaved] = [this.changed(), this.unsaved()];
    const changes = this.kinds().flatMap((kind): CurveChange[] => {
      const change = changed.includes(kind.graph_key)
        ? ('edited' as const)
        : ('incomplete' as const);
      const isSwitched = kind.option !== undefined && kind.option in options;
      return [
        ...(unsaved.includes(kind.graph_key) ? [{ kind, change }] : []),
        ...(isSwitched
          ? [{ kind, change: kind.enabled ? 'activated' : 'deactivated' } as const]
          : []),
      ];
    });
    const touched = this.touched();
    return changes.toSorted((a, b) => touched.indexOf(keyOf(a)) - touched.indexOf(keyOf(b)));
  });
  readonly hasChanges = computed(() => this.changes().length > 0);
  readonly isSaving = signal(false);
  /** What others have changed during an interruption is known only with the next answers. */
  private readonly isTold = toObservable(
    computed(() => !this.asked.isWaiting() && !this.place().groups.asked.isWaiting()),
  );

  constructor(private readonly place: () => GroupPlace) {
    registerEntries({
      hasChanges: () => this.changed().some((graph) => this.halfSent().has(graph)),
      drop: () => this.forgetSent(),
    });
  }

  change(graph: number, curve: Curve): void {
    this.drawn.change({ [curveKey(graph)]: curve });
    this.touch(curveKey(graph));
  }

  switchCurve(graph: number, isOn: boolean): void {
    const { option, label } = this.kindOf(graph) ?? {};
    if (!option) return;
    const first = this.kinds().find(({ label2 }) => label2 === label);
    if (first) this.shareMix(first.graph_key, isOn);
    const known = this.group()?.options;
    // Switched back, it is as the feeder wrote it.
    const value = checkOption(known, option) === isOn ? known?.[option] : Number(isOn);
    this.switched.change({ [option]: value });
    this.touch(option);
  }

  /** Feeders mix just what the curves say: with a share alone, the first powder would make it too thin. */
  private shareMix(graph: number, hasSecond: boolean): void {
    const key = curveKey(graph);
    const curve = this.asked.data()?.[key];
    if (!curve) return;
    this.change(graph, hasSecond ? curve : curve.map(({ day }) => ({ day, value: 100 })));
  }

  drop(): void {
    this.drawn.drop();
    this.switched.drop();
    this.forgetSent();
  }

  /** The feeder gets its old mixes back. What it has of the new ones stays in `brokenMixes`. */
  private forgetSent(): void {
    const half = this.halfSent();
    if (half.size === 0) return;
    const broken = this.brokenMixes().map(({ kind }) => half.get(kind.graph_key) ?? {});
    this.halfSent.set(new Map());
    void this.giveBack(Object.assign({}, ...broken) as GroupCurves);
  }

  private async giveBack(curves: GroupCurves): Promise<void> {
    const [address, generation] = [this.address(), this.generation()];
    if (!generation) return;
    const commands = Object.entries(curves as Record<string, Curve | undefined>).flatMap(
      ([key, curve]) => (curve ? [setGroupCurve(address, graphOf(key), curve, generation)] : []),
    );
    const isTaken = await this.ask.together(
      async (ask) => {
        for (const command of commands) if ((await ask(command)).state !== 'done') return false;
        return true;
      },
      { loading: '' },
    );
    this.asked.again();
    if (isTaken) return;
    const content = 'mix_left_broken';
    this.config.openModal({ type: 'info_dialog', header: 'caution', content });
  }

  async save(): Promise<boolean> {
    if (this.isSaving()) return false;
    this.isSaving.set(true);
    const id = this.id();
    try {
      const isTold = await firstValueFrom(this.isTold.pipe(filter(Boolean)), {
        defaultValue: false,
      });
      return isTold && (await this.send(id));
    } finally {
      this.isSaving.set(false);
    }
  }

  private async send(id: string): Promise<boolean> {
    const drawn = await this.drawn.toSave();
    const known = drawn && (await this.switched.toSave()) && this.group()?.options;
    const generation = this.generation();
    if (!known || !generation || this.id() !== id) return false;

    // From here on a copy of what is changed is saved, whatever the feeder tells meanwhile.
    const [address, changes] = [this.address(), this.changes()];
    const curves = this.unsaved().flatMap((graph) => {
      const curve = drawn[curveKey(graph)];
      return curve ? [[graph, curve] as const] : [];
    });
    const mixes = curves.filter((curve) => generation.companions(...curve).length > 0);
    const before = this.noteBefore(mixes.map(([graph]) => graph));
    const options = () => (this.id() === id && this.group()?.options) || known;
    const switches = this.switched.entries();
    const took = (graph: number, curve: Curve) => {
      if (this.id() !== id) return;
      this.asked.change((known) => ({ ...known, [curveKey(graph)]: curve }));
    };
    const group: GroupToSave = { address, generation, curves, before, options, switches, took };

    // Each curve is a command of its own: only of those that both have changed something is lost.
    const overwriting = () => {
      const both = this.drawn.withNews();
      return both && this.drawn.overwriting(both);
    };
    const send = (_: GroupCurves, ask: AskOne) => sendGroup(ask, group);
    const saved = await this.ask.together((ask) => sendOnce({ overwriting }, drawn, send, ask), {
      tellSilence: false,
    });
    // Whoever has given the wait up has calves to feed all the same.
    const result = await this.ask.together((ask) => takeBack(ask, group, saved), { loading: '' });
    if (result.options.state === 'done') this.place().groups.took(address, result.sent);
    const isWhole = reportSave(this.config, this.partsOf(result, changes), result.note);
    if (this.id() !== id) return isWhole;
    const whole = result.curves.filter(
      ({ answer, following = answer }) => following.state === 'done',
    );
    this.halfSent.update(
      (half) => new Map([...half].filter(([mix]) => !whole.some(({ graph }) => graph === mix))),
    );
    if (isWhole) return true;
    // What the feeder had taken for a moment is an entry again.
    for (const { graph, answer } of result.curves) {
      const key = curveKey(graph);
      const isEntered = key in this.drawn.entries();
      if (answer.state !== 'done' && !isEntered) this.drawn.change({ [key]: drawn[key] });
    }
    // Until the feeder tells, nobody knows what it has of a mix that it did not answer for.
    const lost = result.curves.filter(({ answer }) => /timeout|aborted/.test(answer.state));
    const rests = lost.flatMap(({ graph }) => this.companionsOf(graph, drawn));
    const unknown = Object.fromEntries(rests.map(([graph]) => [curveKey(graph), undefined]));
    this.asked.change((known) => ({ ...known, ...unknown }));
    this.asked.again();
    return false;
  }

  /** Gives what the feeder has, but of a mix that is broken by now what it had when it was whole. */
  private noteBefore(mixes: readonly number[]): GroupCurves {
    const known = this.asked.data() ?? {};
    const broken = this.brokenMixes().map(({ kind }) => kind.graph_key);
    const half = new Map(this.halfSent());
    for (const graph of mixes) {
      const parts = [graph, ...this.companionsOf(graph, known).map(([other]) => other)];
      const isWhole = !broken.includes(graph);
      const now = parts.map((part) => [
        curveKey(part),
        isWhole ? known[curveKey(part)] : undefined,
      ]);
      if (isWhole || !half.has(graph)) half.set(graph, Object.fromEntries(now) as GroupCurves);
    }
    this.halfSent.set(half);
    return Object.assign({}, known, ...half.values()) as GroupCurves;
  }

  /** What came of a save, as its user knows it. */
  private partsOf(result: SavedGroup, changes: readonly CurveChange[]): SavedPart[] {
    const label = (key: LabelKey) => this.converters.getLabel(key);
    const parts = result.curves.flatMap(({ graph, answer, following }): SavedPart[] => {
      const kind = this.kindOf(graph);
      if (!kind) return [];
      const second = kind.label2 && following && { name: label(kind.label2), answer: following };
      return [{ name: label(kind.label), answer }, ...(second ? [second] : [])];
    });
    const switched = changes.filter((change) => !isCurve(change));
    const answer = result.options;
    for (const { kind, change } of switched) {
      parts.push({ name: `${label(kind.label)} – ${label(change)}`, answer });
    }
    const isNews = switched.length === 0 && answer.state !== 'done';
    return isNews ? [...parts, { name: label('group_settings'), answer }] : parts;
  }

  private kindOf(graph: number): FeedingCurveKind | undefined {
    return this.kinds().find(({ graph_key }) => graph_key === graph);
  }

  private companionsOf(graph: number, curves: GroupCurves) {
    const curve = curves[curveKey(graph)];
    return (curve && this.generation()?.companions(graph, curve)) ?? [];
  }

  private touch(key: string): void {
    const open = this.changes().map(keyOf);
    const isListed = open.includes(key) && this.touched().includes(key);
    if (isListed && !this.generation()?.listsLatestLast) return;
    this.touched.update((touched) => [...touched.filter((other) => other !== key), key]);
  }

  private withNews(known: GroupCurves, news: GroupGraph): GroupCurves {
    const { api, KRV_number, GROUP_nr, ...curves } = news;
    const { address, feeder, generation } = this;
    const isHere =
      api === address().api &&
      intOf(KRV_number) === intOf(feeder()?.KRV_number) &&
      intOf(GROUP_nr) === address().GROUP_nr;
    const form = generation();
    return isHere && form ? { ...known, ...readCurves(curves, form) } : known;
  }

  private wordsOf(kind: FeedingCurveKind, curve: Curve = []): string {
    const measure = measureOf(kind.unit, this.converters.measures);
    const day = this.converters.getLabel('day');
    return curve
      .map((point) => `${day}\u00a0${point.day}:\u00a0${measure.text(point.value)}`)
      .join(', ');
  }
}

/** Not only a switch. */
export const isCurve = ({ change }: CurveChange) => change === 'edited' || change === 'incomplete';
const keyOf = (change: CurveChange) =>
  isCurve(change) ? curveKey(change.kind.graph_key) : (change.kind.option ?? '');
