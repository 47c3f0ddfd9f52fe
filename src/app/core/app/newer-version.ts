/** Whether the server knows a newer version of this app than the one that runs. */
import type { PlatformKind } from '../../platform/platform';
import type { VersionComparison } from '../format/converters';
import { recordOf, textOf } from '../values';

const appVersions: Partial<Record<PlatformKind, string>> = {
  ios: 'current_ios_app_version',
  desktop: 'current_windows_app_version',
  android: 'current_android_app_version',
};

interface RunningApp {
  current: string;
  kind: PlatformKind;
  browser: boolean;
  /** The app on the farm network is never told: it could not fetch the update. */
  cloudApp: boolean;
  compare: (a: string, b: string) => VersionComparison;
}

/** The newest version when it is newer, else the empty text. */
export function newerVersion(versions: object, app: RunningApp): string {
  const field = app.browser
    ? 'current_browser_version'
    : app.cloudApp
      ? appVersions[app.kind]
      : undefined;
  const newest = field && textOf(recordOf(versions)[field]);
  return newest && app.compare(app.current, newest) === 'COMPARE_IS_NEWER' ? newest : '';
}
