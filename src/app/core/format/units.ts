/** Converts between the units that the server stores values in and those that the farm chose. */
import type { Settings, UnitTable } from '../store/records';
import { intOf, textOf } from '../values';

/** Weight, volume, temperature, small weight, speed and small volume as stored. */
const baseUnits: ReadonlySet<unknown> = new Set([1, 9, 13, 15, 20, 24]);
const kilogram = 1;
const fahrenheit = 11;
const gram = 15;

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
  else if (baseUnits.has(from)) {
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
