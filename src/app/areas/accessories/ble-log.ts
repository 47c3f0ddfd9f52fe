/** What happened to one Bluetooth device, for whoever wants to know why it says nothing. */
import { signal } from '@angular/core';
import { numberOf, recordOf, textOf } from '../../core/values';

const logTypes = ['LOG', 'INFO', 'ERROR'] as const;
export type LogType = (typeof logTypes)[number];

export interface LogEntry {
  /** In ms. */
  time: number;
  type: LogType;
  message: string;
}

/** As stored: the time in ms as text, and what happened then. */
export type StoredLogEntry = Record<string, Omit<LogEntry, 'time'>>;

const mostEntries = 500;

export class BleLog {
  private readonly entries = signal<readonly LogEntry[]>([]);

  add(type: LogType, ...parts: (string | number)[]): void {
    const message = parts.join(' ');
    const entry = { time: Date.now(), type, message };
    this.entries.update((entries) => [...entries.slice(1 - mostEntries), entry]);
  }

  /** The newest first. Only developers see which device did what, and what went wrong. */
  getLogs(isFull: boolean): LogEntry[] {
    const shown = isFull ? this.entries() : this.entries().map(veiled);
    return shown.toReversed();
  }

  toObject(): StoredLogEntry[] {
    return this.entries().map(({ time, type, message }) => ({ [time]: { type, message } }));
  }

  /** Takes the place of all that is there. */
  restore(stored: readonly unknown[]): void {
    this.entries.set(stored.flatMap(readEntry).slice(-mostEntries));
  }
}

function veiled({ time, type, message }: LogEntry): LogEntry {
  const veil =
    type === 'ERROR' ? 'An error has occurred!' : message.replace(/\[[^[\]]+\]/g, '[ *** ]');
  return { time, type, message: veil };
}

function readEntry(stored: unknown): LogEntry[] {
  return Object.entries(recordOf(stored)).flatMap(([key, value]) => {
    const { type: word, message: text } = recordOf(value);
    const [time, message] = [numberOf(key), textOf(text)];
    const type = logTypes.find((type) => type === word);
    return time !== undefined && type && message !== undefined ? [{ time, type, message }] : [];
  });
}
