import { inject, Injectable } from '@angular/core';
import { LoginService } from '../../core/session/login-service';
import { DataHandler } from '../../core/store/data-handler';
import { deviceLanguages, languageTag } from '../../core/format/languages';

/** Milliseconds after which texts that could not be fetched are tried again. */
const retryAfter = 5000;

/** What the first page waits for: whether somebody is logged in, and texts in a language. */
@Injectable({ providedIn: 'root' })
export class FirstPage {
  private readonly login = inject(LoginService);
  private readonly dataHandler = inject(DataHandler);
  readonly ready = this.prepare();

  private async prepare(): Promise<void> {
    await this.login.restored();
    await this.showTexts();
  }

  private async showTexts(): Promise<void> {
    // A restored login brings the texts of its farm. Nobody else has chosen a language yet.
    if (this.login.getUserLoggedIn()) return;
    for (const language of [...deviceLanguages(), 'en']) {
      if (!(await this.dataHandler.loadTranslations(language))) continue;
      document.documentElement.lang = languageTag(language);
      return;
    }
    // The page goes on with the few texts that come with the app's code.
    setTimeout(() => void this.showTexts(), retryAfter);
  }
}
