/** The app's side of the desktop shell: the window's place on the screen, and links. */
import type { Services } from '../../services';
import type { Platform } from '../../platform/platform';

const storageKey = 'ELECTRON_WINDOW_SIZE';

export class ElectronService {
  private debounceStorage?: ReturnType<typeof setTimeout>;

  constructor(private readonly platform: Platform) {}

  initClasses({
    permissionsService,
    storage,
  }: Pick<Services, 'permissionsService' | 'storage'>): void {
    const { shell } = this.platform;
    if (!shell || !permissionsService.isApp()) return;
    void storage
      .storageReady()
      .then(() => storage.getStorage(storageKey, undefined))
      .catch(() => undefined)
      .then((settings) => {
        if (settings !== undefined) shell.send('setWindowSettingsToMain', settings);
      });
    shell.receive('getWindowSettingsFromMain', (settings) => {
      clearTimeout(this.debounceStorage);
      this.debounceStorage = setTimeout(() => storage.saveData(storageKey, settings), 200);
    });
  }

  /** In the system's browser. */
  openExternalLink(url: string): void {
    this.platform.shell?.send('openExternalLink', { url });
  }

  /** In a window of the shell. */
  openInternalLink(url: string): void {
    this.platform.shell?.send('openInternalLink', { url });
  }
}
