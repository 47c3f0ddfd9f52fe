/**
 * Sends changed curves one by one and the switches last, so that none is switched on before its curve
 * is there. After a failure no further curve is sent.
 */
import {
  setGroupCurve,
  setGroupOptions,
  type GroupAddress,
  type GroupOptions,
} from '../../areas/curves/curve-commands';
import type { CurveGeneration } from '../../areas/curves/generations';
import type { Curve } from '../../controls/curve/curve';
import type { Answer, AskOne } from '../../core/transport/ask';

export interface GroupToSave {
  address: GroupAddress;
  generation: CurveGeneration;
  curves: readonly (readonly [graph: number, curve: Curve])[];
  options: GroupOptions;
}

export interface SavedCurve {
  graph: number;
  answer: Answer;
  /** Of the curves that follow from it, once it is taken itself: the worst one. */
  following?: Answer;
}

export interface SavedGroup {
  curves: readonly SavedCurve[];
  options: Answer;
}

const unsent: Answer = { state: 'offline' };
const isDone = ({ state }: Answer) => state === 'done';

/** `took` hears of each curve that the feeder has. */
export async function sendGroup(
  ask: AskOne,
  { address, generation, curves, options }: GroupToSave,
  took: (graph: number, curve: Curve) => void,
): Promise<SavedGroup> {
  const send = async (graph: number, curve: Curve) => {
    const answer = await ask(setGroupCurve(address, graph, curve, generation));
    if (isDone(answer)) took(graph, curve);
    return answer;
  };

  const saved: SavedCurve[] = [];
  let failure: Answer | undefined;
  for (const [graph, curve] of curves) {
    if (failure) {
      // Whoever gives the wait up knows what is not sent.
      saved.push({ graph, answer: failure.state === 'aborted' ? failure : unsent });
      continue;
    }
    const answers = [await send(graph, curve)];
    if (answers.every(isDone)) {
      // One of them is still better than none.
      for (const [other, points] of generation.companions(graph, curve)) {
        answers.push(await send(other, points));
      }
    }
    const [answer = unsent, ...others] = answers;
    failure = answers.find((answer) => !isDone(answer));
    saved.push({ graph, answer, following: isDone(answer) ? (failure ?? others[0]) : undefined });
  }
  return { curves: saved, options: await ask(setGroupOptions(address, options)) };
}
