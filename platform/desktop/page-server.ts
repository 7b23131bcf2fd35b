import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { pipeline } from 'node:stream';
import { lookup } from 'mrmime';
import { APPLICATION_HOST, DRAWING_HOST, PDF_HOST, PREVIEW_HOST } from '../../common/addresses.ts';
import { DRAWING_PAGE, DRAWING_PAGE_HEADERS } from '../../common/drawing-page.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { PDF_PAGE_HEADERS } from '../../common/pdf-page.ts';
import type { ServePreview } from './api.ts';
import { ByteRoad } from './byte-road.ts';
import { APPLICATION_ORIGIN, BLANK_PATH } from './page/protocol.ts';

/** What shows at most for a moment, before the window's page. The shell draws its own dialogs on it. */
const STYLE = `<style>
  :root { text-autospace: normal }
  :lang(ko) { word-break: keep-all; text-autospace: no-autospace }
  ::-webkit-scrollbar { width: 10px }
  ::-webkit-scrollbar-thumb { border: 2px solid transparent; border-radius: 5px; background: rgb(128 128 128 / 50%) padding-box }
</style>`;
const blankPage = () =>
  `<!doctype html><html lang="${i18n.language ?? 'en'}"><title>Zelu</title><meta name="color-scheme" content="light dark">${STYLE}`;

/**
 * Serves the built pages and the byte road on a loopback port, under the application's own origin, and previews under another.
 * Requests for further hosts or from other origins get nothing.
 */
export class PageServer {
  readonly bytes = new ByteRoad();
  /** Headers that every answer carries, such as the content security policy. */
  headers: Readonly<Record<string, string>> = {};
  servePreview: ServePreview = async () => undefined;
  readonly #buildDirectory: string;
  readonly #server: Server;
  #held: Promise<unknown> = Promise.resolve();

  constructor(buildDirectory: string) {
    this.#buildDirectory = buildDirectory;
    this.#server = createServer((request, response) => {
      // An address that can't even be read must not end the application.
      this.#answer(request, response).catch(() => response.destroy());
    });
  }

  /** Starts on a socket that this process has inherited, or on a free port, and answers its port. */
  async listen(socket?: number): Promise<number> {
    const place = socket === undefined ? { port: 0, host: '127.0.0.1' } : { fd: socket };
    await new Promise<void>((resolve, reject) => this.#server.once('error', reject).listen(place, resolve));
    return (this.#server.address() as AddressInfo).port;
  }

  /** Answers no page before then: a window's scripts must be in place when its page arrives. */
  hold(until: Promise<unknown>): void {
    this.#held = Promise.allSettled([this.#held, until]);
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { origin, host } = request.headers;
    if (host === PREVIEW_HOST) return this.#answerPreview(request, response);
    if (host === DRAWING_HOST) return void response.writeHead(200, DRAWING_PAGE_HEADERS).end(DRAWING_PAGE);
    if (host === PDF_HOST) {
      for (const [name, value] of Object.entries(PDF_PAGE_HEADERS)) response.setHeader(name, value);
      return this.#sendFile('pdf', new URL(request.url ?? '/', `http://${PDF_HOST}`).pathname, response);
    }
    if (host !== APPLICATION_HOST || (origin !== undefined && origin !== APPLICATION_ORIGIN)) return void response.writeHead(403).end();
    for (const [name, value] of Object.entries(this.headers)) response.setHeader(name, value);
    response.setHeader('X-Content-Type-Options', 'nosniff');
    if (this.bytes.handle(request, response)) return;
    const { pathname } = new URL(request.url ?? '/', APPLICATION_ORIGIN);
    // Windows begin on the empty pages with a number, and get their scripts there.
    if (!pathname.startsWith(`${BLANK_PATH}/`)) await this.#held;
    if (pathname.startsWith(BLANK_PATH)) return void response.writeHead(200, { 'Content-Type': 'text/html' }).end(blankPage());
    // Chromium asks for it with the first page, but the windows get their icons from the shell.
    if (pathname === '/favicon.ico') return void response.writeHead(204).end();
    await this.#sendFile('pages', pathname, response);
  }

  async #answerPreview({ method = '', url = '' }: IncomingMessage, response: ServerResponse): Promise<void> {
    const gone = new AbortController();
    response.once('close', () => gone.abort());
    const found = await this.servePreview({ method, url: `http://${PREVIEW_HOST}${url}`, signal: gone.signal });
    if (found) response.writeHead(200, found.headers).end(found.content);
    else response.destroy();
  }

  async #sendFile(folder: 'pages' | 'pdf', path: string, response: ServerResponse): Promise<void> {
    const file = join(this.#buildDirectory, folder, normalize(path === '/' ? '/index.html' : decodePath(path)));
    const found = await stat(file).catch(() => undefined);
    if (!found?.isFile()) return void response.writeHead(404).end();
    response.writeHead(200, {
      'Content-Type': contentType(file),
      'Content-Length': found.size,
      // The names of assets carry a hash of their content.
      'Cache-Control': path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
    });
    // A page that goes, or is loaded anew, takes no more of its files.
    pipeline(createReadStream(file), response, () => {});
  }
}

function contentType(file: string): string {
  const type = lookup(extname(file)) ?? 'application/octet-stream';
  return type.startsWith('text/') ? `${type}; charset=utf-8` : type;
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return '/';
  }
}
