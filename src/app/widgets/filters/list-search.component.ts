/*
 * Keeps its own copy of the page's rows and tells the page the whole list after a change. What is
 * tapped or picked is told at once; typed text waits for a pause, on one timer that the rows
 * share. Both ways end in emitFilter, which also stops a waiting timer, so the same text is not
 * told a second time later. The methods read rows, which adds a missing first row and the present
 * field names, and write their result back to own. New rows from the page replace that copy.
 */
import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import type { InputResult } from '../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../controls/pickers/ov-datepicker.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf, type SelectItem } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { operators, type FilterField, type FilterInstance } from './filters';
import { createDayFilter, createMonthFilter, timeOfFilter } from './match-filter';

/**
 * addFilterInstance does not count the rows; the button for adding is what stops at this number.
 */
const mostRows = 5;
/** Typed text is reported once it has rested for so many ms, in whichever row. */
const typingDelay = 500;

const [equal = { key: '=', value: '=' }] = operators;

/**
 * Leaves out the shown text, which may change with the units. Two fields are the same if column
 * name, key and type agree, as in "visit,visit,time".
 */
const idOf = ({ column_name, key, type }: FilterField) => [column_name, key, type].join();

/** A row as it begins: dates, months and times have 0 until one is picked. */
function rowOf(field: FilterField): FilterInstance {
  // The two start values differ for filterTest: a row with '' tests nothing, while one with 0
  // still asks for a record that has a value in the field.
  const isPicked = ['date', 'month', 'time'].includes(field.type ?? '');
  return { selected_filter: field, selected_operator: equal, filter_value: isPicked ? 0 : '' };
}

/** The filter bar above a table: up to five rows, each a field, an operator and a value. */
@Component({
  selector: 'app-list-search',
  imports: [
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvDatepickerComponent,
  ],
  templateUrl: './list-search.component.html',
  styleUrl: './list-search.component.css',
})
export class ListSearchComponent implements OnDestroy, OnInit {
  readonly filters = input.required<readonly FilterField[]>();
  readonly filter_instances = input.required<readonly FilterInstance[]>();
  /** The user may save filters. */
  readonly show_edit_filter = input(false);
  readonly filter_changed = output<readonly FilterInstance[]>();
  readonly open_list_settings_dialog = output();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  /**
   * Set only while typed text waits to be told; ngOnDestroy goes by this.
   */
  private typing?: ReturnType<typeof setTimeout>;

  /** The page's rows, with what was typed since. */
  private readonly own = linkedSignal(() => this.filter_instances());
  /** One at least, so that one can begin. Fields go by their present names, which may hold units. */
  protected readonly rows = computed(() => {
    // A page that offers no fields has no first one, and the bar then stays without rows.
    const [first] = this.filters();
    return this.own().length === 0 && first ? [rowOf(first)] : this.own().map(this.renamed());
  });
  private readonly renamed = computed(() => {
    // The map is built again only when the fields change, not for each row or each typed letter.
    const fields = new Map(this.filters().map((field) => [idOf(field), field]));
    return (row: FilterInstance): FilterInstance => {
      // A field that the page no longer offers stays as the row has it.
      const selected_filter = fields.get(idOf(row.selected_filter)) ?? row.selected_filter;
      return { ...row, selected_filter };
    };
  });
  protected readonly mostRows = mostRows;

  /**
   * The page hears the starting rows at once, including a first row that the bar made up.
   */
  ngOnInit(): void {
    this.emitFilter();
  }

  /** Whoever types and hides the bar at once has his filter all the same. */
  ngOnDestroy(): void {
    if (this.typing !== undefined) this.emitFilter();
  }

  private emitFilter(): void {
    clearTimeout(this.typing);
    // Without this, hiding the bar later would tell the rows once more for no reason.
    this.typing = undefined;
    this.filter_changed.emit(this.rows());
  }

  private change(index: number, change: Partial<FilterInstance>): void {
    // Starts from rows and not from own: the made-up first row is not in own yet, and a change to
    // it would be lost.
    this.own.set(this.rows().map((row, at) => (at === index ? { ...row, ...change } : row)));
  }

  protected addFilterInstance(): void {
    const [first] = this.filters();
    if (!first) return;
    this.own.set([...this.rows(), rowOf(first)]);
    this.emitFilter();
  }

