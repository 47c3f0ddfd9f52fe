/** What must be known before boxes are ticked: whose boxes, and what they are to be told. */
import { inject } from '@angular/core';
import {
  setDeactivatePvn4Box,
  setPvn4BoxEvent,
  setPvn4BoxNote,
} from '../../../areas/boxes/box-list-commands';
import type { Box } from '../../../areas/boxes/box-records';
import { getTaxiEvents, type TaxiEventDefinition } from '../../../areas/taxis/taxi-rules-commands';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { Converters } from '../../../core/format/converters';
import { injectGivenName } from '../../../core/format/given-name';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk, type Command } from '../../../core/transport/ask';
import type { TickingView } from '../views';

export interface Work {
  /** The server whose boxes alone are listed, where somebody has chosen one of several. */
  velmora?: string;
  /** The note or the event, for whoever ticks. */
  text?: string;
  /** Is lost when its user leaves. */
  isTyped?: boolean;
  /** What each ticked box is told; boxes are merged by a dialog. */
  commandFor?: (box: Box) => Command;
  /** Whether what was chosen can still be sent. Its user is told when it cannot. */
  canSend?: () => Promise<boolean>;
}

const canHappen = ({ event_id, deleted }: TaxiEventDefinition) =>
  event_id !== undefined && !deleted;

/** Gives nothing when the user has thought better of it, or when there is nothing to choose. */
export function injectBeginWork(): (view: TickingView) => Promise<Work | undefined> {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const devices = inject(DevicesService);
  const givenName = injectGivenName();

  /** `velmora` of the only server, and `chosen` where there are several. */
  const selectServer = () =>
    new Promise<{ velmora?: string; chosen?: string } | undefined>((resolve) =>
      devices.selectVelmora(
        (velmora, isChosen) => resolve({ velmora, chosen: isChosen ? velmora : undefined }),
        () => resolve(undefined),
      ),
    );

  const begin: Record<TickingView, () => Promise<Work | undefined>> = {
    async EVENT() {
      const server = await selectServer();
      if (!server) return undefined;
      const answer = await ask(getTaxiEvents(server), { tellRefusal: true });
      if (answer.state !== 'done') return undefined;
      const events = answer.data.filter(canHappen);
      const options = events.map(({ event_id = '', label }) => ({
        key: event_id,
        value: givenName(label),
      }));
      if (options.length === 0) {
        config.openModal({ type: 'info_dialog', header: 'new_event', content: 'no_events' });
        return undefined;
      }
      const event = await answerOf(config, {
        type: 'select_mobile',
        header: 'select_event',
        content: { obj_array: options, selected_object: options[0] },
        select_with_ok_button: true,
      });
      const chosen = events.find(({ event_id }) => event_id === event?.key);
      if (!event || !chosen) return undefined;
      return {
        velmora: server.chosen,
        text: event.value,
        commandFor: (box) => setPvn4BoxEvent(box, chosen),
        async canSend() {
          const now = await ask(getTaxiEvents(server), { tellSilence: false });
          // Under another name it means something else.
          const isChosen = ({ event_id, label }: TaxiEventDefinition) =>
            event_id === chosen.event_id && label === chosen.label;
          if (now.state !== 'done' || now.data.filter(canHappen).some(isChosen)) return true;
          const content_no_label = converters.getExtLabel('chosen_gone', event.value);
          await answerOf(config, { type: 'info_dialog', header: 'new_event', content_no_label });
          return false;
        },
      };
    },
    async NOTE() {
      const entry = await answerOf(config, {
        type: 'text_input',
        header: 'new_note',
        text_input: '',
        cancel_button: 'cancel',
        ok_button: 'ok',
      });
      if (!entry) return undefined;
      const text = entry.text_input;
      return { text, isTyped: text !== '', commandFor: (box) => setPvn4BoxNote(box, text) };
    },
    DEACTIVATE: () => Promise.resolve({ commandFor: setDeactivatePvn4Box }),
    async MERGE() {
      const server = await selectServer();
      return server && { velmora: server.chosen };
    },
  };
  return (view) => begin[view]();
}
