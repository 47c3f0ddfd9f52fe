import { faNotEqual } from '@fortawesome/free-solid-svg-icons';
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import {
  cancelCalf,
  deleteCalf,
  setCalfStatus,
  setCalfValues,
} from '../../../areas/calves/calf-commands';
import { getAllCalves, getApiConfig } from '../../../areas/feeders/feeder-commands';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { noonOf, unixNow } from '../../../controls/pickers/calendar';
import { OvDatepickerComponent } from '../../../controls/pickers/ov-datepicker.component';
import { Choice } from '../../../controls/select/choice';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { StateComponent } from '../../../controls/state/state.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { typeOver } from '../../../controls/type-over';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/window/dialogs';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectSameRecord } from '../../../core/editing/same-record';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk, type Command } from '../../../core/transport/ask';
import { outcomes as answers, reasonOf } from '../../../shell/dialogs/save-outcomes';
import { CalfListService } from '../columns/calf-list-service';
import { deletes, detachModeOf } from './detach-modes';
import { ageOf, oldestAge, withAge, withBirth, type EditCalf } from './edit-calf';
import {
  commonGroups,
  numbersOf,
  outcomeOf,
  type CalfRequestState,
  type ChosenCalf,
  type MultiEditMode,
  type Outcome,
} from './multi-edit';

const gone = { answer: { state: 'offline' }, why: 'calf_is_gone' } as const;

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives what came of it for each calf, by its `CALF_iso`. */
    'app-multi-edit-calves-modal': Dialog<
      {
        /** What is done to the calves, and what happens to them then. */
        header: LabelKey;
        content: LabelKey;
        mode: MultiEditMode;
        calves: readonly ChosenCalf[];
        /** With "DELETE": the feeder is to keep the calves' records. */
        detach?: boolean;
      },
      ReadonlyMap<string, CalfRequestState>
    >;
  }
}

/**
 * The dialog "app-multi-edit-calves-modal": one change for all chosen calves, sent to one after the
 * other. Beside each stands what came of it.
 */
@Component({
  selector: 'app-multi-edit-calves-modal',
  imports: [
    DialogButtonsComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvCheckboxComponent,
    OvDatepickerComponent,
    OvSelectPpComponent,
    StateComponent,
  ],
  templateUrl: './multi-edit-calves-modal.component.html',
  styleUrl: './multi-edit-calves-modal.component.css',
  providers: [FieldFaults],
  host: { class: 'dialog', '(keydown.escape)': 'escape($event)' },
})
export class MultiEditCalvesModalComponent implements ModalBody<'app-multi-edit-calves-modal'> {
  readonly settings = input.required<ModalRequest<'app-multi-edit-calves-modal'>>();
  readonly close = output<ReadonlyMap<string, CalfRequestState> | undefined>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  private readonly ask = injectAsk();
  private readonly columns = inject(CalfListService);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly sameRecord = injectSameRecord();
  private readonly faults = inject(FieldFaults);

  protected readonly notEqual = faNotEqual;
  protected readonly oldestAge = oldestAge;
  /** While the dialog is open a calf may go over to another feeder, and get another number. */
  protected readonly calves = computed(() => {
    const known = this.dataHandler.getCalvesListIso();
    return [...this.settings().calves]
      .sort((a, b) => (a.CALF_iso < b.CALF_iso ? -1 : 1))
      .map((calf): ChosenCalf => {
        const { CALF_number, CALF_lom, api, feeder, velmora } = known[calf.CALF_iso] ?? calf;
        // What the feeder of before does with calves says nothing of the present one.
        const mode = feeder === calf.feeder ? calf.api_config_delete_on_detach : undefined;
        return {
          ...calf,
          CALF_number,
          CALF_lom,
          api,
          feeder,
          velmora,
          api_config_delete_on_detach: mode,
        };
      });
  });

