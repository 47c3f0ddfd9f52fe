/** The calves' visits of the last four days. */
import type { FeederAddress, ServerMessage } from '../transport/protocol';
import { intOf, isRecord, recordOf } from '../values';
import { readHistory, readVisit } from './calf-reader';
import { ByFeeder, namesFeeder } from './feeder-address';
import type { Calf, CalfHistory } from './records';
import { keyOf } from './tables';

export class CalfHistories {
  /** A history stays here, as its calf may be stored under another feeder or replaced later. */
  private readonly received = new ByFeeder<CalfHistory>();

  /** Gives the `CALF_iso` of the calf that the message is about. */
  receive(message: ServerMessage): string {
    const data = recordOf(message.data);
    const iso = keyOf(data['CALF_iso']);
    const history = readHistory(data['history']);
    if (namesFeeder(message) && iso && history) this.received.of(message).set(iso, history);
    return iso;
  }

  /** Gives the calf the history that its own feeder sent; false when there is no new one. */
  attach(calf: Calf): boolean {
    const history = this.received.of(calf).get(calf.CALF_iso ?? '');
    if (!history || (calf.has_history && calf.history === history)) return false;
    calf.history = history;
    calf.has_history = true;
    return true;
  }

  forget(calf: Calf): void {
    this.received.of(calf).delete(calf.CALF_iso ?? '');
  }

  clearFeeder(address: FeederAddress): void {
    this.received.of(address).clear();
  }

  clear(controller?: string): void {
    this.received.clear(controller);
  }
}

/** Adds a visit to today; false when the event names none or today is not known. */
export function addVisit(calf: Calf, event: ServerMessage): boolean {
  const { new_visit_nr, new_visit_data } = recordOf(event.data);
  const number = intOf(new_visit_nr);
  const today = calf.history?.['0'];
  if (!number || !isRecord(new_visit_data) || !today?.visits) return false;
  if (today.cnt_total !== undefined && !today.visits[number]) today.hasOldSums = true;
  today.visits[number] = readVisit(new_visit_data);
  return true;
}
