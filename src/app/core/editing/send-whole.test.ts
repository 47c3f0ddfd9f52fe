import { signal } from '@angular/core';
import { expect, test, vi } from 'vitest';
import type { Answer, AskOne, Command } from '../transport/ask';
import { draftOf } from './draft';
import { sendOnce, sendWhole } from './send-whole';

interface Feeder {
  name: string;
  limit: number;
}

/** A machine that answers when the test says so. */
function open() {
  const feeder = signal<Feeder>({ name: 'A', limit: 1 });
  const tellLoss = vi.fn();
  const tell = ({ name, limit }: Feeder) =>
    [
      ['name', name],
      ['limit', String(limit)],
    ] as const;
  const draft = draftOf(feeder, { tell }, () => Promise.resolve(true), tellLoss);
  const heard: Command[] = [];
  const ask = ((command: Command) => {
    heard.push(command);
    return Promise.resolve<Answer>({ state: 'timeout' });
  }) as AskOne;
  return { ask, draft, feeder, heard, tellLoss };
}

test.each([sendWhole, sendOnce])(
  'what a save overwrites after its time-out is told, unless a newer one is on its way: %o',
  async (sendRecord) => {
    const { ask, draft, feeder, heard, tellLoss } = open();
    const save = async () => {
      const record = await draft.toSave();
      const send = (data: Feeder, ask: AskOne) => ask({ message: { cmd: 'SET_FEEDER', data } });
      if (record) await sendRecord(draft, record, send, ask);
    };
    const answerLate = (nth: number) => heard[nth]?.read?.({}, {});
    draft.change({ name: 'Mine' });
    await save();
    feeder.set({ name: 'A', limit: 7 });
    await save();
    answerLate(0);
    expect(tellLoss).not.toHaveBeenCalled();
    feeder.set({ name: 'A', limit: 8 });
    answerLate(1);
    expect(tellLoss).toHaveBeenCalledExactlyOnceWith([{ name: 'limit', mine: '7', theirs: '8' }]);
    expect(heard).toHaveLength(2);
  },
);
