/** The half hours of the first feeders, which tell each visit of each calf instead. */
import type { CalfHistory, HistoryVisit } from '../../../../core/store/records';
import type { HalfHour, HalfHours } from '../../../../areas/feeders/half-hours';

const halfHour = 1800;
const daySeconds = 86_400;

/** Nothing drunk, though the calf had a right: it was there and did not want to, or could not. */
function sumOf({ consumed, time_start, time_end, time_next_right }: Timed): HalfHour {
  if (consumed !== undefined) return { consumed };
  const seconds = time_end - time_start;
  const hadRight = time_next_right !== undefined && time_next_right < time_start;
  return hadRight ? { without_consum: seconds } : { without_credit: seconds };
}

type Timed = HistoryVisit & { time_start: number; time_end: number };
const isTimed = (visit: HistoryVisit): visit is Timed =>
  visit.time_start !== undefined && visit.time_end !== undefined;

/**
 * `midnight`: of today, as the farm's wall clock shows it, written as UTC; so are the times of visits.
 * Milk reaches the top once in four days, and so does time spent without milk.
 */
export function sumVisits(histories: readonly CalfHistory[], midnight: number): HalfHours[] {
  const days = [0, 1, 2, 3].map((day) => {
    const slots: Record<number, HalfHour> = {};
    for (const visit of histories.flatMap((history) => Object.values(history[day]?.visits ?? {}))) {
      if (!isTimed(visit)) continue;
      const since = visit.time_end - (midnight - day * daySeconds);
      const slot = Math.round(since / halfHour);
      if (slot < 0 || slot > 48) continue;
      // The last quarter of an hour has no place of its own.
      const sums = (slots[Math.min(slot, 47)] ??= {});
      for (const [kind, amount] of Object.entries(sumOf(visit)) as [keyof HalfHour, number][]) {
        sums[kind] = (sums[kind] ?? 0) + amount;
      }
    }
    return slots;
  });
  const all = days.flatMap((day) => Object.values(day));
  const most = (...kinds: (keyof HalfHour)[]) =>
    Math.max(0, ...all.flatMap((slot) => kinds.map((kind) => slot[kind] ?? 0)));
  const [milk, time] = [most('consumed'), most('without_consum', 'without_credit')];
  const share = (value = 0, of: number) => (of > 0 ? value / of : 0);
  return days.map((day) =>
    Object.fromEntries(
      Object.entries(day).map(([slot, { consumed, without_consum, without_credit }]) => [
        slot,
        {
          consumed: share(consumed, milk),
          without_consum: share(without_consum, time),
          without_credit: share(without_credit, time),
        },
      ]),
    ),
  );
}
