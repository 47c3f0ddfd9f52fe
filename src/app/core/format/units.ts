/** Converts between the units that the server stores values in and those that the farm chose. */
import type { Settings, UnitTable } from '../store/records';
import { intOf, textOf } from '../values';

/** In which the server stores its values, by the setting that names the farm's own unit. */
export const baseUnits = {
  weight: 1,
  volume: 9,
  temp: 13,
  smallweight: 15,
  speed: 20,
  smallvolume: 24,
} as const;
export type UnitKind = keyof typeof baseUnits;

const isBase: ReadonlySet<unknown> = new Set(Object.values(baseUnits));
const kilogram = 1;
const fahrenheit = 11;
const gram = 15;

export const isFahrenheit = ({ temp }: Settings): boolean => intOf(temp) === fahrenheit;

/** The server's factor of the gram is not to be relied on; it is counted from the kilogram. */
function factorOf(units: UnitTable, id: number | undefined): number {
  return id === gram ? 1000 : (units[String(id)]?.calc ?? NaN);
}

/**
 * Only a base unit given as a number is one: a choice of the farm may come as text, and is then
 * converted back towards the base unit.
 */
export function convertUnit(
  units: UnitTable,
  from: number | string | undefined,
  to: number | string | undefined,
  value: unknown,
  decimals?: number,
): string | undefined {
  const unit = units[to ?? ''];
  if (!unit || from === undefined || value === undefined || value === null) {
    return undefined;
  }
  const number = typeof value === 'string' ? Number.parseFloat(value) : Number(value);
  const source = intOf(from);
  const target = intOf(to);
  let result: number;
  if (source === target) result = number;
  else if (isBase.has(from)) {
    if (target === fahrenheit) result = number * 1.8 + 32;
    else if (source === gram && target === kilogram) result = number / 1000;
    else result = number * factorOf(units, target);
  } else if (source === fahrenheit) result = (number - 32) / 1.8;
  else result = number / factorOf(units, source);
  return result.toFixed(decimals ?? unit.nachkomma);
}

export function unitName(
  id: number | string | undefined,
  units: UnitTable,
  { translations }: Settings,
): string {
  if (id === undefined) return '';
  const key = units[id]?.einheiten_label ?? '';
  return textOf(translations?.[key]) ?? `${id} (n.t.)`;
}
