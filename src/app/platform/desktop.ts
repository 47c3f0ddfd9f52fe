/** The app in the desktop shell: a web page with a message bridge to the window around it. */
import type { DesktopShell, Platform } from './platform';

export function desktopPlatform(browser: Platform, shell: DesktopShell): Platform {
  return {
    ...browser,
    kind: 'desktop',
    shell,
    // The shell would keep its window open without a word.
    device: { ...browser.device, askBeforeUnload: () => undefined },
  };
}
