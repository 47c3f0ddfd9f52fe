/**
 * What machines measure, as they store it and as the farm reads it. What is stored stays the truth:
 * only what somebody has typed is converted back.
 */
import type { Settings, UnitTable } from '../store/records';
import { numberOf } from '../values';
import { writeDecimals } from './numbers';
import { baseUnits, convertUnit, unitName, type UnitKind } from './units';

export interface FarmUnits {
  getSettings: () => Settings;
  getUnits: () => UnitTable;
}

interface Conversion {
  unit: () => string;
  /** Of the farm's unit. */
  decimals?: () => number | undefined;
  /** Without decimals named, each unit has its own. */
  toFarm: (stored: number, decimals?: number) => number | undefined;
  toMachine: (typed: number, decimals?: number) => number | undefined;
}

const noBreak = '\u00a0';

export class Measure {
  constructor(
    private readonly farm: FarmUnits,
    private readonly conversion: Conversion,
    private readonly decimals?: number,
  ) {}

  /** The same, always with so many decimals. */
  to(decimals: number): Measure {
    return new Measure(this.farm, this.conversion, decimals);
  }

  /** The same, with as many decimals as a value has, up to these. */
  upTo(most: number): Measure {
    const { toFarm } = this.conversion;
    return new Measure(this.farm, {
      ...this.conversion,
      decimals: () => most,
      toFarm: (stored, decimals = most) => toFarm(stored, decimals),
    });
  }

  /** Name of the farm's unit. */
  get unit(): string {
    return this.conversion.unit();
  }

  /** In the farm's unit; nothing for what is no number, and before the units are known. */
  shown(stored: unknown): number | undefined {
    const number = numberOf(stored);
    return number === undefined ? undefined : this.conversion.toFarm(number, this.decimals);
  }

  /** The highest value that can be typed without passing a stored limit. */
  atMost(limit: number): number | undefined {
    const steps = 10 ** (this.decimals ?? this.conversion.decimals?.() ?? 0);
    const exact = this.conversion.toFarm(limit, 9);
    // Factors have six digits, which may make a whole number a little less: 32 oz/qt are 31.99998.
    return exact === undefined ? undefined : Math.floor(exact * steps * (1 + 4e-6)) / steps;
  }

  /** As people read it, with its unit; empty where there is nothing to show. */
  text(stored: unknown): string {
    const value = this.shown(stored);
    if (value === undefined) return '';
    const number = this.decimals === undefined ? value : value.toFixed(this.decimals);
    return writeDecimals(number, this.farm.getSettings().language) + noBreak + this.unit;
  }

  /**
   * A value that `shown` gave, with all decimals of its unit: in a column they stand under each
   * other.
   */
  inColumn(value: number | undefined): string {
    if (value === undefined || Number.isNaN(value)) return '';
    const number = value.toFixed(this.decimals ?? this.conversion.decimals?.());
    return writeDecimals(number, this.farm.getSettings().language) + noBreak + this.unit;
  }

  /**
   * What to store for a value that somebody has typed. One that reads like what is there leaves
   * that as it is: 1250 ml, shown as 1.3 l, do not become 1300.
   */
  stored(typed: number, before?: number): number | undefined {
    if (before !== undefined && this.shown(before) === typed) return before;
    return this.conversion.toMachine(typed, this.decimals);
  }
}

/** `parts`: how many of what the machine counts make one base unit, as 1000 ml make a litre. */
function inUnits(farm: FarmUnits, kind: UnitKind, parts = 1): Conversion {
  const base = baseUnits[kind];
  const chosen = () => farm.getSettings()[kind];
  return {
    unit: () => unitName(chosen(), farm.getUnits(), farm.getSettings()),
    decimals: () => farm.getUnits()[chosen() ?? '']?.nachkomma,
    toFarm: (stored, decimals) =>
      numberOf(convertUnit(farm.getUnits(), base, chosen(), stored / parts, decimals)),
    toMachine(typed, decimals = 0) {
      const units = farm.getUnits();
      const most = Math.max(decimals, units[base]?.nachkomma ?? 0);
      return numberOf(convertUnit(units, chosen(), base, typed * parts, most));
    },
  };
}

/** Taxis take ml as whole numbers, and feeders grams and ml of what they add. Rounded once, at the end. */
const inWhole = (amount: Conversion): Conversion => ({
  ...amount,
  toMachine(typed) {
    const value = amount.toMachine(typed, 6);
    return value === undefined ? undefined : Math.round(value);
  },
});

/** Litres in other units of volume, by the number of the unit. */
const litres: Partial<Record<string, number>> = { 7: 3.78541, 19: 0.946353 };

/** What is in a litre, counted for the farm's unit of volume. */
function perLitre(farm: FarmUnits, kind: UnitKind): Conversion {
  const amount = inWhole(inUnits(farm, kind));
  const volume = () => litres[String(farm.getSettings().volume)] ?? 1;
  return {
    ...amount,
    unit: () => `${amount.unit()}/${inUnits(farm, 'volume').unit()}`,
    toFarm: (stored, decimals) => amount.toFarm(stored * volume(), decimals),
    toMachine: (typed) => amount.toMachine(typed / volume()),
  };
}

const share: Conversion = {
  unit: () => '%',
  // Without the digits that computers add to 100 - 64.1.
  toFarm: (stored, decimals = 6) => Number(stored.toFixed(decimals)),
  toMachine: (typed) => typed,
};

export function measuresOf(farm: FarmUnits) {
  const measure = (conversion: Conversion) => new Measure(farm, conversion);
  return {
    /** Stored in litres. */
    volume: measure(inUnits(farm, 'volume')),
    /** Stored in kilograms. */
    weight: measure(inUnits(farm, 'weight')),
    /** Daily gains and additives, stored in g. */
    smallWeight: measure(inWhole(inUnits(farm, 'smallweight'))),
    /** Additives, stored in ml. */
    smallVolume: measure(inWhole(inUnits(farm, 'smallvolume'))),
    /** Stored in ml a minute. */
    speed: measure(inUnits(farm, 'speed')),
    /** Stored in °C. */
    temperature: measure(inUnits(farm, 'temp')),
    /** Milk and water, stored in ml and read as litres. */
    milk: measure(inUnits(farm, 'volume', 1000)),
    /** What milk taxis dose, stored in ml and read as litres. */
    taxiMilk: measure(inWhole(inUnits(farm, 'volume', 1000))),
    /** Powder and concentrate, stored in g and read as kilograms. */
    feed: measure(inUnits(farm, 'weight', 1000)),
    /** Powder in each litre, stored in g. */
    smallWeightPerLitre: measure(perLitre(farm, 'smallweight')),
    /** Liquids in each litre, stored in ml. */
    smallVolumePerLitre: measure(perLitre(farm, 'smallvolume')),
    percent: measure(share),
  };
}

export type Measures = ReturnType<typeof measuresOf>;