  /** A dialog runs once. */
  protected readonly stage = signal<'entry' | 'running' | 'finished'>('entry');
  protected readonly isStopped = signal(false);
  private readonly outcomes = signal<ReadonlyMap<string, Outcome>>(new Map());
  protected readonly summary = computed(() => {
    const [calves, outcomes] = [this.calves(), this.outcomes()];
    const isUnanswered = ({ answer }: Outcome) => answer?.state === 'timeout';
    const isDone = ({ request_state }: Outcome) => request_state === 'SUCCESS';
    return {
      done: [...outcomes.values()].filter(isDone).length,
      unanswered: numbersOf(calves, outcomes, isUnanswered),
      missed: numbersOf(calves, outcomes, (outcome) => !isDone(outcome) && !isUnanswered(outcome)),
    };
  });

  // What is entered

  protected readonly feeding_groups = computed(() => {
    const feeders = new Set(this.calves().map(({ feeder = '' }) => feeder));
    return commonGroups(
      [...feeders].map((feeder) => this.columns.getFeedingGroupsByFeeder(feeder)),
    );
  });
  protected readonly group = new Choice(this.feeding_groups);
  /** Something is entered, or on its way to the feeders. */
  private readonly isTouched = signal(false);
  /** The calves grow older over an open dialog. */
  private readonly today = () => ({ today: noonOf(unixNow()) });
  private readonly entry = signal<Partial<EditCalf>>(withAge(this.today(), 1));
  /** Not-a-number while its field is empty. */
  protected readonly age = computed(() => {
    this.config.minute();
    return ageOf({ ...this.entry(), ...this.today() });
  });
  protected readonly birth = computed(() => this.entry().CALF_birth);
  protected readonly isBlocked = computed(() => {
    if (this.config.is_demo_version()) return this.converters.getLabel('demo_saves_nothing');
    const { mode } = this.settings();
    // What is left of an age that no calf can have is not the one that was meant.
    if (mode === 'EDIT_AGE') return this.faults.first() ?? Number.isNaN(this.age());
    if (mode !== 'EDIT_GROUP' || !this.group.isMissing()) return false;
    const { value } = this.group.item() ?? {};
    return value === undefined || this.converters.getExtLabel('feeding_group_is_missing', value);
  });

  constructor() {
    registerEntries({
      hasChanges: () => this.isTouched() && this.stage() !== 'finished',
      drop: () => this.isStopped.set(true),
    });
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const first = { entry: '.entry :is(input, button)', running: '.scroll', finished: '.primary' };
    // Each stage takes away what had the focus.
    afterRenderEffect({ read: () => typeOver(element.querySelector(first[this.stage()])) });
  }

  protected chooseGroup(group: SelectItem): void {
    this.group.choose(group);
    this.isTouched.set(true);
  }

  protected setAge(age: number): void {
    // The field also tells the age that it was given.
    if (Object.is(age, this.age())) return;
    this.entry.set(withAge(this.today(), age));
    this.isTouched.set(true);
  }

  protected setBirth(birth = unixNow()): void {
    this.entry.set(withBirth(this.today(), birth));
    this.isTouched.set(true);
  }

  // The run

  protected async confirm(): Promise<void> {
    if (this.stage() === 'finished') return this.saveModal();
    const numbers = () => this.calves().map(({ CALF_number }) => CALF_number);
    const isSame = this.sameRecord(numbers().join(', '), numbers);
    if (!(await this.hearFeeders()) || !(await isSame())) return;
    if (this.settings().mode === 'DELETE') await this.deleteCalves();
    else await this.editCalves();
  }

  /** During an interruption another calf may have got the transponder of one of these. */
  private async hearFeeders(): Promise<boolean> {
    const untold = this.calves().filter(
      ({ feeder }) =>
        !this.devices.hasToldCalves(feeder) &&
        this.devices.getFeeder(feeder)?.last_state !== 'OFFLINE',
    );
    const questions = new Map(untold.map((calf) => [calf.feeder, getAllCalves(calf)]));
    if (questions.size === 0) return true;
    const answers = await this.ask.together(
      (ask) => Promise.all([...questions.values()].map(ask)),
      { tellRefusal: true },
    );
    return answers.every(({ state }) => state === 'done');
  }

