/** Days of the device's own calendar. Times are Unix seconds. */

export const midnight = (year: number, month: number, date: number) =>
  Math.floor(new Date(year, month, date).getTime() / 1000);

/** The midnight that begins the day so many days later. */
export function startOfDay(time: number, later = 0): number {
  const day = new Date(time * 1000);
  return midnight(day.getFullYear(), day.getMonth(), day.getDate() + later);
}
