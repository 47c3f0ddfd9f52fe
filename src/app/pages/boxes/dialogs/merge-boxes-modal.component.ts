import { Component, computed, inject, input, output } from '@angular/core';
import { setMergePvn4Boxes } from '../../../areas/boxes/box-dialog-commands';
import { boxKey, type Box } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { FieldFaults } from '../../../core/editing/field-faults';
import { once } from '../../../core/editing/once';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { injectAsk } from '../../../core/transport/ask';
import { boxLabels, injectAgingDraft, rangeOf } from '../edit/box-draft';
import { boxLimits, entryOf, wrongEntry, type BoxNumber } from '../edit/edit-box';
import { injectHearOthers } from '../edit/hear-others';
import { injectBoxName } from '../rows/box-name';
import { BoxTableComponent } from './box-table.component';
import { mergerOf } from './merge-boxes';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives true once the server has merged them. */
    'app-merge-boxes-modal': Dialog<{ merge_boxes: readonly Box[]; merge_box: Box }, true>;
  }
}

/** The dialog "app-merge-boxes-modal": what was in several boxes, and what is to be in one of them. */
@Component({
  selector: 'app-merge-boxes-modal',
  imports: [
    BoxTableComponent,
    DialogButtonsComponent,
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
  ],
  templateUrl: './merge-boxes-modal.component.html',
  styleUrl: './merge-boxes-modal.component.css',
  providers: [FieldFaults],
  host: { class: 'dialog' },
})
export class MergeBoxesModalComponent implements ModalBody<'app-merge-boxes-modal'> {
  readonly settings = input.required<ModalRequest<'app-merge-boxes-modal'>>();
  readonly close = output<true | undefined>();

  private readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  private readonly boxes = inject(BoxesListService);
  private readonly config = inject(Config);
  private readonly faults = inject(FieldFaults);
  private readonly ask = injectAsk();
  private readonly hearOthers = injectHearOthers();

  protected readonly nameOf = injectBoxName();
  protected readonly fields: readonly BoxNumber[] = ['age', 'curve', 'number', 'buckets'];
  protected readonly limits = boxLimits;
  /** Of boxes that others change meanwhile, the present state counts. */
  protected readonly merger = computed(() => {
    const { merge_boxes, merge_box } = this.settings();
    const present = (box: Box) => this.boxes.getBox(box) ?? box;
    const now = this.converters.farmClock.now();
    return mergerOf(merge_boxes.map(present), present(merge_box), now);
  });
  protected readonly draft = injectAgingDraft(
    () => this.merger().target,
    () => boxKey(this.settings().merge_box),
  );
  protected readonly target = computed(() => this.draft.value() ?? this.merger().target);
  protected readonly fault = computed(() => {
    if (this.config.is_demo_version()) return this.converters.getLabel('demo_saves_nothing');
    const gone = this.merger().sources.find((box) => !this.boxes.getBox(box));
    if (gone) return `${this.nameOf(gone)}: ${this.converters.getLabel('box_gone')}`;
    const { age, number, buckets } = this.target();
    const missing = wrongEntry({ age, number, buckets, ...this.draft.entries() });
    return this.faults.first() ?? (missing && rangeOf(missing, this.converters));
  });

  protected labelOf(field: BoxNumber): string {
    return this.converters.getLabel(field === 'age' ? 'age_curve' : boxLabels[field]);
  }

  protected editBoxValue(field: BoxNumber, entry: string | number): void {
    // The field also tells the value that it was given.
    if (!Object.is(Number(entry), this.target()[field])) {
      this.draft.change(entryOf(field, Number(entry), this.converters.farmClock.now()));
    }
  }

  protected removeTag(life_id: string): void {
    const { life_ids = [] } = this.target();
    this.draft.change({ life_ids: life_ids.filter((tag) => tag.life_id !== life_id) });
  }

  /** A refusal leaves the dialog open, with all that was entered. */
  protected readonly saveModal = once(async (): Promise<void> => {
    const isHeard = await this.hearOthers(this.settings().merge_box);
    const box = isHeard && !this.fault() && (await this.draft.toSave());
    if (!box) return;
    const command = setMergePvn4Boxes(box, this.merger().sources);
    const { state } = await this.ask(command, { tellRefusal: 'boxes_not_merged' });
    if (state === 'done') this.close.emit(true);
  });
}
