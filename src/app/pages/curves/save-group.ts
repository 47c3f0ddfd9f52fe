/**
 * Sends changed curves one by one and the switches last. Calves get what all of them make together:
 * whoever switches whole milk off has the powder for it in a curve. So what a feeder has of such a save
 * goes back when the rest fails, as do the parts of a mix that is not whole.
 */
import {
  curveKey,
  getGroupCurves,
  getGroupOptions,
  setGroupCurve,
  setGroupOptions,
  type GroupAddress,
  type GroupCurves,
  type GroupOptions,
} from '../../areas/curves/curve-commands';
import { checkOption } from '../../areas/curves/curve-kinds';
import { hasRoom, type CurveGeneration } from '../../areas/curves/generations';
import type { Curve } from '../../controls/curve/curve';
import { sameJson } from '../../core/store/tables';
import type { Answer, AskOne } from '../../core/transport/ask';

export interface GroupToSave {
  address: GroupAddress;
  generation: CurveGeneration;
  curves: readonly (readonly [graph: number, curve: Curve])[];
  /** All that the feeder has. */
  before: GroupCurves;
  /** As the feeder has them when it is their turn: others may have switched something meanwhile. */
  options: () => GroupOptions;
  /** What is to be changed in them. */
  switches: GroupOptions;
  /** Hears of each curve that the feeder has. */
  took: (graph: number, curve: Curve) => void;
}

export interface SavedCurve {
  graph: number;
  answer: Answer;
  /** Of the curves that follow from it, where the feeder has it: the worst one. */
  following?: Answer;
}

export interface SavedGroup {
  curves: readonly SavedCurve[];
  options: Answer;
  /** The options that were sent. */
  sent: GroupOptions;
  /** What calves get after a save that failed. */
  note?: 'fed_as_before' | 'fed_in_part';
}

const unsent: Answer = { state: 'offline' };
const isDone = ({ state }: Answer) => state === 'done';
/** The feeder may have it. */
const isLost = ({ state }: Answer) => state === 'timeout' || state === 'aborted';
const switchesSomething = ({ switches }: GroupToSave) => Object.keys(switches).length > 0;

async function send(
  ask: AskOne,
  { address, generation, took }: GroupToSave,
  [graph, curve]: readonly [number, Curve],
): Promise<Answer> {
  const answer = await ask(setGroupCurve(address, graph, curve, generation));
  if (isDone(answer)) took(graph, curve);
  return answer;
}

export async function sendGroup(ask: AskOne, group: GroupToSave): Promise<SavedGroup> {
  const { address, generation } = group;
  const curves: SavedCurve[] = [];
  let failure: Answer | undefined;
  // Whoever gives the wait up knows what is not sent.
  const left = () => (failure?.state === 'aborted' ? failure : unsent);
  for (const [graph, curve] of group.curves) {
    if (failure) {
      curves.push({ graph, answer: left() });
      continue;
    }
    // The feeder would lose the first point, and say nothing.
    const isFitting = hasRoom(graph, curve, generation);
    const answer = isFitting ? await send(ask, group, [graph, curve]) : unsent;
    const others: Answer[] = [];
    // One of them is still better than none.
    for (const other of isDone(answer) ? generation.companions(graph, curve) : []) {
      others.push(await send(ask, group, other));
    }
    failure = [answer, ...others].find((answer) => !isDone(answer));
    curves.push({ graph, answer, following: isDone(answer) ? (failure ?? others[0]) : undefined });
  }
  const sent = { ...group.options(), ...group.switches };
  const options =
    failure && switchesSomething(group) ? left() : await ask(setGroupOptions(address, sent));
  return { curves, sent, options };
}

const worstOf = ({ answer, following = answer }: SavedCurve) => following;

/** What the report says of something that the feeder has not, or no longer. */
const goneOf = (answer: Answer): Answer => {
  if (answer.state === 'timeout') return { ...answer, isMissing: true };
  return answer.state === 'refused' ? answer : unsent;
};