  protected removeFilterInstance(index: number): void {
    // Once the last row is removed own is empty, and rows shows a fresh one in its place.
    this.own.set(this.rows().filter((_, at) => at !== index));
    this.emitFilter();
  }

  protected filterValueChange(index: number, { value }: InputResult): void {
    // A value that the row already has starts no timer, so the page is not told the same rows
    // again.
    if (value === this.rows()[index]?.filter_value) return;
    this.change(index, { filter_value: value });
    clearTimeout(this.typing);
    this.typing = setTimeout(() => this.emitFilter(), typingDelay);
  }

  /** What was typed last is saved too, even if the page has not heard of it yet. */
  protected openSettings(): void {
    this.emitFilter();
    this.open_list_settings_dialog.emit();
  }

  protected async openSelectSearchDialog(index: number): Promise<void> {
    const fields = this.filters();
    // The place in the list serves as key and leads back to the field, even if two fields show the
    // same text.
    const items = fields.map(({ value }, key) => ({ key, value }));
    const name = this.rows()[index]?.selected_filter.value;
    const picked = await this.pick(items, ({ value }) => value === name);
    // Without an answer the key becomes NaN, which finds no field, so the row stays as it is.
    const field = fields[Number(picked?.key)];
    if (!field) return;
    // Operator and value start again with the field, as "12" means nothing to a date.
    this.change(index, rowOf(field));
    this.emitFilter();
  }

  protected async openSelectOperatorDialog(index: number): Promise<void> {
    const items = operators.map((operator) => ({ ...operator }));
    const selected = this.rows()[index]?.selected_operator;
    const picked = await this.pick(items, ({ key }) => key === selected?.key);
    // Takes the operator from the shared list by its key; a dialog closed without an answer finds
    // none.
    const selected_operator = operators.find(({ key }) => key === picked?.key);
    if (!selected_operator) return;
    this.change(index, { selected_operator });
    this.emitFilter();
  }

  protected timeTextOf({ filter_value, filter_value_placeholder }: FilterInstance): string {
    // 0 is not turned into a time here, as it also stands for nothing picked. A picked midnight
    // shows through its kept text, which goes first; a row with neither shows the label.
    const saved = filter_value
      ? this.converters.secondsToTime(Number(filter_value)).slice(0, 5)
      : undefined;
    return filter_value_placeholder ?? saved ?? this.converters.getLabel('time');
  }

  protected async openSelectTimeDialog(index: number): Promise<void> {
    const row = this.rows()[index];
    // "07:05" presets 07 and 05. The label of a row without a time does not match, so the picker
    // begins at 12:00.
    const [time_hour = '12', time_minute = '00'] =
      (row && /^(\d+):(\d+)/.exec(this.timeTextOf(row))?.slice(1)) ?? [];
    const preset = { time_hour, time_minute };
    const time = await answerOf(this.config, { type: 'ov_timepicker_mobile', ...preset });
    // No answer changes nothing. Otherwise the hours and minutes become seconds since midnight,
    // and the text is kept beside them.
    if (!time) return;
    this.change(index, {
      filter_value: 3600 * Number(time.time_hour) + 60 * Number(time.time_minute),
      filter_value_placeholder: `${time.time_hour}:${time.time_minute}`,
    });
    this.emitFilter();
  }

  protected readonly dateOf = timeOfFilter;

  protected setDate(index: number, { timestamp }: DateSelection): void {
    // A selection without a date leaves the row as it was.
    if (!timestamp) return;
    const isMonth = this.rows()[index]?.selected_filter.type === 'month';
    // For a moment on March 5, 2024 a month row gets 202402 and a day row 20240205, as months
    // count from 0.
    const filter_value = isMonth ? createMonthFilter(timestamp) : createDayFilter(timestamp);
    this.change(index, { filter_value });
    this.emitFilter();
  }

  private pick(obj_array: SelectItem[], isSelected: (item: SelectItem) => boolean) {
    // If no item matches, selected_object is undefined and the dialog opens with nothing chosen.
    const content = { obj_array, selected_object: obj_array.find(isSelected) };
    return answerOf(this.config, { type: 'select_mobile', header: 'search', content });
  }
}
