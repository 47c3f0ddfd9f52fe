import {
  Component,
  computed,
  DestroyRef,
  inject,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { codeValidity } from '../../areas/machines/machine-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { SilentServerComponent } from '../../controls/state/silent-server.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import { injectCountdown } from '../../core/app/countdown';
import { lasting } from '../../core/app/lasting';
import { LabelPipe } from '../../core/format/label.pipe';
import { DataHandler } from '../../core/store/data-handler';
import { keyOf } from '../../core/store/tables';
import { injectAsk, takeAnswer, type Answer, type Command } from '../../core/transport/ask';
import type { ServerMessage } from '../../core/transport/protocol';
import { WsHandler } from '../../core/transport/ws-handler';
import { recordOf } from '../../core/values';
import { PageComponent } from '../../shell/frame/page.component';
import { LanguageFlagsComponent } from '../../shell/language-flags.component';
import { languageTag } from '../../core/format/languages';
import { RegistrationCodeComponent } from '../../shell/loading-screen/registration-code.component';
import { AccountFormComponent } from './account-form.component';
import {
  getLanguages,
  getRegistrationId,
  registerFarm,
  resumeRegistration,
  type FarmAccount,
  type Registration,
} from '../../areas/registration/registration-commands';

type Step =
  'language' | 'device' | 'registration' | 'registration_successfull' | 'registration_failed';

/**
 * Opens the account of a new farm at the cloud service: a code that somebody enters on one of the
 * farm's machines proves that there is a farm.
 */
@Component({
  selector: 'app-registration',
  imports: [
    AccountFormComponent,
    EmptyComponent,
    IconComponent,
    LabelPipe,
    LanguageFlagsComponent,
    PageComponent,
    RegistrationCodeComponent,
    SilentServerComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './registration.component.html',
  styleUrl: './registration.component.css',
})
export class RegistrationComponent {
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly wsHandler = inject(WsHandler);
  private readonly ask = injectAsk();
  private readonly end = inject(DestroyRef);

  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');
  protected readonly step = signal<Step>('language');
  protected readonly languages = signal<readonly string[]>([]);
  /** Nobody can go on without an answer of the cloud. */
  protected readonly isMissing = computed(
    () => this.languages().length === 0 || (this.step() === 'device' && !this.registration()),
  );
  protected readonly isRefused = signal(false);
  private readonly answer = signal<Answer | undefined>(undefined);
  /** The cloud has not answered, and may still open the account. */
  protected readonly isUnsure = computed(() => this.answer()?.state === 'timeout');
  protected readonly isSilent = lasting(() => this.isMissing() && !this.isRefused(), 3000);
  private question = new AbortController();
  private readonly language = signal('');
  protected readonly registration = signal<Registration | undefined>(undefined);
  /** Until the code is worth nothing. */
  protected readonly countdown = injectCountdown(() => this.giveUp());

  /** The header's way back from a failure leads to what was typed. */
  protected readonly backToForm = computed(() =>
    this.step() === 'registration_failed' ? () => this.go('registration') : undefined,
  );

  constructor() {
    // The new password must not cross the farm network.
    this.wsHandler.setVelmoraConnectionType('CLOUD');
    this.wsHandler.websocket_connection_state_callback = (up) => up && void this.resume();
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state, data }) => {
        if (state === 'SET_REGISTRATION_TOKEN') this.codeEntered(data);
      });
    this.end.onDestroy(() => {
      this.wsHandler.websocket_connection_state_callback = undefined;
      this.question.abort();
    });
    if (this.wsHandler.getCloudServerState() === 'CONNECTED') void this.loadLanguages();
  }

  protected async changeLanguage(code: string): Promise<void> {
    this.language.set(code);
    if (await this.dataHandler.loadTranslations(code)) {
      document.documentElement.lang = languageTag(code);
    }
    this.go('device');
    await this.requestCode();
  }

  private async requestCode(): Promise<void> {
    const registration = await this.insist(getRegistrationId());
    if (!registration) return;
    this.registration.set(registration);
    this.countdown.start(codeValidity);
  }

  protected async registerFarm(account: FarmAccount): Promise<void> {
    const registration = this.registration();
    if (!registration) return;
    const command = registerFarm(account, registration, this.language());
    // Whoever has gone back to the form is at his next try.
    const onShow = () => this.step() === 'registration_failed' && this.answer();
    takeAnswer(await this.ask(command, { loading: 'LOGIN' }), onShow, (answer) => {
      const { state } = answer;
      // Whoever has left, or registered with the next try, is done with it.
      if (this.end.destroyed || this.step() === 'registration_successfull') return;
      if (state === 'done') {
        this.countdown.stop();
        this.registration.set(undefined);
      }
      this.answer.set(answer);
      this.go(state === 'done' ? 'registration_successfull' : 'registration_failed');
    });
  }

  protected returnToLogin(): void {
    void this.config.navigate('/app-login-dialog');
  }

  /** What had the focus is gone: the keyboard goes on from the top. */
  private go(step: Step): void {
    this.step.set(step);
    this.config.scrollToTop();
    this.room().nativeElement.focus({ preventScroll: true });
  }

  private async loadLanguages(): Promise<void> {
    const languages = await this.insist(getLanguages());
    if (languages) this.languages.set(languages);
  }

  /** A silent cloud is asked until it answers. */
  private async insist<T>(command: Command<T>): Promise<T | undefined> {
    this.question.abort();
    const { signal } = (this.question = new AbortController());
    this.isRefused.set(false);
    while (!signal.aborted) {
      const answer = await this.ask(command, { loading: '', signal });
      if (answer.state === 'done') return answer.data;
      if (answer.state === 'refused') {
        this.isRefused.set(true);
        break;
      }
    }
    return undefined;
  }

  /** For what is missing now. */
  protected askAgain(): void {
    if (this.languages().length === 0) void this.loadLanguages();
    else if (this.isMissing()) void this.requestCode();
  }

  private codeEntered({ message, data }: ServerMessage): void {
    const { initial_device, registration_id } = recordOf(data);
    const registration = this.registration();
    const own = registration?.registration_id;
    // Others register at the same time. Not every machine says which code it was.
    if (!registration || keyOf(registration_id ?? own) !== own) return;
    if (message === 'SUCCESS' && initial_device) this.go('registration');
  }

  /** The connection is back. */
  private async resume(): Promise<void> {
    this.askAgain();
    const registration = this.registration();
    if (!registration) return;
    const { state } = await this.ask(resumeRegistration(registration), { loading: '' });
    if (state === 'refused') this.giveUp();
  }

  /** Whoever stays with what he has typed can still send it, and hears what the cloud says. */
  private giveUp(): void {
    this.countdown.stop();
    this.returnToLogin();
  }
}