/**
 * After a save that failed the feeder gets back what it had, unless somebody else has changed it since.
 * It is asked first: it may have taken what it did not answer for.
 */
export async function takeBack(
  ask: AskOne,
  group: GroupToSave,
  saved: SavedGroup,
): Promise<SavedGroup> {
  const hasCurves = saved.curves.every((curve) => isDone(worstOf(curve)));
  if (!switchesSomething(group)) return hasCurves ? saved : takeBackMixes(ask, group, saved);
  if (hasCurves && isDone(saved.options)) return saved;
  const answers = [saved.options, ...saved.curves.map(({ answer }) => answer)];
  const mayHaveSome = answers.some((answer) => isDone(answer) || isLost(answer));
  if (!mayHaveSome) return { ...saved, note: 'fed_as_before' };

  if (hasCurves && isLost(saved.options)) {
    const told = await ask(getGroupOptions(group.address));
    const has = told.state === 'done' ? told.data[group.address.GROUP_nr] : undefined;
    if (told.state !== 'done' || !has) return { ...saved, note: 'fed_in_part' };
    const isAsWanted = (option: string) =>
      checkOption(has, option) === checkOption(group.switches, option);
    if (Object.keys(group.switches).every(isAsWanted)) return { ...saved, options: told };
  }
  const curves = await takeBackCurves(ask, group, saved.curves);
  if (!curves) return { ...saved, note: 'fed_in_part' };
  const areAllBack = curves.every((curve, at) => curve !== saved.curves[at]);
  const note = areAllBack ? 'fed_as_before' : 'fed_in_part';
  return { ...saved, curves, options: goneOf(saved.options), note };
}

/** Curves alone may be saved in part, but not the shares of one mix. */
async function takeBackMixes(
  ask: AskOne,
  group: GroupToSave,
  saved: SavedGroup,
): Promise<SavedGroup> {
  const isBroken = ({ answer, following }: SavedCurve) =>
    isDone(answer) && following?.state === 'refused';
  const broken = saved.curves.filter(isBroken);
  const back = (await takeBackCurves(ask, group, broken)) ?? broken;
  const backOf = ({ graph }: SavedCurve) => back.find((curve) => curve.graph === graph);
  return {
    ...saved,
    curves: saved.curves.map((curve) => backOf(curve) ?? curve),
    note: back.some((curve) => broken.includes(curve)) ? 'fed_in_part' : undefined,
  };
}

/** Those that the feeder keeps are given as they were; nothing when it does not tell what it has. */
async function takeBackCurves(
  ask: AskOne,
  group: GroupToSave,
  saved: readonly SavedCurve[],
): Promise<readonly SavedCurve[] | undefined> {
  if (saved.length === 0) return saved;
  const told = await ask(getGroupCurves(group.address, group.generation));
  if (told.state !== 'done') return undefined;
  const curves: SavedCurve[] = [];
  for (const curve of saved) {
    const sent = group.curves.find(([graph]) => graph === curve.graph);
    const isBack = sent && (await giveBack(ask, group, told.data, sent));
    curves.push(isBack ? { graph: curve.graph, answer: goneOf(worstOf(curve)) } : curve);
  }
  return curves;
}

/** Gives whether the feeder has nothing any more of a curve that was sent, and of what follows from it. */
async function giveBack(
  ask: AskOne,
  group: GroupToSave,
  held: GroupCurves,
  sent: readonly [graph: number, curve: Curve],
): Promise<boolean> {
  const { generation, before } = group;
  let isBack = true;
  for (const [graph, curve] of [sent, ...generation.companions(...sent)]) {
    const [has, old] = [held[curveKey(graph)], before[curveKey(graph)]];
    const isSent = sameJson(has, generation.read(generation.write(curve)));
    if (!isSent || sameJson(has, old)) continue;
    isBack = old !== undefined && isDone(await send(ask, group, [graph, old])) && isBack;
  }
  return isBack;
}
