/** The page that the address asks for, such as the one that a notification is about. */
import { isRecord } from '../values';
import type { PageParams, PageRouter } from './page-router';

export interface RedirectRequest {
  redirect_page?: string;
  /** URL-encoded JSON text of the page's parameters, or a language code for the privacy notice. */
  redirect_param?: string;
}

export class Redirect {
  request: RedirectRequest = {};

  constructor(
    private readonly router: PageRouter,
    private readonly open: (page: string, params?: PageParams) => void,
    private readonly isLoggedIn: () => boolean,
  ) {}

  /** Looks at the start address, and at those that follow. */
  start(): void {
    this.take(this.router.startAddress());
    this.router.onNavigated((address) => this.take(address));
  }

  /** Once: nobody wants to be sent there again after every interruption. */
  follow(): void {
    const { redirect_page, redirect_param } = this.request;
    // The privacy notice reads its language from the request, and removes it.
    if (redirect_page === 'product_dsgvo') return this.open('/product_dsgvo');
    const params = redirectParams(redirect_param);
    // Most pages stay closed without a login, which then tries again.
    if (this.isLoggedIn()) this.request = {};
    if (redirect_page && params) this.open(redirect_page, params);
  }

  private take(address: string): void {
    const request = redirectOf(address, this.router);
    if (!request) return;
    this.request = request;
    this.follow();
  }
}

/** Only pages of the route table can be asked for. */
function redirectOf(address: string, router: PageRouter): RedirectRequest | undefined {
  const query = queryOf(address);
  const redirect_page = query.get('redirect_page');
  if (!redirect_page || !router.knows(redirect_page)) return undefined;
  return { redirect_page, redirect_param: query.get('redirect_param') ?? undefined };
}

export function queryOf(address: string): URLSearchParams {
  const start = address.indexOf('?');
  return new URLSearchParams(start < 0 ? '' : address.slice(start).split('#')[0]);
}

/** The page's parameters: none when nothing was given, undefined when the text is no JSON object. */
function redirectParams(text: string | undefined): PageParams | undefined {
  if (!text) return {};
  try {
    // The address bar has decoded the text once; links made by hand are encoded twice.
    const value: unknown = JSON.parse(text.startsWith('{') ? text : decodeURIComponent(text));
    if (!isRecord(value)) return undefined;
    return Object.fromEntries(
      Object.entries(value).map(([name, param]) => [
        name,
        typeof param === 'string' ? param : JSON.stringify(param),
      ]),
    );
  } catch {
    return undefined;
  }
}
