/** The service that draws QR codes: a page with the code of one address, to be shown in a frame. */
import { renderSVG } from 'uqr';

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Nothing for an address that is not the service's. */
export function answerCode(request: Request): Response | undefined {
  const { pathname, searchParams } = new URL(request.url);
  if (pathname !== '/qr_code_generator/generate.php') return undefined;
  const address = searchParams.get('url');
  if (!address) return new Response('The "url" is missing.', { status: 400 });
  const page = `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>QR code</title>
  <style>
    body { margin: 0; background: white; font: 12px/1.4 sans-serif; text-align: center }
    svg { display: block; width: min(100vw, 85vh); margin: auto }
    p { margin: 0 8px; overflow-wrap: anywhere }
  </style>
  ${renderSVG(address, { border: 4 })}
  <p>${escape(address)}</p>
</html>`;
  const headers = {
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'",
  };
  return new Response(page, { headers });
}
