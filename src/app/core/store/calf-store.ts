/** The calves on the farm's feeders, as lists, full sets and events of the feeders tell them. */
import type { FeederAddress, ServerMessage } from '../transport/protocol';
import { intOf, isRecord, isSet, recordOf } from '../values';
import { addVisit, CalfHistories } from './calf-histories';
import { Coalescer } from './coalescer';
import { ByFeeder, copyAddress, namesFeeder, sameController, sameFeeder } from './feeder-address';
import type { FeederReports } from './feeder-reports';
import type { FeedingGroups } from './feeding-groups';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { Calf, CalfAlarm, CalfHistory, Calves } from './records';
import { keyOf, sameJson, table } from './tables';

const key = 'GET_CALVES_LISTS_ISO';

export class CalfStore {
  /** What screens read. */
  calves: Calves = table();
  /** The same calves: going through a `Map` costs a tenth, and each list goes through all. */
  private readonly all = new Map<string, Calf>();
  calvesInGroups: Record<string, number> = {};
  lastListTime?: number;
  /**
   * The record that each feeder last sent of a calf, kept up to date by its events. The store holds
   * the very record of the feeder that feeds the calf now, so no list has to copy it.
   */
  private readonly records = new ByFeeder<Calf>();
  private readonly histories = new CalfHistories();
  private readonly saves = new Coalescer();

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
    private readonly groups: FeedingGroups,
    private readonly reports: FeederReports,
  ) {}

  /** A list names every calf of the controller, and as active those on the feeder that sent it. */
  receiveList(message: ServerMessage): void {
    const { calves: entries, calves_in_grps, active_grps, time: sent } = recordOf(message.data);
    if (!isRecord(entries) || !namesFeeder(message)) return;
    if (isRecord(calves_in_grps)) this.calvesInGroups = calves_in_grps as Record<string, number>;
    this.groups.receiveActive(message, active_grps);
    if (this.reports.takeMilkUsage(message)) this.bus.post('EVENT_MILK_USAGE');

    const now = Math.floor(Date.now() / 1000);
    const time = intOf(sent) ?? now;
    this.lastListTime = now;
    const records = this.records.of(message);
    for (const iso of Object.keys(entries)) {
      const entry = entries[iso];
      if (!isRecord(entry)) continue;
      const stored = this.calves[iso];
      const wasFedHere = stored !== undefined && sameFeeder(message, stored);
      if (!isSet(entry['active'])) {
        if (wasFedHere) this.remove(iso);
        continue;
      }
      const calf = wasFedHere ? stored : (records.get(iso) ?? this.likeElsewhere(message, iso));
      calf.time = time;
      calf.time_diff = Math.abs(now - time);
      if (wasFedHere && sameJson(calf.list, entry)) continue;
      if (!wasFedHere) calf.has_history = false;
      this.keep(iso, calf);
      calf.CALF_iso = iso;
      calf.list = entry;
      this.changed(calf, message);
    }
    this.removeUnnamed(message, entries);
    this.listChanged();
    this.saveWithin(1000);
  }

  /** The records of all calves that a feeder knows, also of those that feed elsewhere. */
  receiveAll(message: ServerMessage): void {
    if (!isRecord(message.data)) return;
    const records = this.records.of(message);
    for (const iso of Object.keys(message.data)) {
      const calf = message.data[iso] as Calf;
      if (!isRecord(calf)) continue;
      calf.CALF_iso = iso;
      this.describe(calf, message);
      records.set(iso, calf);
      const stored = this.calves[iso];
      if (!stored || !isSet(stored.list?.active) || !sameFeeder(message, stored)) continue;
      calf.list = stored.list;
      calf.time = stored.time;
      calf.time_diff = stored.time_diff;
      calf.has_history = false;
      this.keep(iso, calf);
    }
    for (const calf of this.all.values()) {
      if (this.histories.attach(calf)) this.bus.post('GET_CALF_LIST_ISO', calf);
    }
    this.saveWithin(1000);
    this.listChanged();
    this.bus.post(key, this.calves);
    if (this.reports.takeMilkUsage(message)) this.bus.post('EVENT_MILK_USAGE');
  }

  updateCalf(message: ServerMessage): void {
    const { data } = message;
    const iso = keyOf(message.CALF_iso);
    if (!iso || !isRecord(data) || !namesFeeder(message)) return;
    const records = this.records.of(message);
    const stored = this.calves[iso];
    const isFedHere = stored !== undefined && sameFeeder(message, stored);
    const calf = isFedHere ? stored : (records.get(iso) ?? this.likeElsewhere(message, iso));
    Object.assign(calf, data);
    this.describe(calf, message);
    if (!isFedHere) {
      // A new calf is often described before a list names it.
      records.set(iso, calf);
      return;
    }
    calf.has_history = false;
    this.changed(calf, message);
    this.listChanged();
    this.saveWithin(300_000);
  }

  receiveAlarms(message: ServerMessage): void {
    if (!isRecord(message.data) || !namesFeeder(message)) return;
    const records = this.records.of(message);
    for (const [iso, value] of Object.entries(message.data)) {
      if (!value) continue;
      const alarm = value as CalfAlarm;
      const stored = this.calves[iso];
      if (stored && sameFeeder(message, stored)) {
        if (sameJson(stored.alarm, alarm)) continue;
        stored.alarm = alarm;
        this.changed(stored, message);
      } else {
        const record = records.get(iso);
        if (record) record.alarm = alarm;
      }
    }
    this.listChanged();
    this.saveWithin(300_000);
  }

  receiveHistory(message: ServerMessage): void {
    const calf = this.calves[this.histories.receive(message)];
    if (calf) this.histories.attach(calf);
  }

  receiveVisit(message: ServerMessage): void {
    const calf = this.calves[message.CALF_iso ?? ''];
    if (calf && sameFeeder(message, calf) && addVisit(calf, message)) this.saveWithin(300_000);
  }

  /** A history that no longer holds must not come back with the calf's next change. */
  setHistoryState(iso: string | undefined, flag: boolean, history?: CalfHistory): void {
    const calf = this.calves[iso ?? ''];
    if (!calf) return;
    if (history) calf.history = history;
    if (!flag) this.histories.forget(calf);
    calf.has_history = flag;
  }

  /** Of one controller, or of all. */
  clearHistories(controller?: string): void {
    this.histories.clear(controller);
    for (const calf of this.all.values()) {
      if (!controller || calf.api === controller || calf.vorda_api === controller) {
        calf.has_history = false;
      }
    }
  }

  removeFeeder(address: FeederAddress): void {
    if (!namesFeeder(address)) return;
    for (const [iso, calf] of this.all) {
      if (!sameFeeder(address, calf)) continue;
      this.remove(iso);
      this.bus.post('DELETE_CALVES_LISTS_ISO', iso);
    }
    this.saveWithin(300_000);
  }

  record(address: FeederAddress, iso: string): Calf | undefined {
    return this.records.of(address).get(iso);
  }

  restore(calves: unknown): void {
    this.empty();
    for (const [iso, calf] of Object.entries(recordOf(calves))) {
      if (isRecord(calf)) this.keep(iso, calf);
    }
  }

  /** At once when the app is paused, as no timer may run after that. */
  async save(now: boolean): Promise<void> {
    if (now) await this.services.storage.saveDataSync(key, this.calves);
    else this.saveWithin(300_000);
  }

  /** What still waits to be written belongs to the farm that is left. */
  clear(): void {
    this.saves.cancel();
    this.empty();
    this.calvesInGroups = {};
    this.lastListTime = undefined;
    this.records.clear();
    this.histories.clear();
  }

  /** A calf that moves may already be gone from its old feeder when the new one names it. */
  private likeElsewhere(message: ServerMessage, iso: string): Calf {
    return { ...(this.calves[iso] ?? this.records.ofSibling(message, iso)) };
  }

  private keep(iso: string, calf: Calf): void {
    this.all.set(iso, calf);
    this.calves[iso] = calf;
  }

  private remove(iso: string): void {
    this.all.delete(iso);
    delete this.calves[iso];
  }

  private empty(): void {
    this.all.clear();
    this.calves = table();
  }

  /** The whole map is one text in the storage: a burst of changes writes it once. */
  private saveWithin(delay: number): void {
    this.saves.request(String(delay), delay, () =>
      this.services.storage.saveData(key, this.calves),
    );
  }

  private removeUnnamed(message: ServerMessage, entries: object): void {
    for (const [iso, calf] of this.all) {
      if (!sameController(message, calf) || Object.hasOwn(entries, iso)) continue;
      this.remove(iso);
      this.bus.post('REMOVE_CALF', calf);
    }
  }

  /** Brings address, ear tag and search text into the form that the app reads. */
  private describe(calf: Calf, message: ServerMessage): void {
    locate(calf, message);
    calf.CALF_lom = this.services.lifeIdService.lifeIdToNumeric15(calf.CALF_lom) || undefined;
    calf.search = `${calf.CALF_number ?? ''} ${calf.CALF_lom ?? ''}`;
  }

  private changed(calf: Calf, message: ServerMessage): void {
    locate(calf, message);
    this.histories.attach(calf);
    this.bus.post('GET_CALF_LIST_ISO', calf);
  }

  private listChanged(): void {
    this.bus.postLater('EVENT_CALF_LIST_CHANGED', null, 3000);
  }
}

/** Puts the calf under the feeder that reported it. */
function locate(calf: Calf, message: ServerMessage): void {
  copyAddress(message, calf);
  if (message.KRV_number !== undefined) calf.KRV_number = message.KRV_number;
}
