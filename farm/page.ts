/** Serves the files of the built app: compressed, cached, and the start page for every address of the app. */
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { recordOf, sentText } from './wire.ts';

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
};
const compressible = /^text|json$|svg/;
/** The build writes a hash of the content into these names. */
const hashed = /-[\w-]{8}\.(js|css)$/;
/** Nothing runs or styles the page but the files beside it. */
const contentPolicy =
  "script-src 'self'; style-src 'self'; object-src 'none'; base-uri 'self'; frame-ancestors 'self'";

/** Browsers send blanks and umlauts as codes. What is no code names no file. */
function decoded(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

interface Served {
  tag: string;
  plain: Buffer;
  packed?: Buffer;
}

export class Page {
  private readonly folder: string;
  private readonly served = new Map<string, Served>();

  constructor(folder: string) {
    this.folder = resolve(folder);
  }

  /** The settings of the build with those of this server in place. */
  async settings(own: object): Promise<string> {
    const text = await readFile(resolve(this.folder, 'settings.json'), 'utf8').catch(() => '{}');
    return JSON.stringify({ ...(JSON.parse(text) as object), ...own });
  }

  /** Only the manuals and QR codes may come into a frame. */
  private async framePolicy(own: object): Promise<string> {
    const settings = recordOf(JSON.parse(await this.settings(own)));
    const manuals = sentText(settings['manual_host']);
    const codes = URL.parse(sentText(settings['qr_code_url']))?.origin;
    const hosts = [manuals && `https://${manuals}`, codes].filter(Boolean);
    return `frame-src ${hosts.join(' ') || "'none'"}`;
  }

  /** `own`: what the settings say besides those of the build. */
  async answer(
    path: string,
    request: IncomingMessage,
    response: ServerResponse,
    own: object = {},
  ): Promise<void> {
    const name = extname(path) ? decoded(path) : '/index.html';
    const file = resolve(this.folder, `.${name}`);
    const content = file.startsWith(this.folder + sep)
      ? await this.read(file).catch(() => undefined)
      : undefined;
    if (!content) {
      response.writeHead(404, { 'content-type': 'text/plain' }).end('There is no such file.');
      return;
    }
    response.setHeader('content-type', types[extname(file)] ?? 'application/octet-stream');
    response.setHeader('x-content-type-options', 'nosniff');
    response.setHeader('referrer-policy', 'same-origin');
    const policy = `${contentPolicy}; ${await this.framePolicy(own)}`;
    response.setHeader('content-security-policy', policy);
    response.setHeader('vary', 'accept-encoding');
    response.setHeader('etag', content.tag);
    response.setHeader(
      'cache-control',
      hashed.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
    );
    if (request.headers['if-none-match'] === content.tag) {
      response.writeHead(304).end();
      return;
    }
    const packed = /\bgzip\b/.test(String(request.headers['accept-encoding'])) && content.packed;
    if (packed) response.setHeader('content-encoding', 'gzip');
    response.end(request.method === 'HEAD' ? undefined : packed || content.plain);
  }

  private async read(file: string): Promise<Served> {
    const { mtimeMs, size } = await stat(file);
    const tag = `"${size.toString(36)}-${Math.floor(mtimeMs).toString(36)}"`;
    const known = this.served.get(file);
    if (known?.tag === tag) return known;
    const plain = await readFile(file);
    const served: Served = { tag, plain };
    if (compressible.test(types[extname(file)] ?? '')) served.packed = await promisify(gzip)(plain);
    this.served.set(file, served);
    return served;
  }
}
