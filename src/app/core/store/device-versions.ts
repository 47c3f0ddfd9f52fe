/** Interface versions decide what a feeder can be asked and how its answers count. */
import { intOf } from '../values';

/** 100.0.0 stands for no upper limit. */
export const noLimit = 100_000_000;

/** Whether a version lies between two others, all as numbers or as nine digits. */
export function isVersion(value: unknown, min: unknown, max: unknown): boolean {
  const version = intOf(value) ?? 0;
  return (intOf(min) ?? 0) <= version && version <= (intOf(max) ?? 0);
}

/** Since 1.6.0 a feeder lets its calves be changed from outside. */
export const takesChanges = (feeder: { packet_version?: unknown } | undefined): boolean =>
  isVersion(feeder?.packet_version, 1_006_000, noLimit);
