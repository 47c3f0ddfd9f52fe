/**
 * How the taxis keep in step with their server: every two hours one of them meets it. When that
 * fails, it is told until somebody has seen it.
 */
import { each, stateOf } from '../../area.ts';
import type { Area, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { beginnings } from '../../clock.ts';
import type { Clock } from '../../clock.ts';
import { sentInt, recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { ofServer, taxisOf } from './taxis.ts';
import type { Taxi } from './taxis.ts';

/** Seconds. */
const every = 7200;
const duration = 14;

/** Ids of the failures that somebody has seen. */
const seenOf = stateOf(() => new Set<number>());

const isFailure = (id: number) => id % 9 === 4;

function stateAt(taxis: Taxi[], barn: Barn, id: number): Message {
  const sync_timestamp = id * every;
  const sync_finished_timestamp = sync_timestamp + duration;
  const result = isFailure(id) ? (seenOf(barn).has(id) ? 'failed_confirmed' : 'failed') : 'success';
  const isOver = barn.now() >= sync_finished_timestamp;
  return {
    sync_state_id: id,
    sync_timestamp,
    sync_state: {
      state: isOver ? result : 'pending',
      taxi_id: taxis[id % taxis.length]?.mac,
      ...(isOver && { sync_finished_timestamp }),
      ...(isOver && isFailure(id) && { additional_info: 'taxi_not_reachable' }),
    },
  };
}

/** Those of the last day. */
const recent = (barn: Barn) =>
  Array.from({ length: 12 }, (_, back) => Math.floor(barn.now() / every) - back);

function tell(barn: Barn, id: number): void {
  const taxis = taxisOf(barn);
  const [first] = taxis;
  if (!first) return;
  const event = { cmd: 'EVENT_pvn4_sync_state', velmora: first.velmora };
  barn.tell({ ...event, data: stateAt(taxis, barn, id) });
}

function see({ barn }: Request, ids: number[]): Message {
  for (const id of ids) {
    seenOf(barn).add(id);
    tell(barn, id);
  }
  return { message: 'SUCCESS' };
}

function synchronise(barn: Barn, before: Clock): void {
  for (const time of beginnings(every, before, barn.clock)) tell(barn, time / every);
  const [from, to] = [before, barn.clock].map((clock) => ({ ...clock, now: clock.now - duration }));
  if (!from || !to) return;
  for (const time of beginnings(every, from, to)) tell(barn, time / every);
}

export const taxiSyncArea: Area = {
  commands: [
    {
      GET_pvn4_sync_states: ofServer((taxis, barn) =>
        recent(barn).map((id) => stateAt(taxis, barn, id)),
      ),
      SET_pvn4_sync_state_seen_by_user: (request) =>
        see(request, [sentInt(recordOf(request.command['data'])['sync_state_id'])]),
      SET_pvn4_all_sync_state_seen_by_user: (request) =>
        see(request, recent(request.barn).filter(isFailure)),
    },
  ],
  live: synchronise,
  repeats: [each(recent, tell)],
};
