import { inject } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';

/**
 * Lets a frame show a page of one outside server. This is the only place where an address is trusted:
 * it has to be https, on exactly that host.
 */
export function injectTrustedFrame() {
  const sanitizer = inject(DomSanitizer);
  return (address: string, host: string): SafeResourceUrl | undefined => {
    // Safari can parse an address without an exception only from version 18 on.
    const url = URL.canParse(address) ? new URL(address) : undefined;
    const isTrusted = host !== '' && url?.protocol === 'https:' && url.host === host.toLowerCase();
    return isTrusted ? sanitizer.bypassSecurityTrustResourceUrl(url.href) : undefined;
  };
}
