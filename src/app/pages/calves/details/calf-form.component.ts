import { Component, computed, inject, input } from '@angular/core';
import type { CustomPopover } from '../../../controls/input/input-field';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvDatepickerComponent } from '../../../controls/pickers/ov-datepicker.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { CanDeactiveService } from '../../../core/editing/can-deactive-service';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { intOf } from '../../../core/values';
import { CalfListService } from '../columns/calf-list-service';
import { injectCalfDraft, injectEntryFault, injectObstacle, setCalfForm } from '../edit/calf-draft';
import { ageOf, withAge, withBirth, type EditCalf } from '../edit/edit-calf';

const greatestAge = 255;

/** Corrects what a Drovik feeder knows of a calf. What was typed stays until the feeder has taken it. */
@Component({
  selector: 'app-calf-form',
  imports: [
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvDatepickerComponent,
    OvSelectPpComponent,
    SaveComponent,
  ],
  template: `
    @if (draft.value(); as calf) {
      <app-ov-datepicker
        [label]="'birth' | label"
        [selected_date_timestamp]="calf.CALF_birth"
        [allow_past_dates]="true"
        [allow_today]="false"
        (selected_date_output)="setBirth(calf, $event.timestamp)"
      />
      <app-input-two-way-databinding
        type="integer"
        [label]="'age' | label"
        [min]="1"
        [max]="greatestAge"
        [input]="ageOf(calf)"
        [popover_as_text]="true"
        (inputChange)="setAge(calf, +$event)"
      />
      <app-input-two-way-databinding
        type="integer"
        [label]="'calfnr' | label"
        [min]="1"
        [max]="99999"
        [input]="calf.CALF_number"
        [popover_as_text]="true"
        [custom_popover]="taken()"
        (inputChange)="draft.change({ CALF_number: +$event })"
      />
      @if (groups().length > 0) {
        @let group = (calf.CALF_grp ?? 0) + 1;
        <app-ov-select-pp
          headline="feeding_group"
          [label]="'feeding_group' | label"
          [obj_array]="groups()"
          [selected_object]="{ key: group, value: String(group) }"
          (selected_item_output)="draft.change({ CALF_grp: +$event.key - 1 })"
        />
      }
    }
    <app-save [saving]="saving" />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-16);
      max-width: var(--form-width);
    }
  `,
  providers: [FieldFaults],
})
export class CalfFormComponent {
  readonly CALF_iso = input.required<string>();

  private readonly converters = inject(Converters);
  private readonly columns = inject(CalfListService);
  private readonly dataHandler = inject(DataHandler);
  private readonly leaving = inject(CanDeactiveService);

  protected readonly ageOf = ageOf;
  protected readonly greatestAge = greatestAge;
  protected readonly String = String;
  protected readonly draft = injectCalfDraft(this.CALF_iso);
  private readonly obstacle = injectObstacle(() => this.draft);
  private readonly entryFault = injectEntryFault(() => this.draft, 1, greatestAge);
  protected readonly saving = injectSaving(this.draft, (calf, ask) => ask(setCalfForm(calf)), {
    fault: () => this.taken()?.text ?? this.entryFault() ?? this.obstacle(),
  });
  /** Two feeders may have given one number to a calf each: both may keep it. */
  protected readonly taken = computed((): CustomPopover | undefined => {
    const { CALF_number } = this.draft.entries();
    const calves = Object.values(this.dataHandler.getCalvesListIso());
    return CALF_number && calves.some((calf) => intOf(calf.CALF_number) === CALF_number)
      ? { style: 'error', text: this.converters.getLabel('calf_number_taken') }
      : undefined;
  });
  protected readonly groups = computed(() =>
    this.columns.getFeedingGroupsByFeeder(this.draft.value()?.feeder ?? ''),
  );

  protected setBirth(calf: EditCalf, birth?: number): void {
    if (birth !== undefined) this.draft.change(withBirth(calf, birth));
  }

  protected setAge(calf: EditCalf, age: number): void {
    // The field also tells the age that it was given.
    if (!Object.is(age, ageOf(calf))) this.draft.change(withAge(calf, age));
  }

  /** Asks before entries are lost. */
  mayLeave(): Promise<boolean> {
    return this.leaving.mayDrop([this.draft]);
  }
}
