import {
  afterNextRender,
  Component,
  computed,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { getAllCalves, getCalvesList } from '../../../areas/feeders/feeder-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAwaited } from '../../../core/transport/asked';
import { EndlessScrollDirective } from '../../../widgets/endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../../../widgets/endless-scroll/scroll-bar.directive';
import { ScrollSettings } from '../../../widgets/endless-scroll/scroll-settings';
import { machinePictures } from '../../../widgets/machines/machine-pictures';
import { entriesOf, fitting, stillOf, withCalf, type CalfEntry } from './calf-entries';
import { HealthScorerResultsComponent } from './health-scorer-results.component';

/** Whom to check next: all calves with their earlier results, or none of them. */
@Component({
  selector: 'app-calf-selection',
  imports: [
    EmptyComponent,
    EndlessScrollDirective,
    HealthScorerResultsComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    NoAnswerComponent,
    ScrollBarDirective,
  ],
  templateUrl: './calf-selection.component.html',
  styleUrl: './calf-selection.component.css',
})
export class CalfSelectionComponent {
  /** The calf judged last; the next one's button lies below it. */
  readonly judged = input<CalfEntry>();
  /** Nothing for a check without a calf. */
  readonly selectCalf = output<CalfEntry | undefined>();

  protected readonly config = inject(Config);
  protected readonly feederPicture = machinePictures.feeder;
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly injector = inject(Injector);
  private readonly permissions = inject(PermissionsService);

  protected readonly scroll = new ScrollSettings<CalfEntry>({
    itemMinimumHeight: 60,
    positionIdentifierKey: 'CALF_iso',
  });
  protected readonly filter_value = signal<string | number>('');
  protected readonly calves_list = signal(entriesOf(this.dataHandler.getCalvesListIso()));
  protected readonly filtered_calves_list = computed(() =>
    fitting(this.calves_list(), String(this.filter_value())),
  );
  protected readonly display_feeder = computed(() => this.devices.getFeedersAsArray().length > 1);
  protected readonly mayCheck = computed(() =>
    this.permissions.getUserAccess('manage', 'health_score'),
  );
  private readonly hasMachines = computed(() => this.devices.areListed());
  /** Feeders tell which calves they have, and then the numbers of these. */
  protected readonly awaited = injectAwaited(
    () =>
      this.calves_list().length > 0 ||
      (this.hasMachines() &&
        this.devices
          .getFeedersAsArray()
          .every(({ feeder_mac }) => this.devices.hasToldCalves(feeder_mac))),
    () =>
      this.devices
        .getFeedersAsArray()
        .map(this.dataHandler.getLastListTimestamp() === undefined ? getCalvesList : getAllCalves),
  );

  constructor() {
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state, data }) => {
        // The storage says it too, of a list that it has cleared: by then the store has a newer one.
        if (state === 'GET_CALVES_LISTS_ISO') {
          this.calves_list.set(entriesOf(this.dataHandler.getCalvesListIso()));
        }
        if (state === 'GET_CALF_LIST_ISO') {
          this.calves_list.update((entries) => withCalf(entries, data));
        }
        // A calf that moves is gone from one feeder before the other one names it: by now both have.
        if (state === 'EVENT_CALF_LIST_CHANGED' || state === 'DELETE_CALVES_LISTS_ISO') {
          const calves = this.dataHandler.getCalvesListIso();
          this.calves_list.update((entries) => stillOf(entries, calves));
        }
      });
  }

  /** Everything is on offer again, and the list stands where it was, or at the calf that was found. */
  comeBack(calf?: CalfEntry): void {
    if (this.filter_value() === '') return;
    this.filter_value.set('');
    const find = () => this.scroll.scrollToKey(calf?.CALF_iso);
    afterNextRender(find, { injector: this.injector });
  }
}
