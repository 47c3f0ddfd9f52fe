/** Behind the address of the service that draws QR codes. */
const script = 'qr_code_generator/generate.php?url=';

/**
 * Where the app opens this manual, after a login if there is none yet. Of the address of the page
 * nothing else goes into a code on a wall: it may hold the key to somebody's login.
 */
export function manualAddress(page: string, id: string): string {
  const { origin, pathname } = new URL(page);
  const param = encodeURIComponent(JSON.stringify({ current: 'view', id }));
  return `${origin}${pathname}?redirect_page=sop&redirect_param=${param}`;
}

/** The page that shows the code of an address. */
export const getQRCodeUrl = (service: string, address: string): string =>
  `${service.replace(/\/?$/, '/')}${script}${encodeURIComponent(address)}`;
