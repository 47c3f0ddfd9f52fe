import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { faFillDrip } from '@fortawesome/free-solid-svg-icons';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import {
  getBoxesWithoutRemainder,
  setRemainingAmount,
  type MissingRemainders,
} from '../../../areas/boxes/remaining-commands';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { lasting } from '../../../core/app/lasting';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { LoginService } from '../../../core/session/login-service';
import { once } from '../../../core/editing/once';
import { reportSave } from '../../../core/editing/save-report';
import { registerEntries } from '../../../core/editing/section-entries';
import { PermissionsService } from '../../../core/session/permissions-service';
import { Converters } from '../../../core/format/converters';
import { Coalescer } from '../../../core/store/coalescer';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { isSet, textOf } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { EndlessScrollDirective } from '../../../widgets/endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../../../widgets/endless-scroll/scroll-bar.directive';
import { ScrollSettings } from '../../../widgets/endless-scroll/scroll-settings';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { taxis } from '../../../widgets/machines/machine-kinds';
import { followRows, nextOf, type Row } from './next-box';

interface Told {
  /** A technician turns from one farm to another, and the farm may ask for other feedings. */
  question: string;
  answers: readonly MissingRemainders[];
}

/** Milliseconds: while a taxi feeds, box after box tells something. */
const pause = 1000;

/** After a feeding: what was left in each box, one after the other. */
@Component({
  selector: 'app-remaining-amount',
  imports: [
    EmptyComponent,
    EndlessScrollDirective,
    IconButtonComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
    ScrollBarDirective,
  ],
  templateUrl: './remaining-amount.component.html',
  styleUrl: './remaining-amount.component.css',
})
export class RemainingAmountComponent {
  private readonly boxes = inject(BoxesListService);
  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly dataHandler = inject(DataHandler);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly taxiNames = inject(PvnSettingsService);
  private readonly ask = injectAsk();

  protected readonly fill = faFillDrip;
  protected readonly taxi = injectMachines(taxis, {
    all: 'all_taxis',
    begins: 'all',
    isOwn: true,
    showsOne: false,
    fits: ({ settings }) => isSet(settings?.['ident']),
  });
  protected readonly box_number = signal('');
  protected readonly scrollSettings = new ScrollSettings<Row>({
    itemMinimumHeight: 50,
    positionIdentifierKey: 'id',
    order: () => [this.box_number(), this.taxi.chosen()?.id].join(' '),
  });

  private readonly question = computed(() => ({
    user_id: this.dataHandler.getUserId(),
    rest_feeding_state: textOf(this.dataHandler.getSettings()['rest_feeding_state']) || 'PER_DAY',
  }));
  /** On the farm's own network there is only one server, which nobody names. */
  private readonly isAlone = computed(
    () => this.permissions.isLocal() || isSet(this.config.is_demo_version()),
  );
  protected readonly asked = injectAsked(() =>
    this.isAlone()
      ? [getBoxesWithoutRemainder(this.question())]
      : this.devices
          .getVelmoraPvnDevices()
          .map(({ device_mac }) => getBoxesWithoutRemainder(this.question(), device_mac)),
  );

  private readonly rows = linkedSignal<Told, readonly Row[]>({
    source: () => ({
      question: JSON.stringify([this.login.getFarmId(), this.question()]),
      answers: this.asked.data() ?? [],
    }),
    computation: ({ question, answers }, previous) =>
      followRows(previous && previous.source.question === question ? previous.value : [], answers),
  });
  protected readonly shown = computed(() => {
    const taxi_id = this.taxi.machine()?.taxi_id;
    const wanted = this.box_number().trim();
    const rows = this.rows().filter(
      (row) =>
        !this.isGone(row) &&
        (!taxi_id || row.taxi_id === taxi_id) &&
        (!wanted || String(row.box_number ?? '').includes(wanted)),
    );
    // Whoever walks along the boxes has the same way on every device, whichever server answers first.
    const servers = this.devices.getVelmoraPvnDevices().map(({ velmora }) => velmora);
    const placeOf = ({ velmora = '' }: Row) => servers.indexOf(velmora);
    return rows.sort((a, b) => placeOf(a) - placeOf(b));
  });
  /** Nobody who searches walks along the boxes. */
  protected readonly next = computed(() =>
    this.box_number().trim() ? undefined : nextOf(this.shown()),
  );

