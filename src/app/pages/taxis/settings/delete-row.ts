import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { once } from '../../../core/editing/once';
import { injectSameRecord } from '../../../core/editing/same-record';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { injectAsk, type Command } from '../../../core/transport/ask';
import type { Asked } from '../../../core/transport/asked';
import { injectRowFocus } from './focus-row';

interface Row {
  id: unknown;
  /** As the question calls it. */
  name: string;
}

interface Deletion<Entry> {
  header: LabelKey;
  command: Command;
  refusal: LabelKey;
  /** The list without it. */
  without: (entries: Entry[]) => Entry[];
}

/** Asks first. The keyboard goes on in the row that takes its place. */
export function injectDeleteRow<Entry>(asked: Asked<Entry[]>, rows: () => readonly Row[]) {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const focusRow = injectRowFocus();
  const sameRecord = injectSameRecord();
  return once(async (id: unknown, { header, command, refusal, without }: Deletion<Entry>) => {
    const placeOf = () => rows().findIndex((row) => row.id === id);
    const nameOf = () => rows()[placeOf()]?.name;
    const name = nameOf() ?? '';
    // What was asked names the machine.
    const isSame = sameRecord(name, () => [asked.messages(), nameOf()]);
    const isSure = await answerOf(config, {
      type: 'delete_dialog',
      header,
      content_no_label: converters.getExtLabel('delete_entry', name),
      ok_button: 'delete',
      cancel_button: 'cancel',
    });
    if (!isSure || !(await isSame())) return;
    const at = placeOf();
    const { state } = await ask(command, { tellRefusal: refusal });
    if (state === 'done') {
      asked.change(without);
      focusRow(at);
    }
    asked.again();
  });
}
