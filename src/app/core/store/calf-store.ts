/** The calves on the farm's feeders, as lists, full sets and events of the feeders tell them. */
import type { FeederAddress, ServerMessage } from '../transport/protocol';
import { intOf, isRecord, isSet, numbered, recordOf } from '../values';
import { addVisit, CalfHistories } from './calf-histories';
import { readAlarm, readCalf, readListEntry } from './calf-reader';
import { Changes } from './changes';
import { readIntegers } from './device-readers';
import { ByFeeder, copyAddress, namesFeeder, sameController, sameFeeder } from './feeder-address';
import type { FeederReports } from './feeder-reports';
import type { FeedingGroups } from './feeding-groups';
import { LazyWrite } from './lazy-write';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { Calf, CalfHistory, Calves } from './records';
import { keyOf, sameJson, table } from './tables';

const key = 'GET_CALVES_LISTS_ISO';
/** Seconds that a message may be on its way. Without them waits would flicker with each list. */
const wayTime = 3;

const minute = 60;

export interface CalfChanges {
  isos: readonly string[];
  /** The present one, to ask with next time. */
  revision: number;
}

export class CalfStore {
  private byIso: Calves = table();
  /** The same calves: going through a `Map` costs a tenth, and each list goes through all. */
  private readonly all = new Map<string, Calf>();
  private inGroups: Record<string, number> = {};
  private lastList?: number;
  /**
   * The record that each feeder last sent of a calf, kept up to date by its events. The store holds
   * the very record of the feeder that feeds the calf now, so no list has to copy it.
   */
  private readonly records = new ByFeeder<Calf>();
  private readonly histories = new CalfHistories();
  /** When each calf has changed last, by a count over all of them. */
  private readonly revisions = new Map<string, number>();
  private revision = 0;
  private readonly changes = new Changes();
  private readonly cache = new LazyWrite(() => this.services.storage.saveData(key, this.byIso));

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
    private readonly groups: FeedingGroups,
    private readonly reports: FeederReports,
  ) {}

  // What screens read

  get calves(): Calves {
    this.changes.watch();
    return this.byIso;
  }
  get calvesInGroups(): Record<string, number> {
    this.changes.watch();
    return this.inGroups;
  }
  get lastListTime(): number | undefined {
    this.changes.watch();
    return this.lastList;
  }

  /** The calves that have changed, come or gone since an earlier revision. */
  changesSince(revision: number): CalfChanges {
    this.changes.watch();
    const isos: string[] = [];
    for (const [iso, last] of this.revisions) if (last > revision) isos.push(iso);
    return { isos, revision: this.revision };
  }

  // What the feeders say

  /** A list names every calf of the controller, and as active those on the feeder that sent it. */
  receiveList(message: ServerMessage): void {
    const { calves, calves_in_grps, active_grps, time: sent } = recordOf(message.data);
    const entries = numbered(calves);
    if (!entries || !namesFeeder(message)) return;
    // What a feeder told last may arrive after the farm has taken it off.
    if (this.services.devicesService.feederHasLeft(message)) return;
    const inGroups = numbered(calves_in_grps);
    if (inGroups) this.inGroups = readIntegers(inGroups);
    this.groups.receiveActive(message, active_grps);
    if (this.reports.takeMilkUsage(message)) this.bus.post('EVENT_MILK_USAGE');

    const now = Math.floor(Date.now() / 1000);
    const time = intOf(sent) ?? now;
    const difference = now - time;
    this.lastList = now;
    const records = this.records.of(message);
    const { devicesService } = this.services;
    // Whatever has changed since was told before this list.
    const isWhole = devicesService.apiHasFeeder(message)?.has_told_calves === true;
    for (const iso of Object.keys(entries)) {
      const entry = readListEntry(entries[iso]);
      if (!entry) continue;
      const stored = this.byIso[iso];
      const wasFedHere = stored !== undefined && sameFeeder(message, stored);
      if (!isSet(entry.active)) {
        if (wasFedHere) this.remove(iso);
        continue;
      }
      const calf = wasFedHere ? stored : (records.get(iso) ?? this.likeElsewhere(message, iso));
      calf.time = time;
      const hasOtherClock = Math.abs(difference - (calf.time_diff ?? Infinity)) > wayTime;
      if (hasOtherClock) calf.time_diff = difference;
      // What was told last may have been that of yesterday until now.
      const isNews = isWhole && now - (calf.told ?? 0) > minute;
      if (isWhole) calf.told = now;
      if (wasFedHere && sameJson(calf.list, entry)) {
        if (hasOtherClock || isNews) this.revise(iso);
        continue;
      }
      if (!wasFedHere) {
        if (stored) this.histories.forget(stored);
        calf.has_history = false;
      }
      this.keep(iso, calf);
      calf.CALF_iso = iso;
      calf.list = entry;
      this.changed(iso, calf, message);
    }
    this.removeUnnamed(message, entries);
    devicesService.setCalvesTold(message, 'has_told_list');
    this.listChanged();
    // The first lists are soon to survive a reload; after them the feeders push one every few seconds.
    this.cache.within(message.event_type ? 60_000 : 1000);
  }

  /** The records of all calves that a feeder knows, also of those that feed elsewhere. */
  receiveAll(message: ServerMessage): void {
    const calves = numbered(message.data);
    if (!calves) return;
    // Whatever the calves have done while the feeder could not tell it is missing in their visits.
    const isHeardAnew = this.services.devicesService.setCalvesTold(message, 'has_told_calves');
    if (isHeardAnew) this.histories.clearFeeder(message);
    const records = this.records.of(message);
    const told = Math.floor(Date.now() / 1000);
    for (const iso of Object.keys(calves)) {
      const sent = calves[iso];
      if (!isRecord(sent)) continue;
      const calf = readCalf(sent);
      calf.CALF_iso = iso;
      calf.told = told;
      this.describe(calf, message);
      records.set(iso, calf);
      const stored = this.byIso[iso];
      if (!stored || !isSet(stored.list?.active) || !sameFeeder(message, stored)) continue;
      calf.list = stored.list;
      calf.time = stored.time;
      calf.time_diff = stored.time_diff;
      calf.has_history = false;
      this.keep(iso, calf);
    }
    for (const [iso, calf] of this.all) {
      if (!this.histories.attach(calf)) continue;
      this.revise(iso);
      this.bus.post('GET_CALF_LIST_ISO', calf);
    }
    this.cache.within(1000);
    this.listChanged();
    this.bus.post(key, this.byIso);
    if (this.reports.takeMilkUsage(message)) this.bus.post('EVENT_MILK_USAGE');
  }

  updateCalf(message: ServerMessage): void {
    const { data } = message;
    const iso = keyOf(message.CALF_iso);
    if (!iso || !isRecord(data) || !namesFeeder(message)) return;
    const records = this.records.of(message);
    const stored = this.byIso[iso];
    const isFedHere = stored !== undefined && sameFeeder(message, stored);
    const calf = isFedHere ? stored : (records.get(iso) ?? this.likeElsewhere(message, iso));
    Object.assign(calf, readCalf(data));
    const isOfToday = data['CALF_day_consumed'] !== undefined || data['CALF_age'] !== undefined;
    if (isOfToday) calf.told = Math.floor(Date.now() / 1000);
    this.describe(calf, message);
    if (!isFedHere) {
      // A new calf is often described before a list names it.
      records.set(iso, calf);
      return;
    }
    calf.has_history = false;
    this.changed(iso, calf, message);
    this.listChanged();
    this.cache.within(300_000);
  }

  receiveAlarms(message: ServerMessage): void {
    if (!isRecord(message.data) || !namesFeeder(message)) return;
    const records = this.records.of(message);
    for (const [iso, value] of Object.entries(message.data)) {
      const alarm = readAlarm(value);
      if (!alarm) continue;
      const stored = this.byIso[iso];
      if (stored && sameFeeder(message, stored)) {
        if (sameJson(stored.alarm, alarm)) continue;
        stored.alarm = alarm;
        this.changed(iso, stored, message);
      } else {
        const record = records.get(iso);
        if (record) record.alarm = alarm;
      }
    }
    this.listChanged();
    this.cache.within(300_000);
  }

  receiveHistory(message: ServerMessage): void {
    const iso = this.histories.receive(message);
    const calf = this.byIso[iso];
    if (!calf || !this.histories.attach(calf)) return;
    this.revise(iso);
    this.changes.tell();
  }

  receiveVisit(message: ServerMessage): void {
    const { CALF_iso: iso = '' } = message;
    const calf = this.byIso[iso];
    if (!calf || !sameFeeder(message, calf) || !addVisit(calf, message)) return;
    this.revise(iso);
    this.changes.tell();
    this.cache.within(300_000);
  }

  /** A history that no longer holds must not come back with the calf's next change. */
  setHistoryState(iso: string | undefined, flag: boolean, history?: CalfHistory): void {
    const calf = iso && this.byIso[iso];
    if (!calf) return;
    if (history) calf.history = history;
    if (!flag) this.histories.forget(calf);
    calf.has_history = flag;
    this.revise(iso);
    this.changes.tell();
  }

  /** Of one controller, or of all. */
  clearHistories(controller?: string): void {
    this.histories.clear(controller);
    for (const [iso, calf] of this.all) {
      if (!controller || calf.api === controller || calf.vorda_api === controller) {
        calf.has_history = false;
        this.revise(iso);
      }
    }
    this.changes.tell();
  }

  removeFeeder(address: FeederAddress): void {
    if (namesFeeder(address)) this.removeFeeders((calf) => sameFeeder(address, calf));
  }

  removeFeeders(isMeant: (address: FeederAddress) => boolean): void {
    const calves = [...this.all].filter(([, calf]) => isMeant(calf));
    if (calves.length === 0) return;
    for (const [iso] of calves) this.remove(iso);
    this.changes.tell();
    for (const [iso] of calves) this.bus.post('DELETE_CALVES_LISTS_ISO', iso);
    this.cache.within(300_000);
  }

  record(address: FeederAddress, iso: string): Calf | undefined {
    return this.records.of(address).get(iso);
  }

  restore(calves: unknown): void {
    this.empty();
    for (const [iso, calf] of Object.entries(recordOf(calves))) {
      if (isRecord(calf)) this.keep(iso, readCalf(calf));
    }
    this.changes.tell();
  }

  /** At once when the app is paused, as no timer may run after that. */
  async save(now: boolean): Promise<void> {
    if (!now) return this.cache.within(300_000);
    this.cache.cancel();
    await this.services.storage.saveDataSync(key, this.byIso);
  }

  /** What still waits to be written belongs to the farm that is left. */
  clear(): void {
    this.cache.cancel();
    this.empty();
    this.inGroups = {};
    this.lastList = undefined;
    this.records.clear();
    this.histories.clear();
  }

  /** A calf that moves may already be gone from its old feeder when the new one names it. */
  private likeElsewhere(message: ServerMessage, iso: string): Calf {
    return { ...(this.byIso[iso] ?? this.records.ofSibling(message, iso)) };
  }

  private keep(iso: string, calf: Calf): void {
    this.all.set(iso, calf);
    this.byIso[iso] = calf;
    this.revise(iso);
  }

  /** Its feeder does not tell what it drinks elsewhere, or what another calf with its transponder does. */
  private remove(iso: string): void {
    const calf = this.byIso[iso];
    if (calf) this.histories.forget(calf);
    this.all.delete(iso);
    delete this.byIso[iso];
    this.revise(iso);
  }

  private revise(iso: string): void {
    this.revisions.set(iso, ++this.revision);
  }

  private empty(): void {
    this.all.clear();
    this.byIso = table();
    this.revisions.clear();
    this.changes.tell();
  }

  private removeUnnamed(message: ServerMessage, entries: object): void {
    for (const [iso, calf] of this.all) {
      if (!sameController(message, calf) || Object.hasOwn(entries, iso)) continue;
      this.remove(iso);
      this.bus.post('REMOVE_CALF', calf);
    }
  }

  /** Brings address and ear tag into the form that the app reads. */
  private describe(calf: Calf, message: ServerMessage): void {
    locate(calf, message);
    calf.CALF_lom = this.services.lifeIdService.lifeIdToNumeric15(calf.CALF_lom) || undefined;
  }

  private changed(iso: string, calf: Calf, message: ServerMessage): void {
    locate(calf, message);
    this.histories.attach(calf);
    this.revise(iso);
    this.bus.post('GET_CALF_LIST_ISO', calf);
  }

  private listChanged(): void {
    this.changes.tell();
    this.bus.postLater('EVENT_CALF_LIST_CHANGED', 3000);
  }
}

/** Puts the calf under the feeder that reported it. */
function locate(calf: Calf, message: ServerMessage): void {
  copyAddress(message, calf);
  if (message.KRV_number !== undefined) calf.KRV_number = message.KRV_number;
}
