/** Tells many boxes the same, and what came of it. */
import { inject } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { Config } from '../../../core/app/config';
import { reportSave, type SavedPart } from '../../../core/editing/save-report';
import { Converters } from '../../../core/format/converters';
import { injectAsk, type Answer, type AskOne, type Command } from '../../../core/transport/ask';
import { injectBoxName } from '../rows/box-name';
import type { BoxRow } from '../rows/box-row';

interface Sent {
  row: BoxRow;
  answer: Answer;
}

/**
 * One after another. Who is refused, or has waited in vain for a connection, does not ask and wait again
 * for each of those that follow.
 */
export async function sendInTurn(
  ask: AskOne,
  rows: readonly BoxRow[],
  commandFor: (box: Box) => Command,
): Promise<Sent[]> {
  const sent: Sent[] = [];
  let isInVain = false;
  for (const row of rows) {
    const answer: Answer = isInVain ? notSent : await ask(commandFor(row.box));
    isInVain ||= answer.state === 'refused' || answer.state === 'offline';
    sent.push({ row, answer });
  }
  return sent;
}

const sendAtOnce = (
  ask: AskOne,
  rows: readonly BoxRow[],
  commandFor: (box: Box) => Command,
): Promise<Sent[]> =>
  Promise.all(rows.map(async (row) => ({ row, answer: await ask(commandFor(row.box)) })));

const notSent: Answer = { state: 'offline' };

/** Gives the boxes that lack it, to be sent again. A dialog names them, and those that are gone. */
export function injectSendToBoxes() {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const nameOf = injectBoxName();

  /** Those that are saved are many, and only counted. */
  function partsOf(sent: readonly Sent[]): SavedPart[] {
    const groups = new Map<string, Sent[]>();
    for (const one of sent) {
      const { state, word, isMissing } = { word: '', isMissing: false, ...one.answer };
      const key = [state, word, isMissing].join();
      groups.set(key, [...(groups.get(key) ?? []), one]);
    }
    return [...groups.values()].flatMap((group) => {
      const answer = group[0]?.answer;
      if (!answer) return [];
      const count = converters.getExtLabel('number_of_boxes', group.length);
      const isCounted = answer.state === 'done' && group.length > 1;
      return [{ answer, name: isCounted ? count : nameOf(...group.map(({ row }) => row)) }];
    });
  }

  return async (
    { rows, gone }: { rows: readonly BoxRow[]; gone: readonly BoxRow[] },
    commandFor: (box: Box) => Command,
    isInTurn: boolean,
  ): Promise<readonly BoxRow[]> => {
    const send = isInTurn ? sendInTurn : sendAtOnce;
    const sent = await ask.together((ask) => send(ask, rows, commandFor), { tellSilence: false });
    const why = converters.getLabel('box_gone');
    const lost = gone.length > 0 ? [{ name: nameOf(...gone), answer: notSent, why }] : [];
    reportSave(config, [...partsOf(sent), ...lost]);
    return sent.flatMap(({ row, answer }) => (answer.state === 'done' ? [] : row));
  };
}
