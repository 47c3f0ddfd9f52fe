/** The panels that edit the configuration of a feeder: their fields, and how the feeder writes them. */
import { getApiConfig, setApiConfig } from '../../../areas/feeders/feeder-commands';
import type { Conversion, SettingField } from '../../../controls/settings/setting-field';
import type { Feeder } from '../../../core/store/device-records';
import type { Command } from '../../../core/transport/ask';
import type { FeederAddress } from '../../../core/transport/protocol';
import { numberOf, type UnknownRecord } from '../../../core/values';

/** By parameter, as the feeder counts. */
export type ConfigValues = Readonly<Record<string, number>>;
type Field = SettingField<ConfigValues>;

export interface ConfigPanel {
  readonly fields: readonly Field[];
  /** In the order in which the feeder is to get them. */
  readonly parameters: readonly string[];
}

/** Feeders count in millilitres. The field shows tenths of a litre, and stores only what is typed. */
const inLitres: Conversion = {
  shown: (stored) => Math.trunc((numberOf(stored) ?? NaN) / 100) / 10,
  stored: (litres) => Math.round(litres * 1000),
};
const litres = {
  kind: 'float',
  min: 4,
  max: 20,
  digits: 1,
  unit: 'unit_l',
  measure: inLitres,
} as const;

export const amountAlert: ConfigPanel = {
  fields: [
    {
      name: 'alarm_amount_restrictiv',
      label: 'api_config_alarm_amount_restrictiv',
      kind: 'integer',
      min: 10,
      max: 75,
      unit: 'percent',
    },
    { name: 'alarm_amount_adlib_start', label: 'api_config_alarm_amount_adlib_start', ...litres },
    { name: 'alarm_amount_adlib', label: 'api_config_alarm_amount_adlib', ...litres },
  ],
  parameters: ['alarm_amount_restrictiv', 'alarm_amount_adlib_start', 'alarm_amount_adlib'],
};

/** An alarm with its switch. */
const alarm = (
  name: string,
  { label, ...limits }: Pick<Field & { kind: 'integer' }, 'label' | 'min' | 'max' | 'unit'>,
): Field => ({
  name: `${name}_enabled`,
  label,
  kind: 'switch',
  beside: [{ name, label, kind: 'integer', ...limits }],
});

export const behaviorAlert: ConfigPanel = {
  fields: [
    alarm('alarm_last_visit', { label: 'lastvisit', min: 2, max: 36, unit: 'h' }),
    alarm('alarm_speed', { label: 'consumption_speed', min: 10, max: 100, unit: 'percent' }),
    alarm('alarm_brk', { label: 'count_visits', min: 1, max: 20 }),
  ],
  parameters: ['alarm_speed', 'alarm_last_visit', 'alarm_brk'].flatMap((name) => [
    name,
    `${name}_enabled`,
  ]),
};

export const calfManagement: ConfigPanel = {
  fields: [
    { name: 'show_iso', label: 'display_iso_number', kind: 'tick' },
    {
      name: 'detach_calf_when_not_feeded',
      label: 'detach_calf_when_not_feeded',
      kind: 'integer',
      min: 2,
      max: 10,
      unit: 'unit_d',
    },
  ],
  parameters: ['show_iso', 'detach_calf_when_not_feeded'],
};

const fieldsOf = ({ fields }: ConfigPanel) =>
  fields.flatMap((field) => [field, ...(field.beside ?? [])]);

export const isSwitch = ({ kind }: Field) => kind === 'switch' || kind === 'tick';

/** What feeders write is a number or a text. */
function read(field: Field, data: UnknownRecord): number {
  const stored = numberOf(data[`api_config_${field.name}`]);
  // No limit is 0: a feeder that has none says so. A switch that is off is 0 too.
  if (stored === undefined || (stored === 0 && !isSwitch(field))) {
    throw new Error(`The feeder does not know ${field.name}.`);
  }
  return Math.trunc(stored);
}

/** A panel stays with its entries while its feeder is silent, and asks it nothing. */
export const isConnected = ({ last_state }: Feeder) => last_state === 'ONLINE';

/** All values of a panel, or no answer. */
export function getPanel(feeder: FeederAddress, panel: ConfigPanel): Command<ConfigValues> {
  const { message, isDone } = getApiConfig(feeder);
  return {
    message,
    isDone,
    read: (data) =>
      Object.fromEntries(
        fieldsOf(panel).map((field) => [field.name, read(field, data as UnknownRecord)]),
      ),
  };
}

/** One command for each of these values, in their order. */
export function setPanel(
  feeder: FeederAddress,
  panel: ConfigPanel,
  values: ConfigValues,
): Command[] {
  return panel.parameters.flatMap((name) => {
    const value = values[name];
    return value === undefined ? [] : setApiConfig(feeder, name, value);
  });
}