  private editCalves(): Promise<void> {
    const { mode } = this.settings();
    const CALF_age = this.age();
    const CALF_grp = Number(this.group.item()?.key) - 1;
    const edit = (calf: ChosenCalf): Command => {
      if (mode === 'EDIT_RIGHT') return setCalfStatus(calf);
      return setCalfValues(calf, mode === 'EDIT_AGE' ? { CALF_age } : { CALF_grp });
    };
    return this.run(async (calf) => outcomeOf(await this.send(edit(calf))));
  }

  private deleteCalves(): Promise<void> {
    const { detach = false } = this.settings();
    const fits = (mode?: number) => (mode === deletes) !== detach;
    const misfit: Outcome = {
      request_state: 'WRONG_DELETE_MODE',
      why: detach ? 'feeder_deletes' : 'feeder_detaches',
    };
    const configs = new Map<string, Record<string, unknown>>();
    return this.run(async (calf) => {
      const { feeder = '', api_config_delete_on_detach: known } = calf;
      if (known !== undefined && !fits(known)) return misfit;
      let config = configs.get(feeder);
      if (!config) {
        const answer = await this.send(getApiConfig(calf));
        if (answer.state !== 'done') return { ...outcomeOf(answer), why: 'feeder_unknown_mode' };
        config = answer.data;
        configs.set(feeder, config);
      }
      if (!fits(detachModeOf(config))) return misfit;
      return outcomeOf(await this.send(detach ? cancelCalf(calf) : deleteCalf(calf)));
    });
  }

  /** One calf after the other, whatever came of those before. */
  private async run(edit: (calf: ChosenCalf) => Promise<Outcome>): Promise<void> {
    if (this.stage() !== 'entry') return;
    this.isTouched.set(true);
    this.stage.set('running');
    for (const at of this.calves().keys()) {
      // While those before it were changed it may have gone over to another feeder.
      const calf = this.calves()[at];
      if (!calf) continue;
      this.note(calf, { request_state: 'STARTED' });
      if (this.isGone(calf)) this.note(calf, { request_state: 'FAILED', ...gone });
      else this.note(calf, this.isStopped() ? outcomeOf({ state: 'aborted' }) : await edit(calf));
    }
    this.stage.set('finished');
  }

  /** The dialog shows the wait itself. */
  private send<T>(command: Command<T>) {
    return this.ask(command, { loading: '' });
  }

  private note({ CALF_iso }: ChosenCalf, outcome: Outcome): void {
    this.outcomes.update((outcomes) => new Map(outcomes).set(CALF_iso, outcome));
  }

  /** Somebody has taken it off its feeder since it was chosen. */
  private isGone({ CALF_iso }: ChosenCalf): boolean {
    return !(CALF_iso in this.dataHandler.getCalvesListIso());
  }

  protected stateOf(calf: ChosenCalf) {
    const untold = this.isGone(calf) ? gone : {};
    const { request_state, answer, why }: Partial<Outcome> =
      this.outcomes().get(calf.CALF_iso) ?? untold;
    const reason = why && this.converters.getLabel(why);
    return {
      request_state,
      ...(answer && answers[answer.state]),
      why: answer ? reasonOf({ answer, why: reason }, this.converters) : reason,
    };
  }

  // The end

  protected escape(event: Event): void {
    if (this.stage() === 'entry') return;
    event.preventDefault();
    if (this.stage() === 'finished') this.saveModal();
  }

  protected cancel(): void {
    if (this.stage() === 'running') this.isStopped.set(true);
    else this.close.emit(undefined);
  }

  private saveModal(): void {
    this.close.emit(
      new Map(Array.from(this.outcomes(), ([iso, { request_state }]) => [iso, request_state])),
    );
  }
}
