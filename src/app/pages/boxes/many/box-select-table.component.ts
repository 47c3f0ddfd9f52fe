import { faArrowRight, faSquareCheck } from '@fortawesome/free-solid-svg-icons';
import {
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  type OnInit,
} from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { once } from '../../../core/editing/once';
import { registerEntries } from '../../../core/editing/section-entries';
import { sameJson } from '../../../core/store/tables';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { PhoneRoom } from '../../../widgets/phone-room';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { GoneRowsComponent } from '../../../widgets/table/gone-rows.component';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { Ticks } from '../../../widgets/table/ticks';
import type { ListColumn } from '../../../widgets/table-header/columns';
import { BoxListColumns } from '../columns/box-list-columns';
import { injectHearOthers } from '../edit/hear-others';
import { injectBoxTable } from '../list/box-table';
import { BoxCellComponent, cellColumns } from '../rows/box-cell.component';
import type { BoxRow } from '../rows/box-row';
import { injectBoxName } from '../rows/box-name';
import { BoxRows } from '../rows/box-rows';
import type { TickingView } from '../views';
import { injectBeginWork, type Work } from './begin-work';
import { injectSendToBoxes } from './many-boxes';

const selectColumn: ListColumn<BoxRow> = {
  name: 'edit_mode',
  label: 'select_boxes',
  icon: faSquareCheck,
  width: 90,
  needs: 48,
  align: 'center',
  always_visible: true,
};

/** The list in which boxes are ticked, so that something is done with all of them. */
@Component({
  selector: 'app-box-select-table',
  imports: [
    BoxCellComponent,
    CellDirective,
    GoneRowsComponent,
    IconButtonComponent,
    LabelPipe,
    ListTableComponent,
    OvCheckboxComponent,
  ],
  templateUrl: './box-select-table.component.html',
  styleUrl: './box-select-table.component.css',
})
export class BoxSelectTableComponent implements OnInit {
  readonly view = input.required<TickingView>();
  readonly open_box = output<BoxRow>();
  /** All is done, or given up: the list is to be there again. */
  readonly finished = output();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly room = inject(PhoneRoom);
  private readonly beginWork = injectBeginWork();
  private readonly boxes = inject(BoxesListService);
  private readonly columns = inject(BoxListColumns);
  private readonly hearOthers = injectHearOthers();
  private readonly nameOf = injectBoxName();
  private readonly sendToBoxes = injectSendToBoxes();

  protected readonly cellColumns = cellColumns;
  protected readonly forward = faArrowRight;

  /** Nothing while that is still being asked. */
  protected readonly work = signal<Work | undefined>(undefined);
  protected readonly rows = computed(() => {
    const { velmora } = this.work() ?? {};
    const rows = this.boxRows();
    return velmora === undefined ? rows : rows.filter(({ box }) => box.velmora === velmora);
  });
  private readonly boxRows = inject(BoxRows).rows;

  /** Also boxes that the filters hide now. */
  private readonly ticks = new Ticks(this.rows, ({ row_key }) => row_key);
  protected readonly chosen = this.ticks.chosen;
  private readonly isSending = signal(false);
  /** Boxes that are sent out of use leave the list as well. */
  protected readonly gone = computed(() => {
    const gone = this.ticks.gone();
    return gone.length > 0 && !this.isSending() ? this.nameOf(...gone) : undefined;
  });
  /** The boxes that are to be merged; the next tick names the one into which they go. */
  protected readonly merge_boxes = signal<readonly Box[] | undefined>(undefined);

  protected readonly table = injectBoxTable({
    name: 'select_boxes',
    rows: this.rows,
    pages: () => {
      const pages = this.columns.getBoxesListPagesWithColumns();
      if (!this.work()) return pages;
      return pages.map(({ columns }) => ({ columns: [selectColumn, ...columns] }));
    },
    rowState: (row) => (this.isTicked(row) ? 'chosen' : undefined),
  });

  protected readonly areAllTicked = computed(() => {
    const rows = this.table.rows();
    return rows.length > 0 && rows.every((row) => this.isTicked(row));
  });
  /** All were ticked at once, and not one after another. */
  private hasTakenAll = false;

