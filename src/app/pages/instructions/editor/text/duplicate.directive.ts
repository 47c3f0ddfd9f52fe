import {
  computed,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import { suggestionsFor, type Completed, type Suggestion } from './completion';

/** Between two letters nobody reads suggestions. */
const pause = 100;

/**
 * Completes the text of a field while somebody types, with what was written before in any manual. The
 * completion is selected: typing on overwrites it. Enter or the right arrow accepts it, up and down
 * bring others, and any other key does what it always does.
 */
@Directive({
  selector: 'textarea[duplicate]',
  exportAs: 'completion',
  host: {
    '(input)': 'type($event)',
    '(keydown)': 'press($event)',
    '(pointerdown)': 'end()',
    '(blur)': 'end()',
  },
})
export class DuplicateDirective {
  /** What the text belongs to. Without it nothing is completed. */
  readonly duplicate = input.required<Completed | undefined>();
  readonly accepted = output<Completed>();

  private readonly library = inject(SopLibrary);
  private readonly field = inject<ElementRef<HTMLTextAreaElement>>(ElementRef).nativeElement;
  private typed = '';
  private timer?: ReturnType<typeof setTimeout>;

  /** The first one stands in the field. */
  readonly suggestions = signal<readonly Suggestion[]>([]);
  /** All that stands in the field, while it is more than was typed. */
  readonly preview = computed(() => {
    const [first] = this.suggestions();
    return first && this.typed + first.rest;
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected type(event: Event): void {
    this.suggestions.set([]);
    clearTimeout(this.timer);
    const { isComposing, inputType = '' } = event as Partial<InputEvent>;
    // A phone's keyboard has suggestions of its own, and would lose its place.
    if (isComposing || inputType.startsWith('delete')) return;
    this.timer = setTimeout(() => this.detect(), pause);
  }

  private detect(): void {
    const part = this.duplicate();
    const { value, selectionStart } = this.field;
    if (!part || selectionStart < value.length || document.activeElement !== this.field) return;
    const { library } = this;
    this.typed = value;
    this.show(suggestionsFor(part, value, library.collection(), (text) => library.textOf(text)));
  }

  private show(suggestions: readonly Suggestion[]): void {
    this.suggestions.set(suggestions);
    const preview = this.preview();
    if (preview === undefined) return;
    this.field.value = preview;
    this.field.setSelectionRange(this.typed.length, preview.length);
  }

  protected press(event: KeyboardEvent): void {
    const suggestions = this.suggestions();
    const [first, ...others] = suggestions;
    const last = suggestions.at(-1);
    if (!first || !last) return;
    const isPlain = !event.shiftKey && !event.ctrlKey && !event.altKey && !event.metaKey;
    const action = new Map([
      ['Enter', () => this.accept(first)],
      ['ArrowRight', () => this.accept(first)],
      ['ArrowUp', () => this.show([...others, first])],
      ['ArrowDown', () => this.show([last, ...suggestions.slice(0, -1)])],
    ]).get(event.key);
    if (!action || !isPlain) return this.end();
    event.preventDefault();
    action();
  }

  accept({ part }: Suggestion): void {
    this.end();
    this.accepted.emit(part);
  }

  /** What was not accepted is not the author's. */
  protected end(): void {
    clearTimeout(this.timer);
    if (this.suggestions().length === 0) return;
    this.suggestions.set([]);
    this.field.value = this.typed;
  }
}
