/** What the farm server has collected from the temperature sensors outside. */
import type { Command } from '../../core/transport/ask';
import { listOf, numberOf, recordOf, timeOf } from '../../core/values';

export const sensorNames = ['Sensor1', 'Sensor2', 'Sensor3', 'Sensor4', 'Sensor5'] as const;
export type SensorName = (typeof sensorNames)[number];

/** Degrees Celsius of the sensors that were heard then. */
export type SensorEntry = { timestamp: number } & { readonly [Name in SensorName]?: number };

/** 31 days. */
const shownTime = 2_678_400;

export const getSensorData = (): Command<SensorEntry[]> => ({
  message: { cmd: 'GET_SHELLY_SENSOR_DATA' },
  timed: () => {
    const now = Math.floor(Date.now() / 1000);
    return { data: { StartDate: now - shownTime, EndDate: now } };
  },
  read: (data) => inOrder(listOf(data).flatMap((entry) => readEntry(entry) ?? [])),
});

const inOrder = (entries: SensorEntry[]) => entries.sort((a, b) => a.timestamp - b.timestamp);

function readEntry(value: unknown): SensorEntry | undefined {
  const stored = recordOf(value);
  const timestamp = timeOf(stored['timestamp']);
  const values = sensorNames.map((name) => [name, numberOf(stored[name])] as const);
  return timestamp === undefined
    ? undefined
    : { timestamp, ...Object.fromEntries(values.filter(([, value]) => value !== undefined)) };
}

/**
 * The farm server tells 0 for a sensor that it has not heard. In its list such values are missing. Its
 * clock may begin in 1970 when it has been without power.
 */
export function withNews(entries: SensorEntry[], told: unknown): SensorEntry[] {
  const news = readEntry(told);
  const first = entries[0]?.timestamp ?? Infinity;
  if (!news || news.timestamp < first) return entries;
  const heard = Object.fromEntries(Object.entries(news).filter(([, value]) => value !== 0));
  const others = entries.filter(({ timestamp }) => timestamp !== news.timestamp);
  const known = entries.find(({ timestamp }) => timestamp === news.timestamp);
  return inOrder([...others, { ...known, ...heard, timestamp: news.timestamp }]);
}
