/** The milk that a taxi gives in one round, box by box. */
import type { Barn } from '../../barn.ts';
import { chance } from '../../chance.ts';
import type { Message } from '../../wire.ts';
import { dosedAt, portionOf, runsOn, temperatureOf } from '../taxis/taxis.ts';
import type { Box, Run, Taxi } from '../taxis/taxis.ts';

/** In ml and °C. Now and then milk goes to no box. */
export function dosingsOf(barn: Barn, run: Run): Message[] {
  const { taxi, start, process_id } = run;
  const isNewest = process_id >= (lastFeeding(barn, taxi)?.process_id ?? Infinity);
  const dosings = taxi.boxes.flatMap((box) => {
    const { target, given, remaining, isEntered } = portionOf(barn, box, process_id);
    const timestamp = dosedAt(taxi, box, process_id, start);
    const dosing = {
      process_id,
      dosing_id: dosingId(run, box),
      timestamp,
      target_amount: target,
      box_number: box.box_number,
      amount: given,
      temperature: temperatureOf(box),
      // What was left is entered until the next round.
      ...((isEntered || !isNewest) && { remaining_amount: remaining }),
    };
    const spilt = { process_id, timestamp: timestamp + 1, amount: 1100, target_amount: 0 };
    const isSpilt = chance('spilt', box.box_id, process_id)() < 0.07;
    return isSpilt ? [dosing, { ...spilt, temperature: 39 }] : [dosing];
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
