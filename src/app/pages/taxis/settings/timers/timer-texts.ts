/** What can be chosen for a timer, and how that reads. */
import { workOf, type TaxiTimer } from '../../../../areas/taxis/taxi-timers';
import type { SelectItem } from '../../../../core/window/dialogs';
import type { Converters } from '../../../../core/format/converters';
import type { LabelKey } from '../../../../core/format/label-keys';
import { isFahrenheit } from '../../../../core/format/units';
import type { Settings } from '../../../../core/store/records';
import { isSet, numberOf, type UnknownRecord } from '../../../../core/values';

const states: readonly LabelKey[] = ['offb', 'start', 'end'];
const work = [0, 1, 2, 3] as const;

/** Only a taxi that knows how full it is can say how long it will need. */
const needsSensor = 2;
const needsMenu: readonly number[] = [1, 3];

type Words = Pick<Converters, 'getLabel'>;

export const stateText = (state: number, words: Words): string => {
  const label = states[state];
  return label ? words.getLabel(label) : '';
};

export const workText = (
  { process = -1 }: Pick<TaxiTimer, 'process'>,
  settings: Settings,
  words: Words,
): string => {
  const label = workOf(process, isFahrenheit(settings));
  return label ? words.getLabel(label) : '';
};

export const statesOf = (taxi: UnknownRecord, words: Words): SelectItem[] =>
  states.flatMap((_, key) =>
    key === needsSensor && !isSet(taxi['pressure_sensor'])
      ? []
      : { key, value: stateText(key, words) },
  );

export const worksOf = (taxi: UnknownRecord, settings: Settings, words: Words): SelectItem[] =>
  work.flatMap((key) =>
    needsMenu.includes(key) && !isSet(taxi['ext_menu'])
      ? []
      : { key, value: workText({ process: key }, settings, words) },
  );

/** Of what the milk is brought to, in the farm's unit. */
export const targetLimits = (taxi: UnknownRecord, settings: Settings): [number, number] =>
  isFahrenheit(settings)
    ? [59, numberOf(taxi['max_taxi_temp_f']) ?? 60]
    : [15, numberOf(taxi['max_taxi_temp_c']) ?? 16];
