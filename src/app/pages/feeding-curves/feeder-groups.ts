/** The feeding groups of one feeder: which are in use, how they are mixed, and how new ones are made. */
import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import {
  clearGroup,
  copyGroup,
  getGroupOptions,
  readOptions,
  setStandardCurves,
  type GroupAddress,
  type GroupOptions,
  type GroupOptionsMap,
} from '../../areas/curves/curve-commands';
import { goBack, standardOf, stepOf, type GroupSetupState } from '../../areas/curves/group-setup';
import { DataHandler } from '../../core/store/data-handler';
import type { Feeder } from '../../core/store/device-records';
import { sameFeeder } from '../../core/store/feeder-address';
import { injectAsk, type Command } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, isSet, recordOf } from '../../core/values';

export interface FeedingGroup {
  /** The feeder's own number, which has gaps. People count from 1. */
  group_nr: number;
  options: GroupOptions;
  /** Groups that are not in use are set up first. */
  enabled: boolean;
  has_calves: boolean;
  /** The first group is always there. */
  isFirst: boolean;
}

export interface FeederGroups {
  readonly feeder: Signal<Feeder | undefined>;
  /** For `<app-no-answer>`. */
  readonly asked: Question;
  /** Nothing until the feeder has told them. */
  readonly groups: Signal<readonly FeedingGroup[] | undefined>;
  /** What has been chosen for a free group. It stays while another group is looked at. */
  setupOf(group_nr: number): GroupSetupState;
  /** As soon as all is chosen, the feeder is asked for the curves. */
  choose(group_nr: number, choice: GroupSetupState): Promise<void>;
  /** False at the beginning, and while the feeder makes the curves. */
  canGoBack(group_nr: number): boolean;
  goBack(group_nr: number): void;
  /** Gives the group the curves of another one. */
  copyGroup(group_nr: number, source: number): Promise<void>;
  /** The group is free afterwards. The first one and those with calves stay. */
  clearGroup(group_nr: number): Promise<void>;
  /** The feeder has taken these options. */
  took(address: GroupAddress, options: GroupOptions): void;
}

/** Another feeder empties them at once. */
export const injectFeederGroups = (feeder: () => Feeder | undefined): FeederGroups =>
  new Groups(feeder);

type Setups = Readonly<Partial<Record<number, GroupSetupState>>>;

class Groups implements FeederGroups {
  private readonly ask = injectAsk();
  private readonly dataHandler = inject(DataHandler);

  readonly feeder = computed(() => this.source());
  private readonly address = computed(
    () => {
      const { api, feeder } = this.feeder() ?? {};
      return { api, feeder };
    },
    { equal: sameFeeder },
  );

  readonly asked = injectAsked(
    () => (this.feeder() ? getGroupOptions(this.address()) : undefined),
    {
      told: { EVENT_GROUP_option: (known, news) => this.withNews(known, news) },
    },
  );

  /** Numbers of the groups in which calves feed here. */
  private readonly fed = computed(() => {
    const calves = Object.values(this.dataHandler.getCalvesListIso());
    const here = calves.filter(
      (calf) => isSet(calf.list?.active) && sameFeeder(calf, this.address()),
    );
    return new Set(here.map(({ CALF_grp }) => intOf(CALF_grp)));
  });

  readonly groups = computed(() => {
    const known = this.asked.data();
    return (
      known &&
      Object.entries(known).map(([number, options], at): FeedingGroup => {
        const group_nr = Number(number);
        const { GROUP_CURVE_enabled: isUsed } = options;
        const enabled = isUsed === true || isUsed === 1 || isUsed === '1';
        const has_calves = this.fed().has(group_nr);
        return { group_nr, options, enabled, has_calves, isFirst: at === 0 };
      })
    );
  });

  private readonly setups = linkedSignal<
    { feeder: object; groups?: readonly FeedingGroup[] },
    Setups
  >({
    source: () => ({ feeder: this.address(), groups: this.groups() }),
    computation({ feeder, groups = [] }, previous) {
      if (previous?.source.feeder !== feeder) return {};
      // Whoever frees a group later begins anew.
      const free = groups.filter(({ enabled }) => !enabled);
      return Object.fromEntries(
        free.map(({ group_nr }) => [group_nr, previous.value[group_nr] ?? {}]),
      );
    },
  });
  /** The group for which the feeder has been asked to make curves. */
  private readonly awaited = signal<number | undefined>(undefined);

  constructor(private readonly source: () => Feeder | undefined) {}

  setupOf(group_nr: number): GroupSetupState {
    return this.setups()[group_nr] ?? {};
  }

  async choose(group_nr: number, choice: GroupSetupState): Promise<void> {
    const setup = { ...this.setupOf(group_nr), ...choice };
    this.setups.update((setups) => ({ ...setups, [group_nr]: setup }));
    const curves = standardOf(setup, this.usesMilk());
    if (!curves) return;
    this.awaited.set(group_nr);
    const isDone = await this.send(group_nr, (address) => setStandardCurves(address, curves));
    if (!isDone) this.awaited.set(undefined);
  }

  canGoBack(group_nr: number): boolean {
    const step = stepOf(this.setupOf(group_nr), this.usesMilk());
    return step !== 'way' && !(step === 'whole' && this.awaited() === group_nr);
  }

  goBack(group_nr: number): void {
    const setup = goBack(this.setupOf(group_nr));
    this.setups.update((setups) => ({ ...setups, [group_nr]: setup }));
  }

  async copyGroup(group_nr: number, source: number): Promise<void> {
    await this.send(group_nr, (address) => copyGroup(address, source));
  }

  async clearGroup(group_nr: number): Promise<void> {
    const group = this.groups()?.find((group) => group.group_nr === group_nr);
    if (!group || group.isFirst || group.has_calves) return;
    await this.send(group_nr, clearGroup);
  }

  took(address: GroupAddress, options: GroupOptions): void {
    if (!sameFeeder(address, this.address())) return;
    this.asked.change((known) => ({ ...known, [address.GROUP_nr]: options }));
  }

  private usesMilk(): boolean {
    return intOf(this.feeder()?.milk_usage) === 1;
  }

  /** The feeder tells the result by itself. */
  private async send(
    GROUP_nr: number,
    command: (group: GroupAddress) => Command,
  ): Promise<boolean> {
    const answer = await this.ask(command({ ...this.address(), GROUP_nr }), { tellRefusal: true });
    return answer.state === 'done';
  }

  /** Feeders tell one group, and answer with all of them. */
  private withNews(known: GroupOptionsMap, news: ServerMessage): GroupOptionsMap {
    const group = intOf(news.GROUP_nr);
    if (!sameFeeder(news, this.address()) || !isSet(news.data)) return known;
    if (group === undefined) return readOptions(news.data);
    return { ...known, [group]: { ...known[group], ...recordOf(news.data) } };
  }
}
