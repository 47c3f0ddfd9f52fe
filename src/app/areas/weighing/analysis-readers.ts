/** Reads what scales make of their weighings. Some write numbers as text, which must not be added so. */
import { toldDay } from '../../core/format/days';
import {
  isRecord,
  listOf,
  numberOf,
  recordOf,
  textOf,
  timeOf,
  type UnknownRecord,
} from '../../core/values';
import type {
  AnalysedCalf,
  AnalysedPeriod,
  Averages,
  Gain,
  WeighingAnalysis,
} from './weighing-records';

const readGain = (value: unknown): Gain => {
  const { time, weight, dwg } = recordOf(value);
  return { time: timeOf(time), weight: numberOf(weight), dwg: numberOf(dwg) };
};

/** By age in days. */
const readControl = <Value>(value: unknown, read: (day: unknown) => Value) =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([age, day]) => [age, read(day)]));

function readWeighing(value: unknown) {
  const { wNo, id, mac, time, weight, age } = recordOf(value);
  return {
    wNo: numberOf(wNo),
    id: textOf(id) ?? numberOf(id),
    mac: textOf(mac),
    time: timeOf(time),
    weight: numberOf(weight),
    age: numberOf(age),
  };
}

export function readAnalysedCalf({ birth, weighings, analyse }: UnknownRecord): AnalysedCalf {
  const { dwg_total, dwg_split, cluster, control } = recordOf(analyse);
  return {
    birth: toldDay(birth),
    weighings: listOf(weighings).map(readWeighing),
    analyse: {
      dwg_total: numberOf(dwg_total),
      dwg_split: listOf(dwg_split).map((split) =>
        Object.assign(readGain(split), { age: numberOf(recordOf(split)['age']) }),
      ),
      cluster: listOf(cluster).map(readGain),
      control: readControl(control, readGain),
    },
  };
}

function readAverages(value: unknown): Averages {
  const { weight_avg, dwg_avg, weight_cnt, dwg_cnt } = recordOf(value);
  return {
    weight_avg: numberOf(weight_avg),
    dwg_avg: numberOf(dwg_avg),
    weight_cnt: numberOf(weight_cnt),
    dwg_cnt: numberOf(dwg_cnt),
  };
}

function readPeriod(value: unknown): AnalysedPeriod {
  const { start, end, analyse, data } = recordOf(value);
  const { overview, dwg_total, cluster, control } = recordOf(analyse);
  const [{ cnt, min, max }, { avg, std }] = [recordOf(overview), recordOf(dwg_total)];
  return {
    start: timeOf(start),
    end: timeOf(end),
    analyse: {
      overview: { cnt: numberOf(cnt), min: numberOf(min), max: numberOf(max) },
      dwg_total: { avg: numberOf(avg), std: numberOf(std) },
      cluster: listOf(cluster).map(readAverages),
      control: readControl(control, readAverages),
    },
    data: {
      dwg_total: listOf(recordOf(data)['dwg_total']).flatMap((gain) => numberOf(gain) ?? []),
    },
  };
}

/** A busy scale may leave the months out. */
export function readAnalysis({ cluster, overview_absolute }: UnknownRecord): WeighingAnalysis {
  return {
    cluster: listOf(cluster).map((bounds) => {
      const [lower, upper] = listOf(bounds);
      return [numberOf(lower), numberOf(upper)];
    }),
    overview_absolute: isRecord(overview_absolute)
      ? Object.fromEntries(
          Object.entries(overview_absolute).map(([key, period]) => [key, readPeriod(period)]),
        )
      : undefined,
  };
}
