/**
 * Sends changed curves one by one and the switches last. After a failure no further curve is sent, and
 * none is switched on whose new points the feeder lacks: calves would be fed by the old ones. A feeder
 * that refuses a part of a mix gets the old mix back: it feeds by whatever shares it has.
 */
import {
  curveKey,
  setGroupCurve,
  setGroupOptions,
  type GroupAddress,
  type GroupCurves,
  type GroupOptions,
} from '../../areas/curves/curve-commands';
import { hasRoom, type CurveGeneration } from '../../areas/curves/generations';
import type { Curve } from '../../controls/curve/curve';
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
  /** Curves that are to be switched on. */
  switchedOn: readonly { graph: number; option: string }[];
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
}

export const unsent: Answer = { state: 'offline' };
const isDone = ({ state }: Answer) => state === 'done';

/** `took` hears of each curve that the feeder has. */
export async function sendGroup(
  ask: AskOne,
  { address, generation, curves, before, options, switches, switchedOn }: GroupToSave,
  took: (graph: number, curve: Curve) => void,
): Promise<SavedGroup> {
  const send = async (graph: number, curve: Curve) => {
    const answer = await ask(setGroupCurve(address, graph, curve, generation));
    if (isDone(answer)) took(graph, curve);
    return answer;
  };
  const giveBack = async (graphs: readonly number[]) => {
    const answers: Answer[] = [];
    for (const graph of graphs) {
      const curve = before[curveKey(graph)];
      answers.push(curve ? await send(graph, curve) : unsent);
    }
    return answers.every(isDone);
  };

  const saved: SavedCurve[] = [];
  let failure: Answer | undefined;
  for (const [graph, curve] of curves) {
    if (failure) {
      // Whoever gives the wait up knows what is not sent.
      saved.push({ graph, answer: failure.state === 'aborted' ? failure : unsent });
      continue;
    }
    // The feeder would lose the first point, and say nothing.
    const answer = hasRoom(graph, curve, generation) ? await send(graph, curve) : unsent;
    const others: { other: number; answer: Answer }[] = [];
    // One of them is still better than none.
    for (const [other, points] of isDone(answer) ? generation.companions(graph, curve) : []) {
      others.push({ other, answer: await send(other, points) });
    }
    failure = [answer, ...others.map(({ answer }) => answer)].find((answer) => !isDone(answer));
    const taken = others.flatMap(({ other, answer }) => (isDone(answer) ? [other] : []));
    const isBack =
      isDone(answer) && failure?.state === 'refused' && (await giveBack([graph, ...taken]));
    saved.push(
      isBack && failure
        ? { graph, answer: failure }
        : { graph, answer, following: isDone(answer) ? (failure ?? others[0]?.answer) : undefined },
    );
  }

  const missing = curves.flatMap(([graph, curve], at) => {
    const { answer = unsent, following = answer } = saved[at] ?? {};
    const others = generation.companions(graph, curve).map(([other]) => other);
    return isDone(following) ? [] : [graph, ...others];
  });
  const withheld = new Set(
    switchedOn.flatMap(({ graph, option }) => (missing.includes(graph) ? [option] : [])),
  );
  const ready = Object.entries(switches).filter(([option]) => !withheld.has(option));
  const sent = { ...options(), ...Object.fromEntries(ready) };
  return { curves: saved, sent, options: await ask(setGroupOptions(address, sent)) };
}
