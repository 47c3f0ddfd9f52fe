/** What people note at a box while they feed. The start page names the newest, and each box its own. */
import { stateOf } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance } from '../../chance.ts';
import type { Taxi } from './taxis.ts';

export interface BoxEvent {
  box_event_id: number | string;
  taxi_id: string;
  box_number: number;
  timestamp: number;
  label: string;
}

export const eventsEvery = 43200;

/** One that happens by itself. */
export function boxEvent({ mac, stops }: Taxi, timestamp: number): BoxEvent {
  const draw = chance('box event', mac, timestamp);
  return {
    box_event_id: timestamp / eventsEvery,
    taxi_id: mac,
    box_number: between(draw, 1, stops),
    timestamp,
    label: draw() < 0.5 ? 'Milk refused' : 'Electrolytes given',
  };
}

/** Those that users have entered. */
export const enteredEvents = stateOf((): BoxEvent[] => []);

/** Of the last seven days, the newest first. */
export function boxEvents(barn: Barn, taxi: Taxi): BoxEvent[] {
  const latest = Math.floor(barn.now() / eventsEvery) * eventsEvery;
  return [
    ...enteredEvents(barn).filter(({ taxi_id }) => taxi_id === taxi.mac),
    ...Array.from({ length: 14 }, (_, back) => boxEvent(taxi, latest - back * eventsEvery)),
  ].sort((a, b) => b.timestamp - a.timestamp);
}
