/** The milk that a taxi gives in one round, box by box. */
import type { Barn } from '../../barn.ts';
import { between, chance } from '../../chance.ts';
import type { Message } from '../../wire.ts';
import { dosingKey, remaindersOf, runsOn, targetOf } from '../taxis/taxis.ts';
import type { Box, Run, Taxi } from '../taxis/taxis.ts';

/** In ml and °C. Now and then milk goes to no box. */
export function dosingsOf(barn: Barn, run: Run): Message[] {
  const { taxi, start, end, process_id } = run;
  const draw = chance('dosings', taxi.mac, process_id);
  const day = Math.floor(process_id / 10);
  const pause = Math.floor((end - start - 120) / taxi.boxes.length);
  const isNewest = process_id >= (lastFeeding(barn, taxi)?.process_id ?? Infinity);
  const dosings = taxi.boxes.flatMap((box, at) => {
    const target_amount = targetOf(box, day) / 2;
    const timestamp = start + 60 + at * pause + between(draw, 0, Math.min(40, pause - 1));
    const isShort = draw() < 0.1;
    // What was left is entered until the next round.
    const found = isNewest ? undefined : Math.round((target_amount * (1 - box.appetite)) / 10) * 10;
    const remaining_amount = remaindersOf(barn).get(dosingKey(box, process_id)) ?? found;
    const dosing = {
      process_id,
      dosing_id: dosingId(run, box),
      timestamp,
      target_amount,
      box_number: box.box_number,
      amount: Math.round(target_amount * (isShort ? 0.6 : 1)),
      temperature: Math.round((41 - (at % 14) * 0.15) * 10) / 10,
      ...(remaining_amount !== undefined && { remaining_amount }),
    };
    const spilt = { process_id, timestamp: timestamp + pause - 1, amount: 1100, target_amount: 0 };
    return draw() < 0.07 ? [dosing, { ...spilt, temperature: 39 }] : [dosing];
  });
  return dosings.filter(({ timestamp }) => timestamp <= barn.now());
}

export const dosingId = ({ process_id }: Run, { box_id }: Box) => process_id * 10000 + box_id;

export const feedingsOn = (barn: Barn, taxi: Taxi, day: number): Run[] =>
  runsOn(taxi, day, barn).filter(({ type }) => type === 'Fuettern');

/** The newest round that is over. */
export function lastFeeding(barn: Barn, taxi: Taxi): Run | undefined {
  const { day, now } = barn.clock;
  return [day - 1, day]
    .flatMap((one) => feedingsOn(barn, taxi, one))
    .findLast(({ end }) => end <= now);
}
