import { Component, computed, inject, input, output } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvDatepickerComponent } from '../../../controls/pickers/ov-datepicker.component';
import { Converters } from '../../../core/format/converters';
import { toldDay } from '../../../core/format/days';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAddLifeIdToBox } from './add-life-id';
import { boxLabels, type BoxDraft } from './box-draft';
import { activeTags, boxLimits, entryOf, withTag, type BoxNumber } from './edit-box';

/** By the columns of the list. */
export const boxFields = ['number', 'buckets', 'curve', 'age', 'birth', 'earmarks'] as const;
export type BoxField = (typeof boxFields)[number];
export const isBoxField = (column: string): column is BoxField =>
  boxFields.some((field) => field === column);

const labels = { ...boxLabels, birth: 'birth', earmarks: 'earmarkers' } as const;

/** What a box's row and the dialog for small windows have in common: the entry of one value. */
@Component({
  selector: 'app-box-field',
  imports: [IconButtonComponent, InputTwoWayDatabindingComponent, LabelPipe, OvDatepickerComponent],
  templateUrl: './box-field.component.html',
  styleUrl: './box-field.component.css',
})
export class BoxFieldComponent {
  readonly field = input.required<BoxField>();
  readonly draft = input.required<BoxDraft>();
  /** In a table the head of the column names it. */
  readonly hasLabel = input(false);
  /** Enter in a field that is typed into. */
  readonly confirmed = output();

  private readonly converters = inject(Converters);
  protected readonly dataHandler = inject(DataHandler);
  protected readonly lifeIds = inject(LifeIdService);
  private readonly addLifeIdToBox = injectAddLifeIdToBox();

  protected readonly toldDay = toldDay;
  protected readonly limits = boxLimits;
  protected readonly box = computed(() => this.draft().value());
  protected readonly number = computed((): BoxNumber | undefined => {
    const field = this.field();
    return field === 'birth' || field === 'earmarks' ? undefined : field;
  });
  protected readonly name = computed(() => this.converters.getLabel(labels[this.field()]));
  protected readonly label = computed(() => (this.hasLabel() ? this.name() : undefined));
  protected readonly tags = computed(() => activeTags(this.box() ?? {}));

  protected setNumber(field: BoxNumber, entry: string | number): void {
    const value = Number(entry);
    // The field also tells the value that it was given.
    if (Object.is(value, this.box()?.[field] ?? NaN)) return;
    this.draft().change(entryOf(field, value, this.converters.farmClock.now()));
  }

  protected setBirth(birth = this.converters.farmClock.now()): void {
    this.draft().change({ birth, age: this.converters.farmClock.daysSince(birth) });
  }

  protected async addTag(): Promise<void> {
    const box = this.box();
    const tag = box && (await this.addLifeIdToBox(box));
    if (tag) this.turnTag(tag, true);
  }

  protected turnTag(life_id: string, active: boolean): void {
    const box = this.box();
    if (box) this.draft().change(withTag(box, life_id, active));
  }
}
