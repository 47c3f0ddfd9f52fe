/** The days that the calf tables show side by side. */

export interface DayColumn {
  /** A word for today and yesterday, Unix seconds for the days before. */
  name: string | number;
  /** Percent of the width of all days. */
  width?: number;
  old_width?: number;
  /** Hours marked below the day. */
  times?: number[];
}

/** `daysAgo` tells a moment of the day so many days ago. */
export function dayColumns(
  today: string,
  yesterday: string,
  daysAgo: (days: number) => number,
): DayColumn[] {
  return [
    ...[today, yesterday, daysAgo(2), daysAgo(3)].map((name) => {
      return { name, width: 25, old_width: 25, times: [6, 12, 18, 0] };
    }),
    { name: daysAgo(4) },
    { name: daysAgo(5) },
  ];
}
