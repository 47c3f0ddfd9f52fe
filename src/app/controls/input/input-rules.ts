/**
 * What an entry is worth. `check` judges a text and never changes it: what a record says stays as it
 * is. `accept` also repairs what was just typed: what cannot belong there goes, what further typing
 * can put right stays.
 */
import type { LabelKey } from '../../core/format/label-keys';
import { isMailAddress } from './mail-address';

/** "digits" is a number that keeps its zeros, such as an ear tag's. */
export type InputType =
  'text' | 'password' | 'ascii_text' | 'digits' | 'mail' | 'integer' | 'float' | 'ip';

export interface InputOptions {
  /** A text longer than its most characters is cut. */
  slice_on_length?: boolean;
}

export interface InputRules extends InputOptions {
  type: InputType;
  /** Bounds of a number, or of the length of a text. */
  min?: number;
  max?: number;
  /** Most decimals of a "float". */
  digits?: number;
  /** Written after the bounds in messages. */
  unit?: string;
  /** Integers that are only warned about. */
  forbidden_numbers?: readonly number[];
  /** A "float" is 0 or lies between these two. */
  display_allowed_range?: readonly [number, number] | false;
  ignore_empty_ip?: boolean;
  /** Whether a text may be left empty although it has a shortest length. */
  may_be_empty?: boolean;
}

/** An entry can be used when neither error is set; the warnings tell of a repair. */
export interface InputResult {
  /** A number for "integer" and "float", not-a-number when there is none. */
  value: string | number;
  error_length: boolean;
  error_validation: boolean;
  warning_length: boolean;
  warning_validation: boolean;
}

/** A message: its label key and the values that fill it. */
export interface Problem {
  style: 'error' | 'warning';
  label: readonly [LabelKey, ...unknown[]];
}

export const isNumeric = (type: InputType) => type === 'integer' || type === 'float';

function numberOf(text: string): number {
  return /^-?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text.trim()) ? Number(text) : Number.NaN;
}

function isAllowedNumber(value: number, rules: InputRules): boolean {
  const { type, min = -Infinity, max = Infinity, display_allowed_range: range } = rules;
  if (!(value >= min && value <= max)) return false;
  if (type === 'integer') return Number.isInteger(value);
  return !range || value === 0 || (value >= range[0] && value <= range[1]);
}

function isAllowedLength(length: number, { min = 0, max = Infinity, may_be_empty }: InputRules) {
  return length <= max && (length >= min || (length === 0 && Boolean(may_be_empty)));
}

function isWellFormed(text: string, { type, ignore_empty_ip }: InputRules): boolean {
  if (type === 'mail') return isMailAddress(text);
  if (type === 'ascii_text') return /^\p{ASCII}*$/u.test(text);
  if (type !== 'ip') return true;
  const parts = text.split('.');
  return text === ''
    ? Boolean(ignore_empty_ip)
    : parts.length === 4 && parts.every((part) => /^\d+$/.test(part) && Number(part) <= 255);
}

export function check(text: string, rules: InputRules): InputResult {
  const { type, forbidden_numbers = [] } = rules;
  const value = isNumeric(type) ? numberOf(text) : text;
  const isAllowed =
    typeof value === 'number'
      ? isAllowedNumber(value, rules)
      : type === 'ip' || isAllowedLength(value.length, rules);
  return {
    value,
    error_length: !isAllowed,
    error_validation: !isWellFormed(text, rules),
    warning_length: isAllowed && type === 'integer' && forbidden_numbers.includes(Number(value)),
    warning_validation: false,
  };
}

/** A text after its repair, with the marks that the repair sets. */
type Repaired = { text: string } & Partial<InputResult>;

