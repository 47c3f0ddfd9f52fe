/*
 * Lets the user arrange columns in pages and saves all pages as one setting. The source gives the
 * stored pages; pages is a working copy that each edit replaces with a new array, and hasChanges
 * compares the two. Saving sends the working copy with its pages closed, and guardChanges is told
 * of entries that are not saved.
 */
import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { setSettings } from '../../../areas/settings/settings-commands';
import { sameJson } from '../../../core/store/tables';
import { injectAsk } from '../../../core/transport/ask';
import { guardChanges } from '../../../shell/guard-changes';
import type { Column } from '../../../widgets/table-header/columns';
import type { StoredPage } from '../columns/stored-pages';
import { canMove, closedPages, moveColumn, openPage } from './edit-pages';

/** What an editor works on: a catalogue of columns, and the setting that holds the pages. */
export interface PagesToEdit {
  setting: 'calves_list_settings' | 'calf_archive_settings';
  saveLabel: LabelKey;
  /** As the farm server has them now. */
  pages: () => StoredPage[];
  newPage: () => StoredPage;
  /** The last page is no list of columns: it stays last, and out of sight. */
  keepsLastPage: boolean;
  offered: () => readonly Column[];
  columnOf: (name: string) => Column | undefined;
}

/** Arranges the columns of a table in pages: which stand together, and in which order. */
@Component({
  selector: 'app-column-pages-editor',
  imports: [IconComponent, WaitButtonComponent],
  templateUrl: './column-pages-editor.component.html',
  styleUrl: './column-pages-editor.component.css',
})
export class ColumnPagesEditorComponent {
  readonly source = input.required<PagesToEdit>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly ask = injectAsk();
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * Equal content keeps the old reference, so the working copy is not reset and unsaved edits
   * survive.
   */
  private readonly stored = computed(() => this.source().pages(), { equal: sameJson });
  /** Begins anew only when these pages were changed elsewhere, not with every change of a setting. */
  protected readonly pages = linkedSignal(() => this.stored());
  /**
   * Only the end is cut off, so an index in this list is also the index in pages.
   */
  protected readonly listed = computed(() =>
    this.source().keepsLastPage ? this.pages().slice(0, -1) : this.pages(),
  );
  /**
   * Both sides are closed first, so merely opening a page or showing more columns is no change.
   */
  protected readonly hasChanges = computed(
    () => !sameJson(closedPages(this.pages()), closedPages(this.stored())),
  );
  protected readonly save_state = signal<'NONE' | 'SUCCESS' | 'ERROR'>('NONE');
  protected readonly canMove = canMove;

  constructor() {
    guardChanges(() => this.hasChanges());
  }

  protected columnsOf({ columns }: StoredPage) {
    // index is the place among the stored names, which move and remove need. With A, X, B and X
    // unknown to the source, B is shown second but keeps index 2.
    return columns.flatMap((name, index) => {
      const column = this.source().columnOf(name);
      return column ? { ...column, index } : [];
    });
  }

  protected addable({ columns }: StoredPage): readonly Column[] {
    return this.source()
      .offered()
      .filter(({ name }) => !columns.includes(name));
  }

  protected open(index: number): void {
    this.pages.update((pages) => openPage(pages, index));
  }

  /** It opens below the others, where it may be out of sight. */
  protected addPage(): void {
    const { keepsLastPage, newPage } = this.source();
    // With three pages and keepsLastPage, place is 2, just before the hidden last page. The index
    // -1 closes the others first, so the new page is the only open one.
    this.pages.update((pages) => {
      const place = keepsLastPage ? pages.length - 1 : pages.length;
      return openPage(pages, -1).toSpliced(place, 0, { ...newPage(), config_open: true });
    });
    // The new card is drawn only with the next render. The injector is passed because this runs
    // outside an injection context.
    afterNextRender(
      () => this.element.querySelector('li.card:last-child')?.scrollIntoView({ block: 'start' }),
      { injector: this.injector },
    );
  }

  protected deletePage(index: number): void {
    this.config.openModal({
      type: 'delete_page_dialog',
      content: 'delete_page',
      page: index + 1,
      // Without a page from the dialog nothing is deleted. Otherwise the index of the call counts,
      // not the number shown, which is one higher.
      callback: (page) => {
        if (page !== undefined) this.pages.update((pages) => pages.toSpliced(index, 1));
      },
    });
  }

  /**
   * The callback gets the current page and returns only the fields to replace; the other pages
   * stay the same objects.
   */
  protected change(index: number, change: (page: StoredPage) => Partial<StoredPage>): void {
    this.pages.update((pages) =>
      pages.map((page, at) => (at === index ? { ...page, ...change(page) } : page)),
    );
  }

  /** The button that was pressed moves along with its column, and keeps the focus. */
  protected move(page: number, column: number, up: boolean): void {
    this.change(page, ({ columns }) => ({ columns: moveColumn(columns, column, up) }));
    // Finds the moved name at its new place. Moving index 1 of a, b, c down gives a, c, b, and
    // slice(2) then starts with b.
    const [name] = this.pages()[page]?.columns.slice(up ? column - 1 : column + 1) ?? [];
    // Deferred, so that the buttons can be redrawn at their new place before one is focused.
    setTimeout(() => {
      const buttons = this.element.querySelectorAll<HTMLButtonElement>(`[data-move="${name}"]`);
      const [first, last] = [buttons[0], buttons[buttons.length - 1]];
      (up ? first : last)?.focus();
    });
  }

  protected readonly toggleMore = ({ show_more_columns }: StoredPage) => ({
    show_more_columns: !show_more_columns,
  });

  protected add(page: number, name: string): void {
    this.change(page, ({ columns }) => ({ columns: [...columns, name] }));
  }

  protected remove(page: number, column: number): void {
    this.change(page, ({ columns }) => ({ columns: columns.toSpliced(column, 1) }));
  }

  protected async save(): Promise<void> {
    // The working copy takes on the same closed form that is sent.
    const pages = closedPages(this.pages());
    this.pages.set(pages);
    this.save_state.set('NONE');
    const { state } = await this.ask(setSettings({ [this.source().setting]: pages }));
    // An abort is neither success nor failure, so the state stays at NONE.
    if (state === 'aborted') return;
    this.save_state.set(state === 'done' ? 'SUCCESS' : 'ERROR');
    // Success disappears after two seconds; an error stays until the next save.
    if (state === 'done') setTimeout(() => this.save_state.set('NONE'), 2000);
  }
}
