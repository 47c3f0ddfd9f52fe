/**
 * The entries of the calendar by day, as answers, events and deletions make them. An answer may come late:
 * it says how things stood when it was asked for, and what was told since is newer.
 */
import { startOfDay } from '../../core/format/days';
import type { CalendarEvent, CalendarNews } from './calendar-commands';

interface Entry {
  event: CalendarEvent;
  asOf: number;
}

const byStart = (a: CalendarEvent, b: CalendarEvent) => a.start_timestamp - b.start_timestamp;

export class CalendarEntries {
  /** By the local midnight that begins the day. */
  private readonly days = new Map<number, Entry[]>();
  /** The last one added under each identifier. */
  private readonly known = new Map<string, Entry>();
  /** Since when an entry is not there any more. */
  private readonly gone = new Map<string, number>();
  /** Counts questions and news, so that one sees which came first. */
  private now = 0;
  private cleared = 0;

  ofDay(day_start: number): CalendarEvent[] {
    return (this.days.get(day_start) ?? []).map(({ event }) => event);
  }

  get(unique_identifier: string): CalendarEvent | undefined {
    return this.known.get(unique_identifier)?.event;
  }

  clear(): void {
    this.days.clear();
    this.known.clear();
    this.gone.clear();
    this.cleared = ++this.now;
  }

  /** Gives the moment of a question, which goes with its answer. */
  asking(): number {
    return ++this.now;
  }

  /** What is known already keeps its place. */
  insert(news: CalendarNews, asOf = ++this.now): void {
    if (asOf < this.cleared) return;
    const events = [...news.events].sort(byStart);
    for (const event of events) {
      const { unique_identifier } = event;
      const entry = this.known.get(unique_identifier);
      if ((entry?.asOf ?? this.gone.get(unique_identifier) ?? 0) > asOf) continue;
      if (entry && entry.event.start_timestamp === event.start_timestamp) {
        entry.event = { ...entry.event, ...event };
        entry.asOf = asOf;
      } else {
        this.add({ event, asOf });
      }
    }
    // The cloud speaks for all notes, any other answer for one machine: that of its latest entry.
    const device_mac = events.at(-1)?.device_mac;
    if (news.isOfNotes) this.tidy(news, asOf, ({ type }) => type === 'NOTIFICATION');
    else if (events.length > 0) this.tidy(news, asOf, (event) => event.device_mac === device_mac);
  }

  remove(unique_identifier: string): void {
    this.gone.set(unique_identifier, ++this.now);
    for (const day of this.days.keys()) {
      const entries = this.days.get(day) ?? [];
      const at = entries.findLastIndex(
        ({ event }) => event.unique_identifier === unique_identifier,
      );
      if (at >= 0) this.keep(day, (entry) => entry !== entries[at]);
    }
  }

  private add(entry: Entry): void {
    const day = startOfDay(entry.event.start_timestamp);
    this.days.set(day, [...(this.days.get(day) ?? []), entry]);
    this.known.set(entry.event.unique_identifier, entry);
  }

  /** Takes away what whoever has answered no longer knows of these days. */
  private tidy(
    { window }: CalendarNews,
    asOf: number,
    isMeant: (event: CalendarEvent) => boolean,
  ): void {
    const { start_timestamp = 0, end_timestamp = 0 } = window ?? {};
    for (let day = startOfDay(start_timestamp); day < end_timestamp; day = startOfDay(day, 1)) {
      const entries = this.days.get(day);
      if (!entries) continue;
      const isOld = (entry: Entry) => entry.asOf < asOf && isMeant(entry.event);
      for (const { event } of entries.filter(isOld)) this.gone.set(event.unique_identifier, asOf);
      this.keep(day, (entry) => !isOld(entry));
      this.days.get(day)?.sort((a, b) => byStart(a.event, b.event));
    }
  }

  private keep(day: number, isKept: (entry: Entry) => boolean): void {
    const entries = this.days.get(day) ?? [];
    this.days.set(day, entries.filter(isKept));
    for (const entry of entries) {
      const { unique_identifier } = entry.event;
      if (!isKept(entry) && this.known.get(unique_identifier) === entry) {
        this.known.delete(unique_identifier);
      }
    }
  }
}
