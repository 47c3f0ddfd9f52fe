import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
} from '@angular/core';
import { keepFocus } from '../../controls/keep-focus';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { injectDraft } from '../../core/editing/draft';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { injectSettingsSaving } from '../../areas/settings/settings-saving';
import type { Column } from '../table-header/columns';
import type { StoredPage } from './stored-pages';
import { canMove, moveColumn } from './edit-pages';

/** What an editor works on: a catalogue of columns, and the setting that holds the pages. */
export interface PagesToEdit {
  setting:
    | 'calves_list_settings'
    | 'calf_archive_settings'
    | 'boxes_list_settings'
    | 'boxes_archive_settings';
  saveLabel: LabelKey;
  /** As the farm server has them now. */
  pages: () => StoredPage[];
  newPage: () => StoredPage;
  /** How many columns begin each page and stay there. */
  fixed: number;
  /** The last page is no list of columns: it stays last, and out of sight. */
  keepsLastPage: boolean;
  offered: () => readonly Column[];
  columnOf: (name: string) => Column | undefined;
}

/** Arranges the columns of a table in pages: which stand together, and in which order. */
@Component({
  selector: 'app-column-pages-editor',
  imports: [IconButtonComponent, IconComponent, LabelPipe, SaveComponent],
  templateUrl: './column-pages-editor.component.html',
  styleUrl: './column-pages-editor.component.css',
})
export class ColumnPagesEditorComponent {
  readonly source = input.required<PagesToEdit>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly injector = inject(Injector);
  private readonly sameRecord = injectSameRecord({ isLocal: true });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Pages have no names by which those of two people could be told apart. */
  private readonly draft = injectDraft(() => ({ pages: this.source().pages() }), {
    tell: ({ pages }) =>
      this.listedOf(pages).map((page, at) => [['page_number', at + 1], this.wordsOf(page)]),
  });
  protected readonly saving = injectSettingsSaving(
    this.draft,
    ({ pages }) => {
      this.opened.set(undefined);
      return { [this.source().setting]: pages };
    },
    { isSentOnce: true },
  );
  protected readonly pages = computed(() => this.draft.value().pages);
  protected readonly listed = computed(() => this.listedOf(this.pages()));
  /** The page whose columns are on show, and whether those that it lacks are offered. */
  protected readonly opened = signal<number | undefined>(undefined);
  protected readonly isAdding = signal(false);
  protected readonly canMove = canMove;

  constructor() {
    keepFocus(this.pages);
  }

  private listedOf(pages: readonly StoredPage[]): readonly StoredPage[] {
    return this.source().keepsLastPage ? pages.slice(0, -1) : pages;
  }

  private wordsOf(page: StoredPage): string {
    return this.columnsOf(page)
      .flatMap(({ label }) => (label ? this.converters.getLabel(label) : []))
      .join(', ');
  }

  protected columnsOf({ columns }: StoredPage) {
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

  /** Opens one page, or closes it when it was open. */
  protected open(index: number): void {
    this.opened.update((opened) => (opened === index ? undefined : index));
    this.isAdding.set(false);
  }

  /** It opens below the others, where it may be out of sight. */
  protected addPage(): void {
    const place = this.listed().length;
    this.arrange(this.pages().toSpliced(place, 0, this.source().newPage()));
    this.opened.set(place);
    this.isAdding.set(false);
    afterNextRender(
      () => this.element.querySelector('li.card:last-child')?.scrollIntoView({ block: 'start' }),
      { injector: this.injector },
    );
  }

  protected async deletePage(index: number): Promise<void> {
    const name = this.converters.getExtLabel('page_number', index + 1);
    const isSame = this.sameRecord(name, () => this.pages()[index]?.columns);
    const page = await answerOf(this.config, {
      type: 'delete_page_dialog',
      content: 'delete_page',
      page: index + 1,
    });
    if (page === undefined || !(await isSame())) return;
    this.arrange(this.pages().toSpliced(index, 1));
    this.opened.set(undefined);
  }

  private arrange(pages: StoredPage[]): void {
    this.draft.change({ pages });
  }

  private change(index: number, change: (columns: readonly string[]) => string[]): void {
    this.arrange(
      this.pages().map((page, at) =>
        at === index ? { ...page, columns: change(page.columns) } : page,
      ),
    );
  }

  protected move(page: number, column: number, up: boolean): void {
    this.change(page, (columns) => moveColumn(columns, column, up));
  }

  protected add(page: number, name: string): void {
    this.change(page, (columns) => [...columns, name]);
  }

  protected remove(page: number, column: number): void {
    this.change(page, (columns) => columns.toSpliced(column, 1));
  }
}
