import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { CustomPopover } from '../../../controls/input/input-field';
import type { InputResult } from '../../../controls/input/input-rules';
import { InputComponent } from '../../../controls/input/input.component';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../../controls/pickers/ov-datepicker.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { DataHandler } from '../../../core/store/data-handler';
import type { Calf } from '../../../core/store/records';
import { injectAsk } from '../../../core/transport/ask';
import { intOf } from '../../../core/values';
import { guardChanges } from '../../../shell/guard-changes';
import { setCalfValues } from '../../../areas/calves/calf-commands';
import { CalfListService } from '../columns/calf-list-service';
import { entriesOf, withNews } from '../edit/edit-calf';

const daySeconds = 86400;

/** Corrects what a Drovik feeder knows of a calf. What was typed stays until the feeder has taken it. */
@Component({
  selector: 'app-calf-form',
  imports: [
    IconComponent,
    InputComponent,
    OvDatepickerComponent,
    OvSelectPpComponent,
    WaitButtonComponent,
  ],
  template: `
    <app-ov-datepicker
      [label]="converters.getLabel('birth')"
      [selected_date_timestamp]="birth()"
      [allow_past_dates]="true"
      (selected_date_output)="setBirth($event)"
    />
    <app-input
      type="integer"
      [label]="converters.getLabel('age')"
      [min]="1"
      [max]="255"
      [input]="age()"
      [trigger_validation]="pickedBirths()"
      [popover_as_text]="true"
      (output)="setAge($event)"
    />
    <app-input
      type="integer"
      [label]="converters.getLabel('calfnr')"
      [min]="1"
      [max]="99999"
      [input]="number()"
      [popover_as_text]="true"
      [custom_popover]="taken()"
      (output)="setNumber($event)"
    />
    @if (groups().length > 0) {
      <app-ov-select-pp
        headline="feeding_group"
        [label]="converters.getLabel('feeding_group')"
        [obj_array]="groups()"
        [selected_object]="{ key: group() + 1, value: String(group() + 1) }"
        (selected_item_output)="group.set(+$event.key - 1)"
      />
    }
    @if (outcome(); as outcome) {
      <p
        class="note"
        [class]="outcome === 'saved' ? 'good' : 'bad'"
        [attr.role]="outcome === 'saved' ? 'status' : 'alert'"
      >
        <app-icon [name]="outcome === 'saved' ? 'check' : 'error'" />
        {{ converters.getLabel(outcome) }}
      </p>
    }
    <button
      type="button"
      class="button primary"
      appWait="saving"
      [disabled]="!isValid() || config.is_demo_version()"
      (click)="saveCalfData()"
    >
      {{ converters.getLabel('save') }}
    </button>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-16);
      max-width: var(--form-width);
    }
  `,
})
export class CalfFormComponent {
  readonly calf = input.required<Calf>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly columns = inject(CalfListService);
  private readonly dataHandler = inject(DataHandler);
  private readonly ask = injectAsk();
  protected readonly String = String;

  // The calf comes anew with every message of its feeder; only another calf empties the form.
  private readonly iso = computed(() => this.calf().CALF_iso);
  private readonly known = linkedSignal({ source: this.iso, computation: () => this.calf() });
  protected readonly age = linkedSignal(() => intOf(this.known().CALF_age));
  protected readonly birth = linkedSignal(() => intOf(this.known().CALF_birth));
  protected readonly number = linkedSignal(() => intOf(this.known().CALF_number));
  protected readonly group = linkedSignal(() => intOf(this.known().CALF_grp) ?? 0);

  /** Each one gives the field of the age another value to judge. */
  protected readonly pickedBirths = signal(0);
  private readonly isAgeWrong = signal(false);
  private readonly isNumberWrong = signal(false);
  /** Two feeders may have given one number to a calf each: both may keep it. */
  protected readonly taken = computed((): CustomPopover | undefined => {
    const number = this.number();
    const calves = Object.values(this.dataHandler.getCalvesListIso());
    const isTaken =
      number !== intOf(this.known().CALF_number) &&
      calves.some(({ CALF_number }) => intOf(CALF_number) === number);
    return isTaken && !this.isNumberWrong()
      ? { style: 'error', text: this.converters.getLabel('calf_number_taken') }
      : undefined;
  });
  protected readonly isValid = computed(
    () => !this.isAgeWrong() && !this.isNumberWrong() && !this.taken(),
  );

  private readonly hasChange = computed(() => {
    const { CALF_age, CALF_number, CALF_grp } = this.known();
    return (
      this.age() !== intOf(CALF_age) ||
      this.number() !== intOf(CALF_number) ||
      this.group() !== (intOf(CALF_grp) ?? 0)
    );
  });
  private readonly mayDiscard = guardChanges(() => this.hasChange());

  protected readonly groups = computed(() => {
    const { feeder, vorda_feeder } = this.calf();
    return this.columns.getFeedingGroupsByFeeder(feeder || vorda_feeder || '');
  });

  protected readonly outcome = signal<'saved' | 'error_saving' | undefined>(undefined);

  protected setBirth({ timestamp }: DateSelection): void {
    if (timestamp === undefined) return;
    this.birth.set(timestamp);
    this.age.set(this.converters.getDaysSince(timestamp));
    this.pickedBirths.update((count) => count + 1);
  }

  protected setAge(result: InputResult): void {
    this.isAgeWrong.set(isWrong(result));
    const age = intOf(result.value);
    // The field also tells the age that follows from a birth.
    if (age === this.age()) return;
    this.age.set(age);
    if (age !== undefined) this.birth.set(Math.floor(Date.now() / 1000) - age * daySeconds);
  }

  protected setNumber(result: InputResult): void {
    this.isNumberWrong.set(isWrong(result));
    this.number.set(intOf(result.value));
  }

  /** Asks before entries are lost. */
  async mayLeave(): Promise<boolean> {
    return !this.hasChange() || this.mayDiscard();
  }

  protected async saveCalfData(): Promise<void> {
    this.outcome.set(undefined);
    const [CALF_age, CALF_number] = [this.age(), this.number()];
    if (!this.isValid() || CALF_age === undefined || CALF_number === undefined) return;
    const original = entriesOf(this.known());
    const edited = { ...original, CALF_age, CALF_number, CALF_grp: this.group() };
    const present = this.dataHandler.getCalvesListIso()[this.iso() ?? ''];
    const { CALF_grp, ...others } = withNews(edited, original, present);
    const values = { CALF_grp, CALF_age: others.CALF_age, CALF_number: others.CALF_number };
    const { state } = await this.ask(setCalfValues(this.calf(), values));
    if (state === 'done') {
      this.known.update((calf) => ({ ...calf, ...values, CALF_birth: this.birth() }));
      this.tell('saved');
    }
    if (state === 'refused') this.tell('error_saving');
  }

  private tell(outcome: Extract<LabelKey, 'saved' | 'error_saving'>): void {
    this.outcome.set(outcome);
    if (outcome === 'saved') setTimeout(() => this.outcome.set(undefined), 3000);
  }
}

/** A number that had to be cut back is not the one that was meant. */
const isWrong = ({ error_length, error_validation, warning_length }: InputResult) =>
  error_length || error_validation || warning_length;
