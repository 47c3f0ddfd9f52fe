/**
 * Work instructions. Another server behind the farm server keeps them, so their replies carry a
 * status as on the web in place of a word. Apps send what a save has changed, part by part.
 */
import { stateOf } from '../../area.ts';
import type { Answer, Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { mayManage, noted } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { manuals } from './manuals.ts';
import { packetOf } from './writing.ts';

interface Manual {
  sop_preview: Message;
  /** By id, in the order in which they came: only their `index` tells where they stand. */
  parts: Map<string, Message>;
}

const idOf = ({ id }: Message) => sentText(id);

export const manualsOf = stateOf((barn: Barn) => {
  const { seed, farm_id } = barn;
  const packets = manuals.map((manual) => packetOf(manual, { seed, farm_id, now: barn.now() }));
  return new Map<string, Manual>(
    packets.map(({ sop_preview, parts }) => [
      idOf(sop_preview),
      { sop_preview, parts: new Map(parts.map((part) => [idOf(part), part])) },
    ]),
  );
});

const done = { http_status_code: 200 };
const malformed = { http_status_code: 400 };
const forbidden = { http_status_code: 403 };

/** Everybody may write a new one; to change those of others takes the right to manage them. */
function mayWrite({ user, barn }: Parameters<Answer>[0], known: Message | undefined): boolean {
  if (!known) return true;
  const isOwn = known['creator_id'] === user.user_id;
  return known['creator_farm_id'] === barn.farm_id && (isOwn || mayManage(user.user_access, 'sop'));
}

const changes = new Set(['NEW', 'EDITED', 'DELETED']);

/** Pictures lie on the data server, and would make a document too big for a phone. */
const hasPicture = (value: unknown) => /data:[^;"]*;base64,/i.test(JSON.stringify(value));

export const instructionArea: Area = {
  commands: [
    noted('sop', {
      SOP_GET_OVERVIEW({ barn, connection }) {
        const sops = Array.from(manualsOf(barn).values(), ({ sop_preview }) => sop_preview);
        return { ...done, data: { sops, cdm_url: connection.dataHost } };
      },
      SOP_GET({ barn, command }) {
        const manual = manualsOf(barn).get(idOf(command));
        const { sop_preview, parts } = manual ?? {};
        return { ...done, data: parts ? { sop_preview, parts: [...parts.values()] } : {} };
      },
      SOP_SAVE(request) {
        const { sop_preview, parts } = recordOf(request.command['data']);
        const preview = recordOf(sop_preview);
        const id = idOf(preview);
        const sent = Array.isArray(parts) ? parts.map(recordOf) : undefined;
        const isWhole = sent?.every((part) => idOf(part) && changes.has(sentText(part['state'])));
        if (!id || !isWhole || hasPicture([preview, sent])) return malformed;
        const all = manualsOf(request.barn);
        const known = all.get(id);
        if (!mayWrite(request, known?.sop_preview)) return forbidden;
        const kept = new Map(known?.parts);
        for (const { state, ...part } of sent ?? []) {
          if (state === 'DELETED') kept.delete(idOf(part));
          else kept.set(idOf(part), part);
        }
        all.set(id, { sop_preview: { ...preview, state: 'released' }, parts: kept });
        return done;
      },
    }),
  ],
};
