/*
 * Works on a draft of the saved list beside the list that the filter service holds. On one tab the
 * draft is changed step by step; on the other it gets the new entry only when the user saves. Both
 * ways end in save, which takes the final list from the draft, hands it to the service and closes
 * the dialog only on success. Changing the tab drops the draft, so unsaved moves and deletions do
 * not get into what the other tab saves.
 */
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import { keepFocus } from '../../controls/keep-focus';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { injectDraft } from '../../core/editing/draft';
import { once } from '../../core/editing/once';
import { registerEntries } from '../../core/editing/section-entries';
import { TabButtonComponent } from '../tabs/tab-button.component';
import { FilterService, type FilterList } from './filter-service';
import {
  minimizeFilterInstances,
  type FilterState,
  type SavedFilter,
  type SaveFilterContent,
} from './filters';

type TabId = 'SAVE' | 'EDIT';

/**
 * "satisfies" checks the ids and icon names, while "as const" keeps them as exact literals for the
 * template.
 */
const tabs = [
  { id: 'SAVE', label: 'save', icon: 'save' },
  { id: 'EDIT', label: 'edit', icon: 'edit' },
] as const satisfies { id: TabId; label: string; icon: IconName }[];

/**
 * A single row that still holds '' or 0 counts as no filter. Two rows without values do not.
 */
const isEmpty = ({ filter_instances: rows }: FilterState) =>
  rows.length === 1 && !rows[0]?.filter_value;

/**
 * Adds this dialog to the shared list of dialog types, from which ModalRequest and ModalBody know
 * what content it is opened with.
 */
declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'app-list-search-modal': Dialog<{ content: SaveFilterContent }>;
  }
}

/** Keeps a page's present filter under a name, or puts the kept ones in order. */
@Component({
  selector: 'app-list-search-modal',
  imports: [
    DialogButtonsComponent,
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    TabButtonComponent,
  ],
  templateUrl: './list-search-modal.component.html',
  styleUrl: './list-search-modal.component.css',
  host: { class: 'dialog' },
})
export class ListSearchModalComponent implements ModalBody<'app-list-search-modal'> {
  readonly settings = input.required<ModalRequest<'app-list-search-modal'>>();
  readonly close = output<undefined>();

  private readonly config = inject(Config);
  private readonly filterService = inject(FilterService);

  private readonly content = computed(() => this.settings().content);
  protected readonly tabs = tabs;
  /** Without a filter there is nothing to save. */
  protected readonly selected_tab = linkedSignal<TabId>(() =>
    isEmpty(this.content().filter) ? 'EDIT' : 'SAVE',
  );
  protected readonly filter_name = signal('');
  protected readonly saved = computed(
    () => this.filterService.getFilterSettingsCopy(this.content().filter_type) ?? [],
  );
  /**
   * An exact comparison: capitals and blanks count. The entry that it finds is the one that
   * withNewFilter replaces.
   */
  protected readonly filter_name_in_use = computed(() =>
    this.saved().some((filter) => filter.filter_settings_name === this.filter_name()),
  );
  /** As the user puts it, with what others save meanwhile; each look at the tab begins anew. */
  private readonly draft = injectDraft((): FilterList => ({ filters: this.saved() }), {
    keys: { filters: ({ filter_settings_name }) => filter_settings_name },
    // The last one to put a list in order is right.
    tell: () => [],
  });
  protected readonly filter_copy = computed(() => this.draft.value().filters);
  /** Label key of what stands in the way of saving. */
  protected readonly obstacle = computed(() => {
    // The first hindrance found is the one told. A name is asked for only on the tab for saving;
    // undefined means that saving may go ahead.
    if (this.config.is_demo_version()) return 'demo_saves_nothing';
    if (!this.filterService.filtersReceived()) return 'filters_not_loaded';
    return this.selected_tab() === 'SAVE' && !this.filter_name() ? 'enter_filter_name' : undefined;
  });

  constructor() {
    // Moving an entry renders the list anew; the focus has to stay with the entry that was moved.
    keepFocus(this.filter_copy);
    // The answer may have been lost on a weak network, and nobody else would ask again.
    if (!this.filterService.filtersReceived()) void this.filterService.getFilterSettings();
    // A name typed on the tab for saving counts as an unsaved entry, and dropping it empties the
    // field.
    registerEntries({
      hasChanges: () => this.selected_tab() === 'SAVE' && this.filter_name() !== '',
      drop: () => this.filter_name.set(''),
    });
    // inject works only while the component is being constructed, so the element is fetched here
    // for the callbacks below.
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The name is all that is missing.
    afterNextRender({ read: () => element.querySelector('input')?.focus() });
    // The keyboard of a phone leaves no room below the field.
    afterRenderEffect({
      // Runs after rendering, when the note is already in the page. Reading the signal makes it
      // run again once the name starts or stops being in use.
      read: () => {
        const warning = this.filter_name_in_use() && element.querySelector('.note');
        if (warning) warning.scrollIntoView({ block: 'nearest' });
      },
    });
  }

  protected selectTab(tab: TabId): void {
    this.selected_tab.set(tab);
    this.draft.drop();
  }

  /**
   * Takes over the name of a kept filter, which makes filter_name_in_use true and so announces the
   * replacement.
   */
  protected setFilterName({ filter_settings_name }: SavedFilter): void {
    this.filter_name.set(filter_settings_name);
  }

  /**
   * The inner splice runs first and takes the entry out; the outer one puts it back into the
   * shortened list. With Young, Old, Ill, index 0 and step 1, Old and Ill remain and Young goes in
   * at place 1. The sum of index and step must not be negative, as splice would count it from the
   * end.
   */
  protected moveColumn(index: number, step: 1 | -1): void {
    const filters = [...this.filter_copy()];
    filters.splice(index + step, 0, ...filters.splice(index, 1));
    this.draft.change({ filters });
  }

  protected removeColumn(index: number): void {
    this.draft.change({ filters: this.filter_copy().toSpliced(index, 1) });
  }

  protected readonly save = once(async (): Promise<void> => {
    if (this.obstacle()) return;
    // Read before the first await, as the user could change the tab while the answer is on its
    // way.
    const isNew = this.selected_tab() === 'SAVE';
    if (isNew) this.draft.change({ filters: this.withNewFilter() });
    const { filters } = (await this.draft.toSave()) ?? { filters: [] };
    const { filter_type } = this.content();
    const isSaved = await this.filterService.saveFilterSettings(filter_type, filters, this.draft);
    // After a failure the dialog stays open. The new entry is taken out of the draft again, while
    // an order made by hand is kept for another try.
    if (isSaved) this.close.emit(undefined);
    else if (isNew) this.draft.drop();
  });

  /** A filter of the same name gives up its place. */
  private withNewFilter(): SavedFilter[] {
    // Only the rows are cut down to what the server keeps; the switches and the sort order go
    // along as they are.
    const { filter_instances, ...filter } = this.content().filter;
    const entry: SavedFilter = {
      ...filter,
      filter_settings_name: this.filter_name(),
      filter_instances: minimizeFilterInstances(filter_instances),
    };
    const list = this.saved();
    const place = list.findIndex(
      ({ filter_settings_name }) => filter_settings_name === entry.filter_settings_name,
    );
    // With Young, Old, Ill kept, "Old" is found at place 1 and replaced there, while "Mine" gives
    // -1 and goes to the end. Both return a new array and leave the saved list alone.
    return place < 0 ? [...list, entry] : list.with(place, entry);
  }
}
