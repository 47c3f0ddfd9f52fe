/** The feeding groups of one feeder: which are in use, how they are mixed, and how new ones are made. */
import { computed, inject, untracked, type Signal } from '@angular/core';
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
import { sameFeeder } from '../../core/store/feeder-address';
import { injectAsk, type Command } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, isSet } from '../../core/values';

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
  /** Each gives whether the feeder has done it. Its events bring the result. */
  copyGroup(target: number, source: number): Promise<boolean>;
  setStandardCurves(group_nr: number, curves: StandardCurves): Promise<boolean>;
  clearGroup(group_nr: number): Promise<boolean>;
  /** The feeder has taken these options. */
  took(address: GroupAddress, options: GroupOptions): void;
}

/** Another feeder empties them at once. */
export function injectFeederGroups(source: () => Feeder | undefined): FeederGroups {
  const ask = injectAsk();
  const dataHandler = inject(DataHandler);
  const feeder = computed(source);

  const asked = injectAsked(() => feeder() && getGroupOptions(feeder() ?? {}), {
    told: { EVENT_GROUP_option: (known, news) => withNews(known, news, feeder()) },
  });

  const fed = computed(() => {
    const calves = Object.values(dataHandler.getCalvesListIso());
    const here = calves.filter(
      (calf) => isSet(calf.list?.active) && sameFeeder(calf, feeder() ?? {}),
    );
    return new Set(here.map(({ CALF_grp }) => intOf(CALF_grp)));
  });

  const groups = computed(() => {
    const options = asked.data();
    const numbers = Object.keys(options ?? {}).map(Number);
    return (
      options &&
      numbers.map((group_nr, at): FeedingGroup => {
        const { [group_nr]: own = {} } = options;
        const { GROUP_CURVE_enabled: isUsed } = own;
        const enabled = isUsed === true || isUsed === 1 || isUsed === '1';
        return { group_nr, options: own, enabled, has_calves: fed().has(group_nr), isFirst: !at };
      })
    );
  });

  const change = async (command: (address: GroupAddress) => Command, GROUP_nr: number) => {
    const { api, feeder: mac } = untracked(feeder) ?? {};
    const answer = await ask(command({ api, feeder: mac, GROUP_nr }), { tellRefusal: true });
    return answer.state === 'done';
  };

  return {
    ...{ feeder, asked, groups },
    copyGroup: (target, source) => change((address) => copyGroup(address, source), target),
    setStandardCurves: (group, curves) =>
      change((address) => setStandardCurves(address, curves), group),
    clearGroup: (group) => change(clearGroup, group),
    took(address, options) {
      if (!sameFeeder(address, untracked(feeder) ?? {})) return;
      asked.change((known) => ({ ...known, [address.GROUP_nr]: options }));
    },
  };
}

/** Feeders tell one group, and answer with all of them. */
function withNews(known: GroupOptionsMap, news: ServerMessage, feeder: Feeder | undefined) {
  const group = intOf(news.GROUP_nr);
  if (!feeder || !sameFeeder(news, feeder) || !isSet(news.data)) return known;
  if (group === undefined) return readOptions(news.data);
  const { [group]: options } = readOptions({ [group]: news.data });
  return { ...known, [group]: { ...known[group], ...options } };
}
