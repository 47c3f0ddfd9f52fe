/** The terms of the health check. Whoever has not agreed to them is asked on each of its pages. */
import { afterNextRender, inject, Injectable } from '@angular/core';
import { Config } from '../../core/app/config';
import { answerOf } from '../../core/window/dialogs';
import { LoginService } from '../../core/session/login-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import { acceptHealthscorerAgreement } from './health-commands';

const type = 'app-health-scorer-notice-of-use';

/** A page that injects it is guarded from then on. */
@Injectable({ providedIn: 'root' })
export class NoticeOfUse {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);
  /** The user has agreed, and the farm server has not answered yet. */
  private isAccepting = false;

  constructor() {
    // It comes with the first page that wants it, which may have been opened by its address.
    afterNextRender(() => this.checkAgreement());
    inject(DataHandler)
      .getMessage()
      .subscribe(({ state }) => {
        if (state === 'NAVIGATE_TO_PAGE' || state === 'EVENT_LOGIN') this.checkAgreement();
      });
  }

  /** Unix seconds at which the user agreed; only a new login tells it. */
  checkNoticeOfUse(): number | undefined {
    return this.login.timestamp_healthscorer_agreement;
  }

  checkAgreement(): void {
    const isGuarded = this.config.current_page.join('/').includes('app-health-scorer');
    const hasToAgree = this.login.getUserLoggedIn() && !this.checkNoticeOfUse();
    if (isGuarded && hasToAgree) void this.openNoticeOfUse();
  }

  async openNoticeOfUse(): Promise<void> {
    const isOpen = this.config.open_modals().some((dialog) => dialog.type === type);
    if (isOpen || this.isAccepting) return;
    const accepts = await answerOf(this.config, { type, accepted: this.checkNoticeOfUse() });
    if (accepts === false) void this.config.navigate('/app-home');
    if (!accepts) return;
    this.isAccepting = true;
    // Without an answer he is asked again on the next page.
    await this.ask(acceptHealthscorerAgreement(), { loading: '' });
    this.isAccepting = false;
  }
}
