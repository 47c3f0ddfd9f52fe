/** The visits of the last four days, in the form that each generation of feeders gives them. */
import { each } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Clock } from '../../clock.ts';
import { dayOf, daySeconds, pause, sumsOf } from '../../drinking.ts';
import type { Day, Visit } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import { sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { feederCommands, isFirstGeneration } from '../feeders/feeders.ts';

/** The first feeders give each visit with its times by their wall clock, later ones as a part of the day. */
const isOld = ({ feeder }: Calf) => isFirstGeneration(feeder);

const fraction = (seconds: number) => Number((seconds / daySeconds).toFixed(5));

function visitRecord(calf: Calf, visit: Visit, midnight: number, day: Day): Message {
  const { start, end, type, consumed, speed, offered } = visit;
  if (!isOld(calf)) return { ps: fraction(start), pe: fraction(end), type, speed };
  return {
    time_start: midnight + start,
    time_end: midnight + end,
    time_next_right: midnight + (type === 3 ? end + 1800 : start + pause(day.amount, day.portion)),
    ...(offered > 0 && { visit_amount: offered }),
    ...(consumed > 0 && { consumed, speed }),
  };
}

function historyDay(calf: Calf, back: number, clock: Clock): Message {
  const day = dayOf(calf, clock.day - back);
  const until = back === 0 ? clock.seconds : daySeconds;
  const past = day.visits.filter(({ end }) => end <= until);
  const tsd = clock.midnight - back * daySeconds;
  const visits = Object.fromEntries(
    past.map((visit) => [visit.number, visitRecord(calf, visit, tsd, day)]),
  );
  if (isOld(calf)) return { visits };
  const { consumed, speed, aborted } = sumsOf(day, until);
  const count = (type: number) => past.filter((visit) => visit.type === type).length;
  return {
    tsd,
    visits,
    speed,
    consumed,
    cnt_drink: count(1) + count(2),
    cnt_brk: aborted,
    cnt_total: past.length,
    visits_by_type: Object.fromEntries([1, 2, 3, 4, 9].map((type) => [type, { cnt: count(type) }])),
  };
}

const commands = feederCommands({
  GET_CALF_history(_, { calves, clock }, command) {
    const calf = calves.get(sentText(command['CALF_iso']));
    if (!calf) return undefined;
    const days = [0, 1, 2, 3].map((back) => [back, historyDay(calf, back, clock)]);
    return { data: { CALF_iso: calf.CALF_iso, history: Object.fromEntries(days) as Message } };
  },
});

export function tellOfVisit(barn: Barn, calf: Calf, day: number, visit: Visit): void {
  const { address, KRV_number } = calf.feeder;
  barn.tell({
    event_type: 'EVENT_CALF_history',
    ...address,
    KRV_number,
    CALF_iso: calf.CALF_iso,
    data: {
      new_visit_nr: visit.number,
      new_visit_data: visitRecord(calf, visit, day * daySeconds, dayOf(calf, day)),
    },
  });
}

function tellOfLastVisit(barn: Barn, calf: Calf): void {
  const { day, seconds } = barn.clock;
  const last = dayOf(calf, day).visits.findLast(({ end }) => end <= seconds);
  if (last) tellOfVisit(barn, calf, day, last);
}

export const historyArea: Area = {
  commands: [commands],
  repeats: [each(({ calves }) => calves.values(), tellOfLastVisit)],
};
