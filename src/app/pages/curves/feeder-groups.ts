/** The feeding groups of one feeder: which are in use, how they are mixed, and how new ones are made. */
import { computed, inject, type Signal } from '@angular/core';
import {
  clearGroup,
  copyGroup,
  getGroupOptions,
  readOptions,
  setStandardCurves,
  type GroupAddress,
  type GroupOptions,
  type GroupOptionsMap,
  type StandardCurves,
} from '../../areas/curves/curve-commands';
import { DataHandler } from '../../core/store/data-handler';
import type { Feeder } from '../../core/store/device-records';
import { DevicesService } from '../../core/store/devices-service';
import { sameFeeder } from '../../core/store/feeder-address';
import { isGroupInUse } from '../../core/store/feeding-groups';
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
  /** Nothing until the feeder has told its calves. */
  has_calves?: boolean;
  /** The first group is always there. */
  isFirst: boolean;
}

export interface FeederGroups {
  readonly feeder: Signal<Feeder | undefined>;
  /** For `<app-no-answer>`. */
  readonly asked: Question;
  /** Nothing until the feeder has told them. */
  readonly groups: Signal<readonly FeedingGroup[] | undefined>;
  /** Each gives whether the feeder has done it. Its events bring the result. */
  copyGroup(target: number, source: number): Promise<boolean>;
  setStandardCurves(group_nr: number, curves: StandardCurves): Promise<boolean>;
  /** The group is free afterwards. The first one and those that may have calves stay. */
  clearGroup(group_nr: number): Promise<boolean>;
  /** The feeder has taken these options. */
  took(address: GroupAddress, options: GroupOptions): void;
}

/** Another feeder empties them at once. */
export const injectFeederGroups = (feeder: () => Feeder | undefined): FeederGroups =>
  new Groups(feeder);

class Groups implements FeederGroups {
  private readonly ask = injectAsk();
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);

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
    const hasToldCalves = this.devices.hasToldCalves(this.feeder()?.feeder_mac);
    return (
      known &&
      Object.entries(known).map(([number, options], at): FeedingGroup => {
        const group_nr = Number(number);
        const enabled = isGroupInUse(options);
        const has_calves = hasToldCalves ? this.fed().has(group_nr) : undefined;
        return { group_nr, options, enabled, has_calves, isFirst: at === 0 };
      })
    );
  });

  constructor(private readonly source: () => Feeder | undefined) {}

  copyGroup(target: number, source: number): Promise<boolean> {
    return this.send(target, (address) => copyGroup(address, source));
  }

  setStandardCurves(group_nr: number, curves: StandardCurves): Promise<boolean> {
    return this.send(group_nr, (address) => setStandardCurves(address, curves));
  }

  async clearGroup(group_nr: number): Promise<boolean> {
    const group = this.groups()?.find((group) => group.group_nr === group_nr);
    if (!group || group.isFirst || group.has_calves !== false) return false;
    return this.send(group_nr, clearGroup);
  }

  took(address: GroupAddress, options: GroupOptions): void {
    if (!sameFeeder(address, this.address())) return;
    this.asked.change((known) => ({ ...known, [address.GROUP_nr]: options }));
  }

  private async send(
    GROUP_nr: number,
    command: (group: GroupAddress) => Command,
  ): Promise<boolean> {
    const answer = await this.ask(command({ ...this.address(), GROUP_nr }), { tellRefusal: true });
    return answer.state === 'done';
  }

  /** One group, or several by their numbers. What is told as null is not known, and stays as it was. */
  private withNews(known: GroupOptionsMap, news: ServerMessage): GroupOptionsMap {
    const group = intOf(news.GROUP_nr);
    if (!sameFeeder(news, this.address()) || !isSet(news.data)) return known;
    if (group === undefined) return { ...known, ...readOptions(news.data) };
    const told = Object.entries(recordOf(news.data)).filter(([, value]) => value !== null);
    return { ...known, [group]: { ...known[group], ...Object.fromEntries(told) } };
  }
}