  protected readonly hint = computed((): string => {
    const work = this.work();
    if (!work) return '';
    const merged = this.merge_boxes();
    if (merged) return this.converters.getExtLabel('choose_merge_box', this.nameOf(...merged));
    if (work.text) return work.text;
    if (this.chosen().length > 0) return '';
    const label: LabelKey = this.view() === 'MERGE' ? 'choose_merge_boxes' : 'choose_boxes';
    return this.converters.getLabel(label);
  });
  /** Why nothing can be saved. */
  protected readonly obstacle = computed(() => {
    if (this.config.is_demo_version()) return this.converters.getLabel('demo_saves_nothing');
    return this.chosen().length > 0 ? undefined : this.converters.getLabel('choose_boxes');
  });

  constructor() {
    registerEntries({
      hasChanges: () => Boolean(this.work()?.isTyped),
      drop: () => this.work.update((work) => work && { ...work, isTyped: false }),
    });
    // A filter without a value, such as each one in the beginning, leaves the list alone.
    const filters = computed(
      () => this.table.filter_instances().filter(({ filter_value }) => filter_value !== ''),
      { equal: sameJson },
    );
    // Nobody knows by heart which boxes "all" were, once others are listed.
    effect(() => {
      filters();
      untracked(() => {
        if (this.hasTakenAll) this.selectAllBoxes(false);
      });
    });
  }

  ngOnInit(): void {
    void this.begin();
  }

  private async begin(): Promise<void> {
    const work = await this.beginWork(this.view());
    if (work) this.work.set(work);
    else this.finished.emit();
  }

  protected titleOf({ box_number, taxi }: BoxRow): string {
    return this.converters.getExtLabel('box_of_taxi', box_number, taxi);
  }

  protected isTicked(row: BoxRow): boolean {
    return this.ticks.has(row);
  }

  protected selectAllBoxes(state: boolean): void {
    this.hasTakenAll = state;
    if (state) this.ticks.add(this.table.rows());
    else this.ticks.set([]);
  }

  protected selectBox(row: BoxRow): void {
    if (this.merge_boxes()) return void this.mergeInto(row);
    this.ticks.turn(row);
  }

  /** What a server has not taken stays ticked, to be sent again. */
  protected readonly save = once(async (): Promise<void> => {
    const { commandFor, canSend } = this.work() ?? {};
    const [listed, missing] = [this.chosen(), this.ticks.gone()];
    if (!commandFor || !(await this.isConfirmed(listed))) return;
    // Another one can be chosen for the same boxes.
    if (canSend && !(await canSend())) return this.begin();
    for (const { box } of listed) if (!(await this.hearOthers(box))) return;
    // Other calves may have come into a box since it was listed, and others may be back.
    const isThere = ({ box }: BoxRow) => this.boxes.getBox(box) !== undefined;
    const rows = listed.filter(isThere);
    const gone = [...missing, ...listed.filter((row) => !isThere(row))];
    const isDeactivation = this.view() === 'DEACTIVATE';
    this.isSending.set(true);
    const left = await this.sendToBoxes({ rows, gone }, commandFor, !isDeactivation);
    this.ticks.set(left);
    this.isSending.set(false);
    this.hasTakenAll = false;
    // Those that are out of use leave the list by themselves.
    if (left.length === 0 && !isDeactivation) this.end();
  });

  private async isConfirmed(rows: readonly BoxRow[]): Promise<boolean> {
    if (this.view() !== 'DEACTIVATE') return true;
    const boxes = rows.map(({ box }) => box);
    return Boolean(await answerOf(this.config, { type: 'app-deactivate-box-modal', boxes }));
  }

  protected selectMergeBox(): void {
    this.merge_boxes.set(this.chosen().map(({ box }) => box));
    this.selectAllBoxes(false);
  }

  private async mergeInto(row: BoxRow): Promise<void> {
    this.ticks.set([row]);
    const merge_boxes = this.merge_boxes() ?? [];
    await answerOf(this.config, { type: 'app-merge-boxes-modal', merge_boxes, merge_box: row.box });
    this.end();
  }

  /** The note has arrived: nothing is lost any more. */
  private end(): void {
    this.work.update((work) => work && { ...work, isTyped: false });
    this.finished.emit();
  }
}
