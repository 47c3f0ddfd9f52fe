/** Days of the device's own calendar. Times are Unix seconds. */
import { timeOf } from '../values';

export const midnight = (year: number, month: number, date: number) =>
  Math.floor(new Date(year, month, date).getTime() / 1000);

/** The midnight that begins the day so many days later. */
export function startOfDay(time: number, later = 0): number {
  const day = new Date(time * 1000);
  return midnight(day.getFullYear(), day.getMonth(), day.getDate() + later);
}

/**
 * Servers and feeders tell a day by its midnight in UTC, which west of Greenwich is the evening before.
 * Gives the noon of that day by the device's clock, and any other moment as it is.
 */
export function toldDay(told: unknown): number | undefined {
  const time = timeOf(told);
  if (!time || time % 86_400 !== 0) return time || undefined;
  const day = new Date(time * 1000);
  return midnight(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate()) + 43_200;
}
