import { Component, computed, inject, input, output } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import type { CustomPopover } from '../../../controls/input/input-field';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { unixNow } from '../../../controls/pickers/calendar';
import { OvDatepickerComponent } from '../../../controls/pickers/ov-datepicker.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { SelectItem } from '../../../core/window/dialogs';
import type { LabelKey } from '../../../core/format/label-keys';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { CalfListService } from '../columns/calf-list-service';
import { injectAddLifeIdToCalf } from './add-life-id';
import type { CalfDraft } from './calf-draft';
import { ageOf, oldestAge, withAge, withBirth, type EditCalf } from './edit-calf';

const labels = {
  CALF_number: 'calfnr',
  CALF_age: 'NAV_HELP_age_days',
  CALF_birth: 'birth',
  CALF_lom: 'eartag',
  next_right: 'filter_anrecht',
  CALF_grp: 'feeding_group',
} satisfies Record<string, LabelKey>;

/** By the columns of the list. */
export type CalfField = keyof typeof labels;
export const calfFields = Object.keys(labels) as CalfField[];
export const isCalfField = (column: string): column is CalfField => Object.hasOwn(labels, column);

/** What a calf's row and the dialog for small windows have in common: the entry of one value. */
@Component({
  selector: 'app-calf-field',
  imports: [
    IconButtonComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvCheckboxComponent,
    OvDatepickerComponent,
    OvSelectPpComponent,
  ],
  templateUrl: './calf-field.component.html',
  styleUrl: './calf-field.component.css',
})
export class CalfFieldComponent {
  readonly field = input.required<CalfField>();
  readonly draft = input.required<CalfDraft>();
  /** In a table the head of the column names it. */
  readonly hasLabel = input(false);
  readonly leastAge = input(0);
  /** Enter in a field that is typed into. */
  readonly confirmed = output();

  private readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  protected readonly dataHandler = inject(DataHandler);
  private readonly columns = inject(CalfListService);
  private readonly addLifeIdToCalf = injectAddLifeIdToCalf();

  protected readonly ageOf = ageOf;
  protected readonly oldestAge = oldestAge;
  protected readonly today = unixNow();
  protected readonly calf = computed(() => this.draft().value());
  protected readonly name = computed(() => this.converters.getLabel(labels[this.field()]));
  protected readonly label = computed(() => (this.hasLabel() ? this.name() : undefined));
  protected readonly groups = computed(() =>
    this.columns.getFeedingGroupsByFeeder(this.calf()?.feeder ?? ''),
  );
  protected readonly group = computed((): SelectItem | undefined => {
    const { CALF_grp } = this.calf() ?? {};
    if (CALF_grp === undefined) return undefined;
    return { key: CALF_grp + 1, value: String(CALF_grp + 1) };
  });
  /** Two calves of a feeder may have one number for a while, such as while both are renumbered. */
  protected readonly calf_number_exists = computed((): CustomPopover => {
    const { CALF_iso = '', feeder = '', CALF_number: number } = this.calf() ?? {};
    if (!number || !this.columns.calfNumberExistsTwice(CALF_iso, feeder, number)) return {};
    return { text: this.converters.getExtLabel('number_allready_used', number), style: 'warning' };
  });

  protected setAge(entry: string | number): void {
    const calf = this.calf();
    // The field also tells the age that it was given.
    if (calf && !Object.is(Number(entry), ageOf(calf))) this.change(withAge(calf, Number(entry)));
  }

  protected setBirth(calf: EditCalf, birth = this.today): void {
    this.change(withBirth(calf, birth));
  }

  protected change(part: Partial<EditCalf>): void {
    this.draft().change(part);
  }

  protected async changeLifeId(calf: EditCalf): Promise<void> {
    if (calf.CALF_lom) return this.change({ CALF_lom: undefined });
    const CALF_lom = await this.addLifeIdToCalf(calf);
    if (CALF_lom) this.change({ CALF_lom });
  }
}
