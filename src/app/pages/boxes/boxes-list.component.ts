import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Config } from '../../core/app/config';
import { answerOf } from '../../core/window/dialogs';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { leaveForbiddenView } from '../../shell/routes/lost-right';
import { ColumnPagesEditorComponent } from '../../widgets/column-pages/column-pages-editor.component';
import { PhoneRoom } from '../../widgets/phone-room';
import { TabMenuComponent } from '../../widgets/tabs/tab-menu.component';
import { BoxesArchiveComponent } from './archive/boxes-archive.component';
import { BoxDetailComponent } from './detail/box-detail.component';
import { OpenBox } from './detail/open-box';
import { injectArchivePages, injectListPages } from './columns/edited-pages';
import { BoxEditTableComponent } from './edit/box-edit-table.component';
import { BoxesListTableComponent } from './list/boxes-list-table.component';
import { injectPrintBoxes } from './list/print-boxes';
import { BoxSelectTableComponent } from './many/box-select-table.component';
import { changesBoxes, isTicking, tabsOf, viewOf, type Action, type ViewName } from './views';

/**
 * The boxes that the farm's milk taxis feed: the list, and what can be done with one or with many of
 * them. Each is a component of its own; all but the list load when they are first shown.
 */
@Component({
  selector: 'app-boxes-list',
  imports: [
    BoxDetailComponent,
    BoxEditTableComponent,
    BoxesListTableComponent,
    BoxSelectTableComponent,
    BoxesArchiveComponent,
    ColumnPagesEditorComponent,
    PageComponent,
    TabMenuComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './boxes-list.component.html',
  styleUrl: '../../widgets/table/list-page.css',
  providers: [OpenBox],
})
export class BoxesListComponent {
  protected readonly config = inject(Config);
  private readonly help = inject(HelpService);
  private readonly leaving = inject(CanDeactiveService);
  private readonly permissions = inject(PermissionsService);
  private readonly printBoxes = injectPrintBoxes();
  protected readonly open = inject(OpenBox);
  protected readonly listPages = injectListPages();
  protected readonly archivePages = injectArchivePages();
  /** The way back in the header leads from the box to the list. */
  protected readonly wayBack = computed(() => {
    const isOpen = this.open.opened() ?? this.open.opening();
    return isOpen && (() => this.open.close());
  });

  protected readonly current_view = signal<ViewName>('VIEW');
  protected readonly view = computed(() => viewOf(this.current_view()));
  /** The archive opens its boxes itself. */
  protected readonly isArchivedBoxOpen = linkedSignal<ViewName, boolean>({
    source: this.current_view,
    computation: () => false,
  });
  protected readonly hide_tabs = computed(() => this.isArchivedBoxOpen() || !!this.open.opened());
  /** A list, so that another one begins anew. */
  protected readonly ticking = computed(() => [this.current_view()].filter(isTicking));
  private readonly mayChangeBoxes = computed(() =>
    this.permissions.getUserAccess('manage', 'pvn', 'pvn_boxes_list'),
  );
  protected readonly tabs = computed(() => {
    const canPrint = !this.permissions.isApp() && !this.config.is_demo_version();
    const rights = { mayChangeBoxes: this.mayChangeBoxes(), canPrint };
    return tabsOf(this.current_view(), rights, (name) => void this.choose(name));
  });

  constructor() {
    const { config } = this;
    effect(() => {
      const isOpen = this.open.opened() !== undefined;
      this.help.current_identifier = isOpen
        ? 'velmora-help-taxi-boxes-list-details'
        : this.view().help;
    });
    // Whoever chooses the page in the menu wants to see the list.
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state !== 'EVENT_ENTERING_CURRENT_OPEN_PAGE') return;
        this.open.close();
        void this.choose('VIEW');
      });
    // A technician who turns to another farm leaves the boxes of the last one.
    const farm = computed(() => config.getTechnicianFarmId());
    effect(() => {
      farm();
      untracked(() => {
        this.open.close();
        this.current_view.set('VIEW');
      });
    });
    leaveForbiddenView(
      ['manage', 'pvn', 'pvn_boxes_list'],
      () => changesBoxes(this.current_view()),
      () => this.choose('VIEW'),
    );
    // On a phone the tabs stand where the footer was.
    effect(() => config.setShowFooter(!config.isMobileSize()));
    // The rows need the room of small windows until somebody asks for the filters.
    const { hidesFilter } = inject(PhoneRoom);
    const hadNoFilter = config.hide_filter() && !hidesFilter();
    if (['xs', 'sm', 'md'].includes(config.window_size())) config.hide_filter.set(true);
    inject(DestroyRef).onDestroy(() => {
      config.setShowFooter(true);
      config.hide_filter.set(hadNoFilter || hidesFilter());
    });
  }

  /** Entries that are not saved yet keep their view until the user gives them up. */
  private async choose(name: ViewName | Action): Promise<void> {
    if (name === this.current_view() || !(await this.leaving.canDeactivate())) return;
    if (name !== 'ACTIVATE' && name !== 'PRINT') return this.current_view.set(name);
    this.current_view.set('VIEW');
    if (name === 'PRINT') return this.printBoxes();
    await answerOf(this.config, { type: 'app-activate-boxes-modal' });
    this.help.current_identifier = this.view().help;
  }
}
