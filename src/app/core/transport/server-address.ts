/** Addresses of farm servers as users type them. */

const hostName = /^[\w-]+(\.[\w-]+)*$/;
const ipv6 = /^[\da-f:.]*:[\da-f:.]*$/i;

/** True for a host name or an IP address without scheme, port or path. */
export function isServerAddress(text: string): boolean {
  if (ipv6.test(text)) return URL.canParse(`ws://[${text}]`);
  const url = hostName.test(text) && URL.canParse(`ws://${text}`) && new URL(`ws://${text}`);
  // An address reads "10.1" and "010.0.0.1" as other hosts than they seem to be.
  return url && url.hostname === text.toLowerCase();
}

/** The address as it stands in a URL. */
export function hostInUrl(address: string): string {
  return address.includes(':') ? `[${address}]` : address;
}
