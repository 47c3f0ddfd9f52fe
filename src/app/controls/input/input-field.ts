import {
  afterNextRender,
  computed,
  Directive,
  effect,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { IconName } from '../icon/icons';
import {
  accept,
  check,
  isNumeric,
  problemOf,
  type InputResult,
  type InputRules,
  type InputType,
} from './input-rules';

/** A message that the page itself shows at a field. One without text and style closes it. */
export interface CustomPopover {
  text?: string;
  style?: Message['style'];
  /** Milliseconds; without it an error stays until the entry is right. */
  display_timeout?: number;
}

interface Message {
  style: 'error' | 'warning';
  text: string;
}

/** What the next keystroke may mend is not told before typing rests for this long. */
const messageDelay = 250;
const warningTime = 3000;
/** Whoever pauses for longer has seen what the field left of his number, and types on from there. */
const longestPause = 1500;

let count = 0;

function keypadOf(type: InputType, min = 0): string {
  if (type === 'mail') return 'email';
  if (type === 'ip') return 'decimal';
  // The number pads of phones have no minus.
  if (!isNumeric(type) || min < 0) return 'text';
  return type === 'float' ? 'decimal' : 'numeric';
}

/**
 * What both text fields share: their look, their messages and what happens while somebody types.
 * A value that the page hands back never changes a text before its typing has ended.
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
  /** Text above the field. A field without one stands in a label or has a placeholder. */
  readonly label = input<string>();
  /** For fields that are read and checked with their form. */
  readonly name = input<string>();
  readonly required = input(false);
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly autocomplete = input<string>();
  readonly popover_as_text = input(false);
  readonly popover_placement = input<'top' | 'right' | 'bottom'>('bottom');
  readonly popover_bottom_on_small_screen = input(false);
  readonly custom_popover = input<CustomPopover | null>();
  readonly icon = input<IconName>();
  readonly show_search = input(false);
  /** Underlined, with `placeholder_mat` (a text or a label key) as the label inside. */
  readonly mat = input(false);
  readonly placeholder_mat = input<string>();
  readonly mat_icon = input<IconName>();
  /** Offers to empty the field. */
  readonly times = input(false);

  readonly output = output<InputResult>();
  readonly focus_in = output();
  readonly focus_out = output<FocusEvent>();

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);

  protected readonly id = `input-${++count}`;
  /** Absent until there is a value. */
  protected readonly text = signal<string | undefined>(undefined);
  protected readonly message = signal<Message | undefined>(undefined);
  /** The popover is put away: only the frame tells of the error until somebody comes to the field. */
  protected readonly isAside = signal(false);
  /** Somebody is in the middle of an entry. It ends with Enter or with leaving the field. */
  protected isTyping = false;
  protected isShown = false;
  protected abstract readonly mayBeEmpty: boolean;
  private reported?: InputResult;
  private messageTimer?: ReturnType<typeof setTimeout>;
  private asideTimer?: ReturnType<typeof setTimeout>;
  /** The end of a number that was typed but cannot stand there, and when. */
  private refused = { text: '', time: 0 };

  protected readonly innerLabel = computed(() => {
    const label = this.mat() && this.placeholder_mat();
    return label && (this.converters.getSpecialLabel(label) || label);
  });
  protected readonly leadingIcon = computed(
    () => this.mat_icon() ?? (this.show_search() ? 'search' : this.icon()),
  );
  /** On a small window a popover would hide the next field; there the message makes its own room. */
  protected readonly isInline = computed(
    () =>
      this.popover_as_text() ||
      (this.popover_bottom_on_small_screen() && this.config.isMobileSize()),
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
    may_be_empty: this.mayBeEmpty,
  }));

  constructor() {
    afterNextRender(() => (this.isShown = true));
    effect(() => {
      const custom = this.custom_popover();
      if (!custom) return;
      const { text, style, display_timeout } = custom;
      this.tell(text && style ? { text, style } : undefined, display_timeout);
    });
  }

  /** Shows the page's value as it is. */
  protected take(): void {
    const value = this.input();
    this.text.set(value === null || Number.isNaN(value) ? undefined : value?.toString());
  }

  /** Judges the text on show. */
  protected validate(): void {
    this.conclude(check(this.text() ?? '', this.rules()));
  }

  /** The page hands back what it heard last: no news, and no reason to take a message away. */
  protected isEcho(): boolean {
    return this.reported !== undefined && String(this.input()) === String(this.reported.value);
  }

  protected report(result: InputResult): void {
    this.reported = result;
    this.output.emit(result);
  }

  protected change(field: HTMLInputElement): void {
    const { value, selectionStart } = field;
    const typed = this.withRefused(value);
    const { text, result } = accept(typed, this.rules());
    const isCut = isNumeric(this.type()) && text !== '' && typed.startsWith(text);
    this.refused = { text: isCut ? typed.slice(text.length) : '', time: Date.now() };
    if (text !== value) {
      field.value = text;
      // What is missing went from the end, or from before the caret.
      const missing = value.startsWith(text) ? 0 : value.length - text.length;
      const caret = (selectionStart ?? value.length) - missing;
      field.setSelectionRange(caret, caret);
    }
    this.isTyping = true;
    this.text.set(text);
    this.conclude(result);
  }

  protected clear(field: HTMLInputElement): void {
    field.value = '';
    field.focus();
    this.change(field);
  }

  /** Whoever comes to a wrong entry is told what is wrong with it. */
  protected enter(): void {
    const text = this.text();
    const isWrong = text && problemOf(check(text, this.rules()), this.rules());
    if (isWrong || this.message()) this.validate();
    this.focus_in.emit();
  }

  protected leave(event: FocusEvent): void {
    this.isTyping = false;
    // A popover lies over the fields around it. Whoever went on to one of them wants to see it.
    if (event.relatedTarget) {
      this.asideTimer = setTimeout(() => this.isAside.set(true), warningTime);
    }
    this.focus_out.emit(event);
    // The page may have put another text into the field.
    const { value } = event.target as HTMLInputElement;
    if (value !== (this.text() ?? '')) this.text.set(value);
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

  private conclude(result: InputResult): void {
    this.report(result);
    const problem = problemOf(result, this.rules());
    // A page does not open with popovers, nor with complaints about what is still to be filled in.
    const isEarly = !this.isShown && !(this.popover_as_text() && this.text());
    if (!problem || isEarly) this.tell();
    else this.tell({ ...problem, text: this.converters.getExtLabelByList(problem.label) });
  }

  private tell(message?: Message, time?: number): void {
    clearTimeout(this.messageTimer);
    clearTimeout(this.asideTimer);
    this.isAside.set(false);
    if (!message) {
      this.message.set(undefined);
      return;
    }
    this.messageTimer = setTimeout(() => {
      this.message.set(message);
      const end = time ?? (message.style === 'warning' && !this.isInline() ? warningTime : 0);
      if (end) this.messageTimer = setTimeout(() => this.message.set(undefined), end);
    }, messageDelay);
  }
}
