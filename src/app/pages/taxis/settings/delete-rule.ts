import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { once } from '../../../core/editing/once';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { injectAsk, type Command } from '../../../core/transport/ask';
import { injectRowFocus } from './focus-row';
import type { ServerList } from './told-by-server';

interface Deletion<Entry> {
  /** What the question is called, and what it names. */
  header: LabelKey;
  name: string;
  /** For the server from whose list it was chosen. */
  command: Command;
  refusal: LabelKey;
  /** Of its row, once the user is sure; nothing while the list is unknown. */
  place: () => number | undefined;
  /** The list without it. */
  without: (entries: Entry[]) => Entry[];
}

/** Asks first. The keyboard goes on in the row that takes its place. */
export function injectDeleteRule<Entry>(list: ServerList<Entry>) {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const focusRow = injectRowFocus();
  return once(async ({ header, name, command, refusal, place, without }: Deletion<Entry>) => {
    const isSure = await answerOf(config, {
      type: 'delete_dialog',
      header,
      content_no_label: converters.getExtLabel('delete_entry', name),
      ok_button: 'delete',
      cancel_button: 'cancel',
    });
    if (!isSure) return;
    const at = place();
    if (at === undefined) {
      config.openModal({ type: 'info_dialog', header: refusal, content: 'change_unsent' });
      return;
    }
    // Somebody else may have deleted it meanwhile.
    if (at < 0) return;
    const { state } = await ask(command, { tellRefusal: refusal });
    if (state === 'done') {
      list.asked.change(without);
      focusRow(at);
    }
    list.asked.again();
  });
}
