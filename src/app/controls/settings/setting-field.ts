/** What a panel of settings has, field by field, as data: `<app-setting-fields>` draws it. */
import type { SelectItem } from '../../core/window/dialogs';
import type { Words } from '../../core/editing/draft';
import type { Converters } from '../../core/format/converters';
import type { LabelKey, UnitKey } from '../../core/format/label-keys';
import { keyOf } from '../../core/store/tables';
import { numberOf } from '../../core/values';
import { isTicked } from '../toggle/toggle';

interface Place<Settings> {
  readonly name: keyof Settings & string;
  /** Of the row. A further field of the row may have a name of its own for readers of the screen. */
  readonly label: LabelKey;
  /** Instead of: while the record has it. */
  readonly isShown?: (settings: Settings) => boolean;
  /** It is only read. */
  readonly isLocked?: (settings: Settings) => boolean;
  /** Further fields in the same row, such as the limit that a switch turns on. */
  readonly beside?: readonly SettingField<Settings>[];
}

/** A number in another unit than it is stored; a `Measure` does. */
export interface Conversion {
  shown(stored: unknown): number | undefined;
  stored(typed: number, before?: number): number | undefined;
}

interface NumberField<Settings> extends Place<Settings> {
  readonly kind: 'integer' | 'float';
  readonly min: number;
  readonly max: number;
  readonly digits?: number;
  readonly unit?: UnitKey;
  readonly measure?: Conversion;
}

interface TextField<Settings> extends Place<Settings> {
  readonly kind: 'text' | 'password' | 'ip';
  readonly min?: number;
  readonly max?: number;
  readonly mayBeEmpty?: boolean;
}

interface SwitchField<Settings> extends Place<Settings> {
  readonly kind: 'tick' | 'switch';
  /** What is stored for off and for on: 0 and 1 when not given. */
  readonly states?: readonly [unknown, unknown];
}

interface ChoiceField<Settings> extends Place<Settings> {
  readonly kind: 'choice';
  /** The stored value is the key of one of them. */
  readonly offers: (settings: Settings) => readonly SelectItem[];
}

export type SettingField<Settings> =
  NumberField<Settings> | TextField<Settings> | SwitchField<Settings> | ChoiceField<Settings>;

/** Told below a field, such as what became of it in the last save. */
export interface FieldRemark {
  readonly kind: 'good' | 'warn' | 'bad';
  readonly text: string;
}

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== '';

export const isShown = <Settings>(field: SettingField<Settings>, settings: Settings): boolean =>
  field.isShown ? field.isShown(settings) : isGiven(settings[field.name]);

/** Machines write such states as numbers or as texts; without `states` all but 0 is on. */
export function isOn<Settings>({ states, name }: SwitchField<Settings>, settings: Settings) {
  return states ? String(settings[name]) === String(states[1]) : isTicked(settings[name]);
}

export const stateOf = <Settings>({ states = [0, 1] }: SwitchField<Settings>, isOn: boolean) =>
  states[isOn ? 1 : 0];

type Writer = Pick<Converters, 'getLabel' | 'writeDecimals'>;

/**
 * How the settings read, for whoever would overwrite those of somebody else. Switches are left out: two
 * people who turn one have turned it the same way.
 */
export const wordsOf = <Settings>(
  fields: readonly SettingField<Settings>[],
  settings: Settings,
  converters: Writer,
): Words =>
  fields.flatMap((field): Words => {
    const others = wordsOf(field.beside ?? [], settings, converters);
    if (field.kind === 'tick' || field.kind === 'switch') return others;
    return [[field.label, textOf(field, settings, converters)], ...others];
  });

function textOf<Settings>(
  field: SettingField<Settings>,
  settings: Settings,
  converters: Writer,
): string {
  const value = settings[field.name];
  if (field.kind === 'choice') {
    return field.offers(settings).find(({ key }) => String(key) === String(value))?.value ?? '';
  }
  if (field.kind !== 'integer' && field.kind !== 'float') return keyOf(value);
  const number = field.measure ? field.measure.shown(value) : numberOf(value);
  const unit = field.unit && converters.getLabel(field.unit);
  return [converters.writeDecimals(number ?? ''), unit].filter(Boolean).join('\u00a0');
}
