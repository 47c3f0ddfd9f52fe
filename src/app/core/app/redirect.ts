/** A page that the start address asks for, with the parameters it is opened with. */
import { isRecord } from '../values';
import type { PageParams, PageRouter } from './page-router';

export interface RedirectRequest {
  redirect_page?: string;
  /** URL-encoded JSON text of the page's parameters, or a language code for the privacy notice. */
  redirect_param?: string;
}

/** The redirect that an address carries. Only pages of the route table can be asked for. */
export function redirectOf(address: string, router: PageRouter): RedirectRequest | undefined {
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
export function redirectParams(text: string | undefined): PageParams | undefined {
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
