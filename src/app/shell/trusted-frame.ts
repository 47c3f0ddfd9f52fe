import { inject } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';

/**
 * Lets a frame show a page of one outside server. This is the only place where an address is trusted:
 * it has to be https, on exactly that host.
 */
export function injectTrustedFrame() {
  const sanitizer = inject(DomSanitizer);
  return (address: string, host: string): SafeResourceUrl | undefined => {
    const url = URL.parse(address);
    const isTrusted = host !== '' && url?.protocol === 'https:' && url.host === host.toLowerCase();
    return isTrusted ? sanitizer.bypassSecurityTrustResourceUrl(url.href) : undefined;
  };
}
