/** The moment, in Unix seconds, at which a clock on the wall shows this time on a day of the device. */
export function timeOnDay(day_start: number, hours: number, minutes: number): number {
  const day = new Date(day_start * 1000);
  // Not so many hours after midnight: clocks may be changed meanwhile.
  return Math.floor(day.setHours(hours, minutes, 0, 0) / 1000);
}