  /** Until it is over no other amount can be entered: its row shows why. */
  private readonly sending = signal<Row['id'] | undefined>(undefined);
  private readonly isSlow = lasting(() => this.sending() !== undefined, 300);
  protected readonly saving = computed(() => (this.isSlow() ? this.sending() : undefined));

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-remaining-amount';
    // A page that ends while it is on its way takes the amount along.
    registerEntries({ hasChanges: () => this.sending() !== undefined, drop: () => undefined });
    const news = new Coalescer();
    inject(DestroyRef).onDestroy(() => news.cancel());
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'EVENT_pvn4_box') news.request(state, pause, () => this.asked.again());
      });
  }

  /** The server misses nothing of a box that is out of use, though nobody has entered it. */
  private isGone({ box_id, box_number, isByOthers, taxi_id, velmora }: Row): boolean {
    if (!isByOthers || box_number === undefined || !this.boxes.hasToldBoxes(velmora)) return false;
    return !this.boxes.getBox({ taxi_id, box_number, box_id });
  }

  protected taxiOf({ taxi_id }: Row): string {
    return this.taxiNames.getTaxiNameByTaxiId(taxi_id) ?? taxi_id;
  }

  /** Two taxis may both have a box 3. */
  protected nameOf(row: Row): string {
    const number = row.box_number ?? '';
    const hasOthers = this.taxiNames.available_pvn().length > 1;
    const box = hasOthers ? `${number} (${this.taxiOf(row)})` : number;
    return this.converters.getExtLabel('rest_for_box', box);
  }

  protected readonly setRemainingAmount = once(async (box: Row): Promise<void> => {
    const amount = await answerOf(this.config, {
      type: 'select_remaining_amount_modal',
      name: this.nameOf(box),
    });
    if (amount === undefined) return;
    this.sending.set(box.id);
    await this.send(box, amount);
    this.sending.set(undefined);
  });

  private async send(box: Row, amount: number): Promise<void> {
    if (!(await this.mayEnter(box))) return;
    const { state } = await this.ask(setRemainingAmount(box, amount), {
      tellRefusal: 'error_saving',
    });
    if (state === 'done') {
      this.change(box, { remaining_amount: amount, isByOthers: false });
      return this.goToNext();
    }
    // The server may have it all the same: what it misses by now tells.
    const isUnsure = state === 'timeout' || state === 'aborted';
    if (isUnsure) this.change(box, { sent: amount, isByOthers: false });
    this.asked.again();
  }

  private change({ id }: Row, part: Partial<Row>): void {
    this.rows.update((rows) => rows.map((row) => (row.id === id ? { ...row, ...part } : row)));
  }

  /** Somebody else may have entered it a moment ago, or have taken the box out of use. */
  private async mayEnter(box: Row): Promise<boolean> {
    const server = this.isAlone() ? undefined : box.velmora;
    const answer = await this.ask(getBoxesWithoutRemainder(this.question(), server), {
      tellSilence: false,
    });
    if (answer.state !== 'done') {
      const part = { name: this.nameOf(box), answer: { ...answer, isMissing: true } };
      reportSave(this.config, [part]);
      return false;
    }
    this.rows.update((rows) => followRows(rows, [answer.data]));
    const row = this.rows().find(({ id }) => id === box.id);
    if (!row?.isByOthers) return true;
    if (this.isGone(row)) {
      const header_no_label = this.nameOf(box);
      this.config.openModal({ type: 'info_dialog', header_no_label, content: 'box_gone' });
      return false;
    }
    const isConfirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header_no_label: this.nameOf(box),
      content: 'rest_by_others',
      ok_button: 'overwrite',
    });
    return isConfirmed !== undefined;
  }

  /** The keyboard goes on where the walk does. */
  private goToNext(): void {
    const next = this.next();
    if (!next) return;
    this.scrollSettings.scrollToKey(next.id);
    const focus = () => this.element.querySelector<HTMLElement>('.next button')?.focus();
    afterNextRender({ read: focus }, { injector: this.injector });
  }
}
