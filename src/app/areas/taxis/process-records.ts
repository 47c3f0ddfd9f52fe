/** What a milk taxi does, and the state in which it reports itself. */
import { intOf, isRecord, listOf, numberOf, recordOf, textOf, timeOf } from '../../core/values';
import { idOf } from '../boxes/box-records';

const processTypes = ['Fuettern', 'Heizen', 'Kuehlen', 'Reinigen', 'Pasteurisieren'] as const;
export type ProcessType = (typeof processTypes)[number];

/** A reading of the tank. */
export interface ProcessDataPoint {
  /** Unix seconds. */
  timestamp: number;
  /** Fill level in litres, by the taxi's pressure sensor. */
  pressure?: number;
  /** °C */
  pot_c?: number;
}

export interface TaxiProcess {
  process_id?: number | string;
  type?: ProcessType;
  /** Unix seconds. */
  start?: number;
  /** Seconds left at the moment `as_of`; "-" when the taxi cannot tell. */
  time_remaining?: number | '-';
  /** When this was told, in milliseconds. */
  as_of: number;
  /** When it will probably be over, by the farm's clock, in Unix seconds. */
  end?: number;
  /** Oldest first. */
  process_data: readonly ProcessDataPoint[];
}

export function readPoint(value: unknown): ProcessDataPoint | undefined {
  const { timestamp, pressure, pot_c } = recordOf(value);
  const time = timeOf(timestamp);
  return time === undefined
    ? undefined
    : { timestamp: time, pressure: numberOf(pressure), pot_c: numberOf(pot_c) };
}

export function readProcess(value: unknown, as_of: number): TaxiProcess | undefined {
  if (!isRecord(value)) return undefined;
  const { process_id, type } = value;
  const [start, left] = [timeOf(value['start']), intOf(value['time_remaining'])];
  const process_data = listOf(value['process_data']).flatMap((point) => readPoint(point) ?? []);
  const told = process_data.at(-1)?.timestamp ?? start;
  return {
    process_id: idOf(process_id),
    type: processTypes.find((known) => known === type),
    start,
    time_remaining: value['time_remaining'] === '-' ? '-' : left,
    as_of,
    end: told !== undefined && left !== undefined ? told + left : undefined,
    process_data,
  };
}

/** Seconds that a process still takes, counted down since the taxi has told them. */
export function remainingTime(
  { time_remaining, as_of }: TaxiProcess,
  now: number,
): number | '-' | undefined {
  if (typeof time_remaining !== 'number') return time_remaining;
  return Math.max(0, time_remaining - Math.floor(Math.max(0, now - as_of) / 1000));
}

/** Bits of the outputs. Some things hang on two of them. */
const outputs = {
  out_water_valve: 0x2001,
  out_warm_water: 0x6,
  out_mixer: 0x8,
  out_pump: 0x10,
  out_heater: 0x20,
  out_ventilation: 0x40,
  out_rfid: 0x80,
  out_light: 0x100,
  out_power: 0x200,
  out_elan: 0x800,
} as const;

/** What is switched on (not 0), and how the taxi is heard. */
export interface SwgetState extends Record<keyof typeof outputs, number> {
  /** Strength and quality of the radio link. */
  rssi?: number;
  lqi?: number;
  got_powersupply: boolean;
  /** Fill level in litres. */
  pressure?: number;
  /** °C. */
  pot_c?: number;
}

/** A report without outputs tells of the radio link alone. */
export function readSwget(value: unknown, known?: SwgetState): SwgetState | undefined {
  const { output, input, rssi, lqi, pressure, pot_c } = recordOf(value);
  const link = { rssi: numberOf(rssi), lqi: numberOf(lqi) };
  if (!textOf(output)?.startsWith('0x')) {
    return known && link.rssi !== undefined ? { ...known, ...link } : known;
  }
  const bits = Number.parseInt(String(output), 16) || 0;
  const states = Object.entries(outputs).map(([name, mask]) => [name, bits & mask]);
  return {
    ...(Object.fromEntries(states) as Record<keyof typeof outputs, number>),
    ...link,
    got_powersupply: input !== '0x00',
    pressure: numberOf(pressure),
    pot_c: numberOf(pot_c),
  };
}
