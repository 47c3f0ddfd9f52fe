import {
  afterNextRender,
  computed,
  DestroyRef,
  Directive,
  effect,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { FieldFaults } from '../../core/editing/field-faults';
import { Converters } from '../../core/format/converters';
import { labelKey } from '../../core/format/label-keys';
import type { IconName } from '../icon/icons';
import {
  accept,
  check,
  isNumeric,
  problemOf,
  type InputOptions,
  type InputResult,
  type InputRules,
  type InputType,
  type Problem,
} from './input-rules';

/** A message that the page itself shows at a field. One without text and style closes it. */
export interface CustomPopover {
  text?: string;
  style?: Message['style'];
  /** Milliseconds; without it the message stays until the entry changes. */
  display_timeout?: number;
}

interface Message {
  style: 'error' | 'warning';
  text: string;
}

/** What the next keystroke may mend is not told before typing rests for this long. */
const messageDelay = 250;
/** Whoever pauses for longer has seen what the field left of his number, and types on from there. */
const longestPause = 1500;

let count = 0;

function keypadOf(type: InputType, min = 0): string {
  if (type === 'mail') return 'email';
  if (type === 'ip') return 'decimal';
  if (type === 'digits') return 'numeric';
  // The number pads of phones have no minus.
  if (!isNumeric(type) || min < 0) return 'text';
  return type === 'float' ? 'decimal' : 'numeric';
}

/** Characters of the longest number that the field takes. */
function lengthOf({ type, min, max, digits }: InputRules): number | undefined {
  if (!isNumeric(type) || min === undefined || max === undefined) return undefined;
  const whole = Math.max(...[min, max].map((bound) => String(Math.trunc(bound)).length));
  return whole + (type === 'float' && digits !== 0 ? 1 + (digits ?? 2) : 0);
}

/**
 * What both text fields share: their look, their messages and what happens while somebody types.
 * A value that merely comes back from the page never changes a text before its typing has ended.
 */
@Directive()
export abstract class InputField {
  /** The page's value. Each field has its own way of taking it. */
  readonly input = input<string | number | null>();
  readonly type = input<InputType>('text');
  readonly min = input<number>();
  readonly max = input<number>();
  readonly digits = input<number>();
  readonly unit = input<string>();
  readonly forbidden_numbers = input<readonly number[]>();
  readonly display_allowed_range = input<readonly [number, number] | false>();
  readonly ignore_empty_ip = input(false);
  readonly options = input<InputOptions>({ slice_on_length: true });
  /** Text above the field. A field without one stands in a label or has a placeholder. */
  readonly label = input<string>();
  /** Something else on the page says it already: the label is for readers of the screen. */
  readonly hides_label = input(false);
  /** For fields that are read and checked with their form. */
  readonly name = input<string>();
  readonly required = input(false);
  /** A name that exists already, letter by letter: phones would correct it, or begin it in capitals. */
  readonly verbatim = input(false);
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly autocomplete = input<string>();
  readonly custom_popover = input<CustomPopover | null>();
  /** Also tells what is wrong with the starting value. */
  readonly popover_as_text = input(false);
  readonly icon = input<IconName>();
  readonly image = input<IconName>();
  readonly mat_icon = input<IconName>();
  readonly show_search = input(false);
  /** The label above the field, as a text or a label key. */
  readonly placeholder_mat = input<string>();
  /** Offers to empty the field. */
  readonly times = input(false);

  readonly output = output<InputResult>();
  readonly focus_in = output();
  readonly focus_out = output<FocusEvent>();

  // Pages name these for fields that looked otherwise or told messages beside them.
  readonly mat = input<boolean>();
  readonly popover_placement = input<string>();
  readonly popover_bottom_on_small_screen = input<boolean>();
  readonly allowed_numbers = input<readonly number[]>();

  protected readonly converters = inject(Converters);
  /** Of the form, where it has them. */
  private readonly faults = inject(FieldFaults, { optional: true });

  protected readonly id = `input-${++count}`;
  /** Absent until there is a value. Decimals stand behind a point here. */
  protected readonly text = signal<string | undefined>(undefined);
  protected readonly shownText = computed(() => this.write(this.text() ?? ''));
  /** What the field and what the page has to say; the page goes first. */
  private readonly ownMessage = signal<Message | undefined>(undefined);
  private readonly pageMessage = signal<Message | undefined>(undefined);
  protected readonly message = computed(() => this.pageMessage() ?? this.ownMessage());
  protected readonly isLegible = signal(false);
  /** Somebody is in the middle of an entry. It ends with Enter or with leaving the field. */
  protected isTyping = false;
  /** Of the field when the entry began. */
  private valueBefore?: InputResult['value'];
  protected isShown = false;
  protected abstract readonly mayBeEmpty: boolean;
  private reported?: InputResult;
  private messageTimer?: ReturnType<typeof setTimeout>;
  private pageTimer?: ReturnType<typeof setTimeout>;
  /** The end of a number that was typed but cannot stand there, and when it began. */
  private refused = { text: '', time: 0 };
  /** What a repair left of an entry. The message about it stays as long as it does. */
  private remainder?: string;

  protected readonly shownLabel = computed(() => {
    const key = this.placeholder_mat();
    return this.label() ?? (key && (this.converters.getSpecialLabel(labelKey(key)) || key));
  });
  protected readonly leadingIcon = computed(
    () => this.mat_icon() ?? (this.show_search() ? 'search' : (this.icon() ?? this.image())),
  );
  protected readonly keypad = computed(() => keypadOf(this.type(), this.min()));

  private readonly rules = computed<InputRules>(() => ({
    type: this.type(),
    min: this.min(),
    max: this.max(),
    digits: this.digits(),
    unit: this.unit(),
    forbidden_numbers: this.forbidden_numbers(),
    display_allowed_range: this.display_allowed_range(),
    ignore_empty_ip: this.ignore_empty_ip(),
    slice_on_length: Boolean(this.options().slice_on_length),
    may_be_empty: this.mayBeEmpty,
  }));
  protected readonly length = computed(() => {
    const length = lengthOf(this.rules());
    return length && Math.max(length, this.placeholder().length, 4);
  });

  constructor() {
    afterNextRender(() => (this.isShown = true));
    inject(DestroyRef).onDestroy(() => this.faults?.tell(this));
    effect(() => {
      const custom = this.custom_popover();
      if (!custom) return;
      const { text, style, display_timeout } = custom;
      clearTimeout(this.pageTimer);
      this.pageMessage.set(text && style ? { text, style } : undefined);
      if (display_timeout) {
        this.pageTimer = setTimeout(() => this.pageMessage.set(undefined), display_timeout);
      }
    });
  }

  /** Shows the page's value as it is. */
  protected take(): void {
    const value = this.input();
    const text = value === null || Number.isNaN(value) ? undefined : value?.toString();
    if (text !== this.text()) this.pageMessage.set(undefined);
    this.text.set(text);
    this.remainder = undefined;
    // What somebody typed here is gone, and a record may hold what nobody could enter now.
    this.faults?.tell(this);
  }

  /** Judges the text on show. What a repair left of an entry is right now, but nobody typed it. */
  protected validate(): void {
    const text = this.text() ?? '';
    const result = check(text, this.rules());
    const problem = problemOf(result, this.rules());
    this.report(result);
    if (problem || text !== this.remainder) this.tell(problem);
  }

  /** The page hands back what it heard last: no news, and no reason to take a message away. */
  protected isEcho(): boolean {
    return this.reported !== undefined && String(this.input()) === String(this.reported.value);
  }

  /** Typed again as it stood, a value is no entry. */
  protected isRepeated(): boolean {
    return this.isTyping && Object.is(this.reported?.value, this.valueBefore);
  }

  protected report(result: InputResult): void {
    this.reported = result;
    this.output.emit(result);
  }

  protected change(field: HTMLInputElement): void {
    const { value, selectionStart } = field;
    const entry = this.read(value);
    const typed = this.withRefused(entry);
    const { text, result } = accept(typed, this.rules(), this.text());
    const isCut = isNumeric(this.type()) && text !== '' && typed.startsWith(text);
    this.refused = {
      text: isCut ? typed.slice(text.length) : '',
      // A further swallowed key does not begin the pause anew: it would leave the field deaf.
      time: typed === entry ? Date.now() : this.refused.time,
    };
    const shown = this.write(text);
    if (shown !== value) {
      field.value = shown;
      // What is missing went from the end, or from before the caret.
      const missing = value.startsWith(shown) ? 0 : value.length - shown.length;
      const caret = (selectionStart ?? value.length) - missing;
      field.setSelectionRange(caret, caret);
    }
    if (!this.isTyping) this.valueBefore = this.reported?.value;
    this.isTyping = true;
    if (text !== this.text()) this.pageMessage.set(undefined);
    this.text.set(text);
    this.remainder = text === typed ? undefined : text;
    const problem = problemOf(result, this.rules());
    // A number that had to be cut back is not the one that was meant, unless it only lost decimals.
    const isRounded = /^-?\d*\.\d+$/.test(text) && /^\d+$/.test(typed.replace(text, ''));
    const isCutOff = problem && text !== typed && !isRounded;
    const isFault = problem?.style === 'error' || isCutOff;
    this.faults?.tell(this, isFault ? this.nameOf(problem) : undefined);
    this.report(result);
    this.tell(problem);
  }

  protected clear(field: HTMLInputElement): void {
    field.value = '';
    field.focus();
    this.change(field);
  }

  /** A press on the icon or the unit means the field. */
  protected aim(event: Event, field: HTMLInputElement): void {
    if (event.target === field || (event.target as Element).closest('button')) return;
    event.preventDefault();
    field.focus();
  }

  /** Whoever comes to a wrong entry is told what is wrong with it. */
  protected enter(): void {
    const text = this.text();
    if (text && !this.message() && problemOf(check(text, this.rules()), this.rules())) {
      this.validate();
    }
    this.focus_in.emit();
  }

  protected endEntry(): void {
    this.isTyping = false;
  }

  protected leave(event: FocusEvent): void {
    this.focus_out.emit(event);
    // The page may have put another text into the field.
    const { value } = event.target as HTMLInputElement;
    if (value !== this.shownText()) this.text.set(this.read(value));
    this.endEntry();
  }

  /** Decimals stand as the language writes them. */
  private write(text: string): string {
    return this.type() === 'float' ? this.converters.writeDecimals(text) : text;
  }

  private read(text: string): string {
    return isNumeric(this.type()) ? text.replaceAll(',', '.') : text;
  }

  /**
   * The whole number as it was typed. Else 12.7 would become 127 in a field for integers, and 250 the
   * 20 that a field up to 20 makes of it digit by digit.
   */
  private withRefused(value: string): string {
    const shown = this.text() ?? '';
    const { text, time } = this.refused;
    const isLonger = value.startsWith(shown) && value.length > shown.length;
    return isLonger && Date.now() - time < longestPause
      ? shown + text + value.slice(shown.length)
      : value;
  }

  private tell(problem?: Problem): void {
    clearTimeout(this.messageTimer);
    // A page does not open with complaints about what is still to be filled in.
    const isEarly = !this.isShown && !(this.popover_as_text() && this.text());
    if (!problem || isEarly) {
      this.ownMessage.set(undefined);
      return;
    }
    const message = { style: problem.style, text: this.describe(problem) };
    this.messageTimer = setTimeout(() => this.ownMessage.set(message), messageDelay);
  }

  private describe({ label: [key, ...values] }: Problem): string {
    const written = values.map((value) =>
      typeof value === 'number' ? this.converters.writeDecimals(value) : value,
    );
    return this.converters.getExtLabelByList([key, ...written]);
  }

  /** For a button that stands far from the field. */
  private nameOf(problem: Problem): string {
    const name = this.shownLabel() || this.placeholder();
    return [name, this.describe(problem)].filter(Boolean).join(': ');
  }
}
