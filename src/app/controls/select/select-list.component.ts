import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { labelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { IconComponent } from '../icon/icon.component';
import { isIconName } from '../icon/drawings';
import type { InputResult } from '../input/input-rules';
import { InputComponent } from '../input/input.component';
import { keepFocus } from '../keep-focus';

/** Whoever sees all entries at a glance needs no search. */
const manyEntries = 12;

/** As many as there are countries, and then some. */
const fewRows = 300;

interface Listed {
  shown: readonly SelectItem[];
  wanted: string;
}

const plain = (text: unknown) => String(text).trim().toLowerCase();

/**
 * The rows of every select. The arrow keys go through them; Tab leaves them. Typing searches a long
 * list, which keeps its height meanwhile.
 */
@Component({
  selector: 'app-select-list',
  imports: [IconComponent, InputComponent, LabelPipe],
  templateUrl: './select-list.component.html',
  styleUrl: './select-list.component.css',
  host: { class: 'scroll', '[style.flex-basis.px]': 'height()', '(keydown)': 'press($event)' },
})
export class SelectListComponent {
  readonly items = input.required<readonly SelectItem[]>();
  readonly isMarked = input.required<(item: SelectItem) => boolean>();
  readonly isBlocked = input((item: SelectItem) => Boolean(item.disabled));
  /** The texts of the rows are label keys. */
  readonly labels = input(false);
  /** Several rows can be marked: each has a box to tick. */
  readonly boxes = input(false);
  /** Offers the search also for a short list. */
  readonly search = input(false);
  /** The search leaves the others out. */
  readonly isSearched = input((item: SelectItem) => Boolean(item));
  /** The search is for the exact number of a row: "4" finds neither 14 nor 40. */
  readonly numbers = input(false);
  readonly pick = output<SelectItem>();

  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly hasSearch = computed(() => this.search() || this.items().length > manyEntries);
  protected readonly wanted = signal('');
  protected readonly height = signal<number | undefined>(undefined);
  protected readonly shown = computed(() => {
    const wanted = plain(this.wanted());
    const fits = this.numbers()
      ? ({ number }: SelectItem) => String(number) === wanted
      : (item: SelectItem) => plain(this.textOf(item)).includes(wanted);
    const isFound = (item: SelectItem) => this.isSearched()(item) && fits(item);
    return wanted ? this.items().filter(isFound) : this.items();
  });
  /** The row that Tab comes to. It stays with its entry, and goes on from the place of one that has gone. */
  protected readonly current = linkedSignal<Listed, number>({
    source: () => ({ shown: this.shown(), wanted: this.wanted() }),
    computation: ({ shown, wanted }, before) => {
      const entry = before?.source.shown[before.value];
      const at = shown.findIndex(({ key }) => key === entry?.key);
      if (at >= 0) return at;
      const isGone = entry && before?.source.wanted === wanted;
      const place = isGone
        ? Math.min(before.value, shown.length - 1)
        : shown.findIndex(this.isMarked());
      return Math.max(0, place);
    },
  });

  /** Thousands of rows at once would keep a phone busy: most people search. */
  private readonly limit = linkedSignal(() => {
    this.wanted();
    return Math.max(fewRows, untracked(this.current) + 50);
  });
  protected readonly rows = computed(() => this.shown().slice(0, this.limit()));

  constructor() {
    keepFocus(this.rows, '[tabindex="0"]');
    // The list opens where the choice stands.
    afterNextRender(() => this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus());
  }

  protected textOf({ value }: SelectItem): string {
    return this.labels() ? this.converters.getLabel(labelKey(value)) : value;
  }

  protected iconOf({ icon }: SelectItem) {
    return isIconName(icon) ? icon : undefined;
  }

  protected find({ value }: InputResult): void {
    this.height.update((height) => height ?? this.element.offsetHeight);
    this.wanted.set(String(value));
  }

  protected showMore(): void {
    this.limit.update((limit) => limit + 3 * fewRows);
  }

  protected press(event: KeyboardEvent): void {
    const { key } = event;
    const field = this.element.querySelector('input');
    const isInField = event.target === field;
    if (isInField && key === 'Enter') this.pickOnly(event);
    else if (isInField && key !== 'ArrowDown') return;
    // What is typed over the rows goes on in the search field.
    else if (key.length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey) field?.focus();
    else this.move(event);
  }

  private pickOnly(event: Event): void {
    const [item, other] = this.shown();
    if (!item || other || this.isBlocked()(item)) return;
    event.preventDefault();
    this.pick.emit(item);
  }

  private move(event: KeyboardEvent): void {
    const rows = [...this.element.querySelectorAll<HTMLElement>('button.row')];
    const row = rows.findIndex((button) => button === document.activeElement);
    const target = { ArrowDown: row + 1, ArrowUp: row - 1, Home: 0, End: rows.length - 1 }[
      event.key
    ];
    if (target === undefined) return;
    event.preventDefault();
    rows[target]?.focus();
  }
}
