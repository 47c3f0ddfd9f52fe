import { Component, inject, signal } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { languageTag } from '../../../core/format/languages';
import { LoginService } from '../../../core/session/login-service';
import { DataHandler } from '../../../core/store/data-handler';
import { PageComponent } from '../../../shell/frame/page.component';
import { PrivacyNoticeComponent } from '../../../shell/dialogs/privacy-notice.component';

/** The privacy notice for everybody who has a link to it, in the language that this one names. */
@Component({
  selector: 'app-product-dsgvo',
  imports: [IconComponent, LabelPipe, PageComponent, PrivacyNoticeComponent],
  template: `
    <app-page label="dsgvo_12" [hide_menu_and_logout]="true" [standsAlone]="true">
      @if (dsgvo_loaded() === 'FAILED') {
        <p class="note bad" role="alert">
          <app-icon name="error" />
          <span>{{ 'PVN_107' | label }}<br />{{ 'contact_ov_service' | label }}</span>
        </p>
      } @else if (dsgvo_loaded() === 'SUCCESS') {
        <section class="card"><app-privacy-notice /></section>
      }
    </app-page>
  `,
})
export class ProductDsgvoComponent {
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  protected readonly dsgvo_loaded = signal<'NONE' | 'SUCCESS' | 'FAILED'>('NONE');

  constructor() {
    void this.getTranslations();
  }

  /** Only a language that the app ships, or none: then the app goes on in its own. */
  private async getTranslations(): Promise<void> {
    const { redirect_param: code } = this.login.getRedirect();
    const isLoaded = !code || (await this.dataHandler.loadTranslations(code));
    if (code && isLoaded) document.documentElement.lang = languageTag(code);
    this.login.removeRedirect();
    this.dsgvo_loaded.set(isLoaded ? 'SUCCESS' : 'FAILED');
  }
}
