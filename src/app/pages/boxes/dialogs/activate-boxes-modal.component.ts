import { Component, computed, inject, input, output, signal } from '@angular/core';
import {
  getInactiveBoxes,
  setActivatePvn4Boxes,
  type InactiveBox,
} from '../../../areas/boxes/box-dialog-commands';
import { boxKey } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Choice } from '../../../controls/select/choice';
import { ChoiceComponent } from '../../../controls/select/choice.component';
import { SelectListComponent } from '../../../controls/select/select-list.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/window/dialogs';
import { once } from '../../../core/editing/once';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectSameRecord } from '../../../core/editing/same-record';
import { reportSave, type SavedPart } from '../../../core/editing/save-report';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk, type Answer } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { HelpButtonComponent } from '../../../shell/help/help-button.component';
import { HelpService } from '../../../shell/help/help-service';
import { Ticks } from '../../../widgets/table/ticks';
import { injectBoxName } from '../rows/box-name';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    'app-activate-boxes-modal': Dialog;
  }
}

const keyOf = ({ taxi_id, box_nr }: InactiveBox) => `${taxi_id} ${box_nr}`;

/** The dialog "app-activate-boxes-modal": boxes that no taxi feeds are taken into use again. */
@Component({
  selector: 'app-activate-boxes-modal',
  imports: [
    ChoiceComponent,
    DialogButtonsComponent,
    EmptyComponent,
    HelpButtonComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    SelectListComponent,
  ],
  template: `
    <h2>
      {{ 'activate_boxes' | label }}
      <app-help-button />
      @if (ticks.chosen().length; as count) {
        <small>{{ 'chosen_of' | label: count : boxes().length }}</small>
      }
    </h2>
    <div role="status">
      @if (gone(); as names) {
        <p class="note warn">
          <app-icon name="warning" />{{ 'boxes_in_use' | label }}: {{ names }}
        </p>
      }
    </div>
    @if (taxis().length > 1) {
      <app-choice headline="select_taxi" label="Pelvano" [full_width]="true" [choice]="taxi" />
    }
    <app-no-answer [to]="answers" />
    @if (items().length > 0) {
      <app-select-list
        [items]="items()"
        [isMarked]="isTicked"
        [boxes]="true"
        [search]="true"
        [numbers]="true"
        (pick)="selectBox($event)"
      />
    } @else if (answers.hasData()) {
      <app-empty icon="check" missing="no_inactive_boxes" why="no_inactive_boxes_why" />
    }
    <app-dialog-buttons
      ok="activate_boxes"
      wait="saving"
      [blocked]="config.is_demo_version() && ('demo_saves_nothing' | label)"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  styles: `
    app-choice {
      padding: 0 var(--space-16) var(--space-16);
    }
    .note {
      margin: 0 var(--space-16) var(--space-16);
    }
    app-no-answer {
      padding: 0 var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class ActivateBoxesModalComponent implements ModalBody<'app-activate-boxes-modal'> {
  readonly settings = input.required<ModalRequest<'app-activate-boxes-modal'>>();
  readonly close = output<undefined>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly boxesList = inject(BoxesListService);
  private readonly boxName = injectBoxName();
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);
  private readonly selection = inject(PvnSettingsService);
  private readonly ask = injectAsk();
  private readonly sameRecord = injectSameRecord();

  protected readonly taxis = computed(() =>
    this.selection.available_pvn().map((taxi) => ({
      key: taxi.taxi_id ?? '',
      value: this.devices.getDeviceName(taxi),
    })),
  );
  /** Begins with the taxi of all screens, and leaves that choice alone. */
  protected readonly taxi = new Choice(
    this.taxis,
    (taxis) => taxis.find(({ key }) => key === this.selection.selected_pvn()?.taxi_id) ?? taxis[0],
  );

  /** The cloud reaches several farm servers: each knows the boxes of its own taxis. */
  private readonly servers = computed(() =>
    this.permissions.isCloud()
      ? this.devices.getVelmoraPvnDevices().map(({ velmora }) => velmora)
      : [undefined],
  );
  /** Whoever takes a box into use, or out of it, changes the list. */
  private readonly boxesInUse = computed(() => this.boxesList.boxes.map(boxKey).join());
  protected readonly answers = injectAsked(() => this.servers().map(getInactiveBoxes), {
    renewed: this.boxesInUse,
  });
  protected readonly boxes = computed(() => this.answers.data()?.flat() ?? []);
  protected readonly items = computed(() =>
    this.boxes()
      .filter(({ taxi_id }) => taxi_id === this.taxi.item()?.key)
      .map((box): SelectItem => ({
        key: keyOf(box),
        value: this.nameOf(box.box_nr),
        detail: this.taxi.item()?.value,
        number: box.box_nr,
      })),
  );

  /** Ticks stay on boxes that the search or another taxi hides. */
  protected readonly ticks = new Ticks(this.boxes, keyOf);
  protected readonly isTicked = ({ key }: SelectItem) =>
    this.ticks.chosen().some((box) => keyOf(box) === key);
  private readonly isSaving = signal(false);
  /** What is activated from here leaves the list as well. */
  protected readonly gone = computed(() =>
    this.isSaving() ? '' : this.namesOf(this.ticks.gone()),
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-activate-boxes-list';
    registerEntries({
      hasChanges: () => this.ticks.chosen().length > 0,
      drop: () => this.ticks.set([]),
    });
  }

  protected selectBox({ key }: SelectItem): void {
    const box = this.boxes().find((box) => keyOf(box) === key);
    if (box) this.ticks.turn(box);
  }

  /** What a server has not taken stays ticked, to be sent again. */
  protected readonly saveModal = once(async (): Promise<void> => {
    const chosen = () => this.ticks.chosen();
    if (!(await this.sameRecord(this.namesOf(chosen()), () => chosen().map(keyOf))())) return;
    const gone = this.ticks.gone();
    const groups = new Map<string | undefined, InactiveBox[]>();
    for (const box of this.ticks.chosen()) {
      groups.set(box.velmora, [...(groups.get(box.velmora) ?? []), box]);
    }
    this.isSaving.set(true);
    const sent = await this.ask.together(
      async (ask) => {
        const sent: { boxes: readonly InactiveBox[]; answer: Answer }[] = [];
        for (const [velmora, boxes] of groups) {
          const answer = await ask(setActivatePvn4Boxes(velmora, boxes.map(asTicked)));
          sent.push({ boxes, answer });
        }
        return sent;
      },
      { tellSilence: false },
    );
    const left = sent.flatMap(({ boxes, answer }) => (answer.state === 'done' ? [] : boxes));
    this.ticks.set(left);
    this.isSaving.set(false);
    const parts = sent.map(({ boxes, answer }): SavedPart => ({
      name: this.namesOf(boxes),
      answer,
    }));
    if (gone.length > 0) {
      const why = this.converters.getLabel('boxes_in_use');
      parts.push({ name: this.namesOf(gone), answer: { state: 'offline' }, why });
    }
    reportSave(this.config, parts);
    if (left.length === 0) this.close.emit(undefined);
    else this.answers.again();
  });

  private nameOf(number: number): string {
    return `${this.converters.getLabel('box')} ${number}`;
  }

  private namesOf(boxes: readonly InactiveBox[]): string {
    return this.boxName(...boxes.map(({ taxi_id, box_nr }) => ({ taxi_id, box_number: box_nr })));
  }
}

/** Servers look for the tick. */
const asTicked = (box: InactiveBox): InactiveBox => ({ ...box, selected: true, visible: true });
