/** The entries of the calendar by day, as loads, events and deletions make them. */
import { startOfDay } from '../../core/format/days';
import type { CalendarEvent, CalendarNews } from './calendar-commands';

interface Entry {
  event: CalendarEvent;
  /** The news that last told it. */
  toldBy: CalendarNews;
}

const byStart = (a: CalendarEvent, b: CalendarEvent) => a.start_timestamp - b.start_timestamp;

export class CalendarEntries {
  /** By the local midnight that begins the day. */
  private readonly days = new Map<number, Entry[]>();
  /** The last one added under each identifier. */
  private readonly known = new Map<string, Entry>();

  ofDay(day_start: number): CalendarEvent[] {
    return (this.days.get(day_start) ?? []).map(({ event }) => event);
  }

  has(unique_identifier: string): boolean {
    return this.known.has(unique_identifier);
  }

  clear(): void {
    this.days.clear();
    this.known.clear();
  }

  /** What is known already keeps its place. */
  insert(news: CalendarNews): void {
    const events = [...news.events].sort(byStart);
    for (const event of events) {
      const entry = this.known.get(event.unique_identifier);
      if (entry && entry.event.start_timestamp === event.start_timestamp) {
        entry.event = { ...entry.event, ...event };
        entry.toldBy = news;
      } else {
        this.add({ event, toldBy: news });
      }
    }
    // An answer speaks for one machine: that of its latest entry.
    if (news.window && events.length > 0) this.tidy(news, events.at(-1)?.device_mac);
  }

  remove(unique_identifier: string): void {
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

  /** Takes away what the machine no longer knows of these days. */
  private tidy(news: CalendarNews, device_mac: string | undefined): void {
    const { start_timestamp = 0, end_timestamp = 0 } = news.window ?? {};
    for (let day = startOfDay(start_timestamp); day < end_timestamp; day = startOfDay(day, 1)) {
      if (!this.days.has(day)) continue;
      this.keep(day, ({ event, toldBy }) => event.device_mac !== device_mac || toldBy === news);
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
