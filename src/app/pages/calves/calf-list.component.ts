import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Config } from '../../core/app/config';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { leaveForbiddenView } from '../../shell/routes/lost-right';
import { ColumnPagesEditorComponent } from '../../widgets/column-pages/column-pages-editor.component';
import { TabMenuComponent } from '../../widgets/tabs/tab-menu.component';
import { CalfEditTableComponent } from './edit/calf-edit-table.component';
import { CalfArchiveComponent } from './archive/calf-archive.component';
import { OpenArchivedCalf } from './archive/open-archived-calf';
import { injectArchivePages, injectListPages } from './columns/edited-pages';
import { CalfArchiveDetailsComponent } from './details/calf-archive-details.component';
import { CalfDetailsComponent } from './details/calf-details.component';
import { OpenCalf } from './details/open-calf';
import { CalfMultiEditTableComponent } from './edit/calf-multi-edit-table.component';
import { CalfListTableComponent } from './list/calf-list-table.component';
import { tellListAge } from './list/list-age';
import { changesCalves, tabsOf, views, type View, type ViewName } from './views';

/**
 * The calves of the farm: the list, its two kinds of editing, the archive, and the column pages of
 * both. Each is a component of its own, which the template names; all but the list load when they
 * are first shown.
 */
@Component({
  selector: 'app-calf-list',
  imports: [
    CalfEditTableComponent,
    CalfArchiveComponent,
    CalfArchiveDetailsComponent,
    CalfDetailsComponent,
    CalfListTableComponent,
    CalfMultiEditTableComponent,
    ColumnPagesEditorComponent,
    PageComponent,
    TabMenuComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './calf-list.component.html',
  styleUrl: '../../widgets/table/list-page.css',
  providers: [OpenArchivedCalf, OpenCalf],
})
export class CalfListComponent {
  protected readonly config = inject(Config);
  private readonly leaving = inject(CanDeactiveService);
  protected readonly open = inject(OpenCalf);
  protected readonly archived = inject(OpenArchivedCalf);
  protected readonly listPages = injectListPages();
  protected readonly archivePages = injectArchivePages();
  private readonly details = viewChild<CalfDetailsComponent>('details');
  /** How often somebody stayed with what he had entered for a calf. */
  private readonly stays = signal(0);
  /** The way back in the header leads from the calf to the list. Each one serves once. */
  protected readonly wayBack = computed(() => {
    this.stays();
    const isOpen = this.open.calf() ?? this.archived.opened() ?? this.archived.opening();
    return isOpen && (() => void this.goBack());
  });
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);

  protected readonly current_view = signal<ViewName>('VIEW');
  protected readonly view = computed((): View => views[this.current_view()]);
  private readonly mayChangeCalves = computed(
    () =>
      this.permissions.getUserAccess('manage', 'feeder', 'feeder_calf_list') &&
      this.devices.hasDvxDevices() > 0,
  );
  protected readonly tabs = computed(() =>
    tabsOf(this.current_view(), this.mayChangeCalves(), (view) => void this.show(view)),
  );

  constructor() {
    const { config } = this;
    const help = inject(HelpService);
    tellListAge();
    effect(() => {
      if (this.archived.opened()) help.current_identifier = 'velmora-help-drovik-archive-details';
      else if (this.open.calf()) help.current_identifier = 'velmora-help-drovik-calves-details';
      else help.current_identifier = this.view().help;
    });
    // Whoever chooses the page in the menu wants to see the list.
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'EVENT_ENTERING_CURRENT_OPEN_PAGE') void this.show('VIEW');
      });
    // A technician who turns to another farm leaves the calves of the last one.
    const farm = computed(() => config.getTechnicianFarmId());
    effect(() => {
      farm();
      untracked(() => {
        this.closeCalf();
        this.current_view.set('VIEW');
      });
    });
    leaveForbiddenView(
      ['manage', 'feeder', 'feeder_calf_list'],
      () => changesCalves(this.current_view()),
      () => this.show('VIEW'),
    );
    // The last feeder may be taken away.
    effect(() => {
      const isImpossible = changesCalves(this.current_view()) && !this.devices.hasDvxDevices();
      if (isImpossible) untracked(() => void this.show('VIEW'));
    });
    // On a phone the tabs stand where the footer was.
    effect(() => config.setShowFooter(!config.isMobileSize()));
    inject(DestroyRef).onDestroy(() => {
      config.setShowFooter(true);
      this.closeCalf();
    });
  }

  private async goBack(): Promise<void> {
    const isClosed = await this.details()?.onClose();
    if (isClosed === false) this.stays.update((count) => count + 1);
    else this.closeCalf();
  }

  private closeCalf(): void {
    this.open.closeCalfModal();
    this.archived.close();
  }

  /** Entries that are not saved yet keep their view until the user gives them up. */
  private async show(view: ViewName): Promise<void> {
    if (view === this.current_view()) return this.goBack();
    if (!(await this.leaving.canDeactivate())) return;
    this.closeCalf();
    this.current_view.set(view);
  }
}
