/** Whether the server knows a newer version of this app than the one that runs. */
import { signal } from '@angular/core';
import type { Services } from '../../services';
import type { PlatformKind } from '../../platform/platform';
import { recordOf, textOf } from '../values';

const appVersions: Partial<Record<PlatformKind, string>> = {
  ios: 'current_ios_app_version',
  desktop: 'current_windows_app_version',
  android: 'current_android_app_version',
};

type Needs = Pick<Services, 'config' | 'converters' | 'permissionsService'>;

export class NewerVersion {
  /** The empty text while this app is the newest. */
  readonly found = signal('');

  /** Every reconnection tells the versions again, the user is told once. */
  look(
    versions: object,
    kind: PlatformKind,
    { config, converters, permissionsService }: Needs,
  ): void {
    const isBrowser = permissionsService.isBrowser();
    // The app on the farm network is never told: it could not fetch the update.
    const appField = permissionsService.isCloudApp() ? appVersions[kind] : undefined;
    const field = isBrowser ? 'current_browser_version' : appField;
    const newest = field && textOf(recordOf(versions)[field]);
    const isNewer =
      newest &&
      converters.versionIsNewerOrEqual(config.getAppVersion(), newest) === 'COMPARE_IS_NEWER';
    const newer = isNewer ? newest : '';
    const isNews = newer !== this.found();
    this.found.set(newer);
    if (newer && isNews && isBrowser) config.openModal({ type: 'update_browser' });
  }
}
