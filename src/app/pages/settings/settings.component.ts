import { faGears } from '@fortawesome/free-solid-svg-icons';
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FoldComponent } from '../../controls/fold/fold.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { DataHandler } from '../../core/store/data-handler';
import { PageComponent } from '../../shell/frame/page.component';
import { injectDisplayWords } from '../../widgets/display-settings/display-words';
import { DisplayPanelComponent } from './display-panel.component';
import { appSettingsOf } from './general-settings';
import { injectSettingsForm } from './settings-draft';

/** Language, units and dates alone, for whoever is logged in. */
@Component({
  selector: 'app-settings',
  imports: [DisplayPanelComponent, FoldComponent, LabelPipe, PageComponent, SaveComponent],
  template: `
    <app-page label="ur_settings_general" icon="cogs" [standsAlone]="true">
      @if (form.draft.value(); as settings) {
        <app-fold [heading]="'ur_settings_general' | label" [icon]="picture" [(open)]="isOpen">
          <ng-template>
            <app-display-panel [settings]="settings" (changed)="form.draft.change($event)" />
            <app-save label="save_general_settings" [saving]="form.saving" />
          </ng-template>
        </app-fold>
      }
    </app-page>
  `,
})
export class SettingsComponent {
  protected readonly form = injectSettingsForm(appSettingsOf, { tell: injectDisplayWords() });
  protected readonly picture = faGears;
  protected readonly isOpen = signal(false);

  constructor() {
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'SELECT_FARM') this.isOpen.set(false);
      });
  }
}