function repairNumber(typed: string, rules: InputRules): Repaired {
  const { type, min = -Infinity, max = Infinity } = rules;
  const digits = type === 'integer' ? 0 : rules.digits;
  // Many keypads have a comma only. Zeros in front fall away, so that a field can be typed over.
  const meant = typed
    .replaceAll(',', '.')
    .replace(/[–−]/g, '-')
    .replace(min >= 0 ? /^[+-]+/ : /^\++/, '')
    .replace(/^(-?)0+(?=\d)/, '$1');
  const decimals = digits === 0 ? '' : `(\\.\\d{0,${digits ?? ''}})?`;
  const shape = new RegExp(`^${min < 0 ? '-?' : ''}\\d*${decimals}`);
  // A stray letter falls out. Behind any other sign begins something else: 3-4 is not 34.
  let [text = ''] = shape.exec(meant.replace(/[\p{L}\s]/gu, '')) ?? [];
  // More digits only lead further away from zero.
  while (text.startsWith('-') ? numberOf(text) < min : numberOf(text) > max) {
    text = text.slice(0, -1);
  }
  return text === meant ? { text } : { text, warning_length: true };
}

function repairAddress(typed: string): Repaired {
  const meant = typed.replaceAll(',', '.');
  const text = meant.replace(/[^\d.]/g, '');
  return text === meant ? { text } : { text, warning_validation: true };
}

function repairText(typed: string, { type, max, slice_on_length = true }: InputRules): Repaired {
  const legible = type === 'ascii_text' ? typed.replace(/\P{ASCII}/gu, '') : typed;
  const text = slice_on_length ? legible.slice(0, max) : legible;
  return {
    text,
    ...(legible !== typed && { error_validation: true }),
    // Whoever typed or pasted more has to see that the end is missing.
    ...(text !== legible && { error_length: true, warning_length: true }),
  };
}

/** A key that does not fit is refused whole: a digit too many must not push out the last one. */
function refuseOthers(typed: string, { max = Infinity }: InputRules, before: string): Repaired {
  return { text: /^\d*$/.test(typed) && typed.length <= max ? typed : before };
}

const repairs: Partial<Record<InputType, typeof refuseOthers>> = {
  integer: repairNumber,
  float: repairNumber,
  ip: repairAddress,
  digits: refuseOthers,
};

/** `before` is what the field held until now. */
export function accept(
  typed: string,
  rules: InputRules,
  before = '',
): { text: string; result: InputResult } {
  const { text, ...marks } = (repairs[rules.type] ?? repairText)(typed, rules, before);
  return { text, result: { ...check(text, rules), ...marks } };
}

function boundsLabel(value: string | number, rules: InputRules): Problem['label'] {
  const { type, min, max, forbidden_numbers: forbidden = [], display_allowed_range: range } = rules;
  const unit = rules.unit ? `\u00a0${rules.unit}` : '';
  if (isNumeric(type)) {
    if (forbidden.includes(Number(value))) return ['forbidden_numbers', forbidden.join(', ')];
    if (range) return ['value_must_be_zero_or_inbetween', ...range];
    if (min === undefined || max === undefined) return ['enter_number'];
    return [type === 'integer' ? 'only_integer' : 'only_values', min, unit, max, unit];
  }
  if (max === undefined) return ['entry_too_short', min];
  return [tooLong[type] ?? 'entry_too_long', min ?? 0, max];
}

const tooLong: Partial<Record<InputType, LabelKey>> = {
  password: 'password_too_long',
  ascii_text: 'limit_input',
};

const malformed: Partial<Record<InputType, LabelKey>> = {
  ascii_text: 'ascii_error_lbl',
  ip: 'enter_valid_ip',
  mail: 'mail_valid',
};

/** What to tell about a result; nothing when it is clean or only lost characters of an address. */
export function problemOf(result: InputResult, rules: InputRules): Problem | undefined {
  if (result.error_length) return { style: 'error', label: boundsLabel(result.value, rules) };
  const key = malformed[rules.type];
  if (result.error_validation && key) return { style: 'error', label: [key] };
  if (result.warning_length) return { style: 'warning', label: boundsLabel(result.value, rules) };
  return undefined;
}
