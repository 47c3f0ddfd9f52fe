import { Component, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { SopFailure } from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DataHandler } from '../../../core/store/data-handler';
import { answerOf } from '../../../core/window/dialogs';
import { LoadingComponent } from '../../../shell/card/loading.component';
import { PageComponent } from '../../../shell/frame/page.component';
import { SopEditComponent } from '../editor/sop-edit.component';
import { SopViewComponent } from '../player/sop-view.component';
import { SopListComponent } from './sop-list.component';

/** The page of the work instructions: their list, or the one that somebody follows or writes. */
@Component({
  selector: 'app-sop-overview',
  imports: [LoadingComponent, PageComponent, SopEditComponent, SopListComponent, SopViewComponent],
  templateUrl: './sop-overview.component.html',
  styles: 'loading { flex: 1 }',
})
export class SopOverviewComponent {
  private readonly library = inject(SopLibrary);
  private readonly permissions = inject(PermissionsService);
  protected readonly service = inject(SopService);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected readonly isOpen = computed(() => this.service.current() !== 'overview');
  protected readonly close = () => this.service.navigate('');

  constructor() {
    effect(() => {
      const { current, id } = this.config.current_params;
      if (current) untracked(() => this.follow(current, id));
    });
    // Nobody tells what others have released, and the list may stay open for a day.
    effect(() => {
      this.config.minute();
      if (!this.isOpen()) untracked(() => this.library.refresh());
    });
    effect(() => {
      const failure = this.library.error_in_view();
      if (failure) untracked(() => void this.tell(failure));
    });
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => state === 'EVENT_ENTERING_CURRENT_OPEN_PAGE' && this.close());
  }

  /** An address leads into the editor only those who may change manuals. */
  private follow(mode: string, id?: string): void {
    const mayEdit = this.permissions.getUserAccess('manage', 'sop');
    this.service.navigate(mode === 'edit' && !mayEdit ? 'view' : mode, id);
  }

  private async tell({ text, code }: SopFailure): Promise<void> {
    const hasCode = code && this.permissions.isSopDeveloper();
    const words = this.converters.getLabel(text) + (hasCode ? ` (${code})` : '');
    this.library.error_in_view.set(undefined);
    await answerOf(this.config, {
      type: 'info_dialog',
      content_no_label: words,
      ok_button: 'close',
    });
  }
}
