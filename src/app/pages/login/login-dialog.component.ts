import { NgTemplateOutlet } from '@angular/common';
import type { LabelKey } from '../../core/format/label-keys';
import {
  Component,
  DestroyRef,
  effect,
  inject,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { VncDvxDemoService, VncPjDemoService } from '../../areas/displays/display-demos';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { demoLanguages } from '../../core/format/languages';
import { answerOf } from '../../core/window/dialogs';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { StorageService } from '../../core/storage/storage-service';
import { DataHandler } from '../../core/store/data-handler';
import type { ServerState } from '../../core/transport/protocol';
import { WsHandler } from '../../core/transport/ws-handler';
import { textOf } from '../../core/values';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { FooterComponent } from '../../shell/frame/footer.component';
import { OpenedDetail } from '../../shell/frame/opened-detail';
import { LanguageFlagsComponent } from '../../shell/language-flags.component';
import { LoginFlow, type Credentials } from './login-flow';
import { LoginPanelComponent } from './login-panel.component';
import { PasswordRecoveryComponent } from './password-recovery.component';

type Server = 'CLOUD' | 'LOCAL';
type View = 'login' | 'recovery' | 'demo';

/** Logs in to the cloud, to the farm server or to the demo farm. */
@Component({
  selector: 'app-login-dialog',
  imports: [
    IconComponent,
    FooterComponent,
    LanguageFlagsComponent,
    LoginPanelComponent,
    NgTemplateOutlet,
    PasswordRecoveryComponent,
    LabelPipe,
  ],
  templateUrl: './login-dialog.component.html',
  styleUrl: './login-dialog.component.css',
})
export class LoginDialogComponent {
  private readonly config = inject(Config);
  protected readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly storage = inject(StorageService);
  private readonly wsHandler = inject(WsHandler);
  private readonly flow = inject(LoginFlow);
  private readonly build = inject(BUILD_SETTINGS);
  private readonly feederDemo = inject(VncDvxDemoService);
  private readonly scaleDemo = inject(VncPjDemoService);
  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');

  protected readonly demo_languages = demoLanguages;
  protected readonly view = signal<View>('login');
  protected readonly isApp = this.permissions.isApp();
  protected readonly hasCloud = !this.permissions.isLocalBrowser();
  protected readonly hasLocal = !this.permissions.isVelnet();
  protected readonly isBlocked = this.wsHandler.localServerBlocked();

  protected readonly open = signal<Server | undefined>(this.hasCloud ? 'CLOUD' : 'LOCAL');
  protected readonly problem = signal<LabelKey | undefined>(undefined);
  protected readonly cloud = signal<ServerState>('CLOSED');
  protected readonly local = signal<ServerState>('CLOSED');
  protected readonly local_url = signal('');
  private typedUser = '';

  constructor() {
    if (this.isApp) {
      // After a login on the farm network the cloud is the other way; else the user chooses.
      if (!this.permissions.isLocal()) this.open.set(undefined);
      this.config.setEnvironment('VELMORA.APP');
      void this.readAddress();
    }
    this.flow.resetConnection();

    const opened = inject(OpenedDetail);
    effect(() => opened.set(this.view() === 'login' ? undefined : () => this.show('login')));
    inject(DestroyRef).onDestroy(() => opened.set(undefined));

    const look = () => {
      this.cloud.set(this.wsHandler.getCloudServerState());
      this.local.set(this.wsHandler.getLocalServerState());
    };
    look();
    const poll = setInterval(look, 300);
    inject(DestroyRef).onDestroy(() => clearInterval(poll));

    // Heard before anybody else opens a page: one that the address asked for replaces this one.
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        const isIn = state === 'ONLINE_STATE_CHANGED' && this.login.getUserLoggedIn();
        if (isIn) void this.config.navigate('/app-home');
      });
  }

  /** The button that led here is gone: the keyboard goes on from the top. */
  protected show(view: View): void {
    this.view.set(view);
    const room = this.room().nativeElement;
    room.scrollTop = 0;
    room.focus();
  }

  protected toggle(server: Server): void {
    this.open.update((open) => (open === server ? undefined : server));
    this.problem.set(undefined);
  }

  protected async logIn(type: Server, credentials: Credentials): Promise<void> {
    this.problem.set(undefined);
    if (this.flow.isDemoAccount(credentials)) {
      this.typedUser = credentials.user;
      this.show('demo');
      return;
    }
    this.problem.set(await this.flow.logIn(type, credentials));
  }

  /** An old version stays old, whatever is typed. */
  protected forgetDenial(): void {
    this.problem.update((problem) => (problem === 'please_update' ? problem : undefined));
  }

  protected register(): void {
    void this.config.navigate('/app-registration');
  }

  /** The displays of a feeder and of a scale can be tried by whoever knows their word. */
  protected showDrovik(): void {
    void this.openDisplay('app-vnc-dvx-login-modal', '/vnc-dvx-demo-page', () =>
      this.feederDemo.setDvxDemoLogin(true),
    );
  }

  protected showScalora(): void {
    void this.openDisplay('app-vnc-pj-login-modal', '/vnc-pj-demo-page', () =>
      this.scaleDemo.setPjDemoLogin(true),
    );
  }

  private async openDisplay(
    type: 'app-vnc-dvx-login-modal' | 'app-vnc-pj-login-modal',
    page: string,
    admit: () => void,
  ): Promise<void> {
    if (!(await answerOf(this.config, { type }))) return;
    admit();
    await this.config.navigate(page);
  }

  protected startDemo(language: string): void {
    this.show('login');
    void this.flow.startDemo(language, this.typedUser);
  }

  protected async editAddress(): Promise<void> {
    const local_url = this.local_url();
    const address = await answerOf(this.config, { type: 'edit_ip_dialog', local_url });
    if (!address) return;
    this.local_url.set(address);
    this.storage.saveData('local_url', address);
    this.wsHandler.setLocalUrl(address);
  }

  private async readAddress(): Promise<void> {
    const { default_local_url } = this.build;
    this.local_url.set(
      textOf(await this.storage.getStorage('local_url', default_local_url)) ?? default_local_url,
    );
  }
}
