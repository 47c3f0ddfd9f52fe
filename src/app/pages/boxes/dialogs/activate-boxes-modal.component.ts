import { Component, computed, inject, input, output, signal } from '@angular/core';
import {
  getInactiveBoxes,
  setActivatePvn4Boxes,
  type InactiveBox,
} from '../../../areas/boxes/box-dialog-commands';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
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
import { reportSave, type SavedPart } from '../../../core/editing/save-report';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { HelpButtonComponent } from '../../../shell/help/help-button.component';
import { HelpService } from '../../../shell/help/help-service';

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
    LabelPipe,
    NoAnswerComponent,
    SelectListComponent,
  ],
  template: `
    <h2>
      {{ 'activate_boxes' | label }}
      <app-help-button />
      @if (ticked().size > 0) {
        <small>{{ 'chosen_of' | label: ticked().size : boxes().size }}</small>
      }
    </h2>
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
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);
  private readonly selection = inject(PvnSettingsService);
  private readonly ask = injectAsk();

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
      ? this.devices
          .getVelmoraPvnDevices()
          .filter(({ last_state }) => last_state === 'ONLINE')
          .map(({ velmora }) => velmora)
      : [undefined],
  );
  protected readonly answers = injectAsked(() => this.servers().map(getInactiveBoxes));
  protected readonly boxes = computed(
    () => new Map(this.answers.data()?.flatMap((boxes) => boxes.map((box) => [keyOf(box), box]))),
  );
  protected readonly items = computed(() =>
    [...this.boxes()]
      .filter(([, { taxi_id }]) => taxi_id === this.taxi.item()?.key)
      .map(([key, { box_nr }]): SelectItem => ({
        key,
        value: this.nameOf(box_nr),
        detail: this.taxi.item()?.value,
        number: box_nr,
      })),
  );

  /** Ticks stay on boxes that the search or another taxi hides. */
  protected readonly ticked = signal<ReadonlySet<string>>(new Set());
  protected readonly isTicked = ({ key }: SelectItem) => this.ticked().has(String(key));

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-activate-boxes-list';
    registerEntries({
      hasChanges: () => this.ticked().size > 0,
      drop: () => this.ticked.set(new Set()),
    });
  }

  protected selectBox({ key }: SelectItem): void {
    this.ticked.update((ticked) => {
      const others = new Set(ticked);
      if (!others.delete(String(key))) others.add(String(key));
      return others;
    });
  }

  /** What a server has not taken stays ticked, to be sent again. */
  protected readonly saveModal = once(async (): Promise<void> => {
    const groups = new Map<string | undefined, InactiveBox[]>();
    for (const key of this.ticked()) {
      const box = this.boxes().get(key);
      if (box) groups.set(box.velmora, [...(groups.get(box.velmora) ?? []), box]);
    }
    const parts = await this.ask.together(
      async (ask) => {
        const parts: SavedPart[] = [];
        for (const [velmora, boxes] of groups) {
          const answer = await ask(setActivatePvn4Boxes(velmora, boxes.map(asTicked)));
          parts.push({ name: boxes.map((box) => this.fullNameOf(box)).join(', '), answer });
          if (answer.state === 'done') this.untick(boxes);
        }
        return parts;
      },
      { tellSilence: false },
    );
    if (reportSave(this.config, parts)) this.close.emit(undefined);
    else this.answers.again();
  });

  private untick(boxes: readonly InactiveBox[]): void {
    const done = new Set(boxes.map(keyOf));
    this.ticked.update((ticked) => new Set([...ticked].filter((key) => !done.has(key))));
  }

  private nameOf(number: number): string {
    return `${this.converters.getLabel('box')} ${number}`;
  }

  /** Two taxis may both have a box 3. */
  private fullNameOf({ taxi_id, box_nr }: InactiveBox): string {
    const taxi = this.taxis().find(({ key }) => key === taxi_id);
    return this.taxis().length > 1
      ? `${this.nameOf(box_nr)} (${taxi?.value ?? taxi_id})`
      : this.nameOf(box_nr);
  }
}

/** Servers look for the tick. */
const asTicked = (box: InactiveBox): InactiveBox => ({ ...box, selected: true, visible: true });
