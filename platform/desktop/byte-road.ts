import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { BYTE_ROAD_PATH } from './page/protocol.ts';

interface Expected {
  readonly size: number;
  readonly resolve: (bytes: Uint8Array) => void;
  readonly reject: (failure: Error) => void;
}

/**
 * Carries large byte arrays between page and main process over the pages' own origin,
 * because DevTools messages are far too slow for them. Each address is unguessable and serves once.
 */
export class ByteRoad {
  readonly #offered = new Map<string, Uint8Array>();
  readonly #expected = new Map<string, Expected>();

  /** Lays bytes out for a page to fetch; the answer takes them back. */
  offer(bytes: Uint8Array): { token: string; withdraw: () => void } {
    const token = randomBytes(16).toString('hex');
    this.#offered.set(token, bytes);
    return { token, withdraw: () => void this.#offered.delete(token) };
  }

  /** Makes an address to which a page sends exactly `size` bytes. */
  expect(size: number): { token: string; bytes: Promise<Uint8Array>; withdraw: () => void } {
    const token = randomBytes(16).toString('hex');
    const bytes = new Promise<Uint8Array>((resolve, reject) => this.#expected.set(token, { size, resolve, reject }));
    bytes.catch(() => {});
    const withdraw = () => {
      this.#expected.get(token)?.reject(new Error('The page has gone'));
      this.#expected.delete(token);
    };
    return { token, bytes, withdraw };
  }

  /** Answers a request for one of the addresses; false when the request is for something else. */
  handle(request: IncomingMessage, response: ServerResponse): boolean {
    if (!request.url?.startsWith(BYTE_ROAD_PATH)) return false;
    const token = request.url.slice(BYTE_ROAD_PATH.length);
    if (request.method === 'GET') this.#send(token, response);
    else if (request.method === 'POST') this.#receive(token, request, response);
    else response.writeHead(405).end();
    return true;
  }

  #send(token: string, response: ServerResponse): void {
    const bytes = this.#offered.get(token);
    if (!bytes) return void response.writeHead(404).end();
    this.#offered.delete(token);
    response.writeHead(200, { 'Content-Type': 'application/octet-stream', 'Content-Length': bytes.length, 'Cache-Control': 'no-store' });
    response.end(bytes);
  }

  #receive(token: string, request: IncomingMessage, response: ServerResponse): void {
    const expected = this.#expected.get(token);
    if (!expected || Number(request.headers['content-length']) !== expected.size) return void response.writeHead(404).end();
    this.#expected.delete(token);
    let bytes: Uint8Array;
    try {
      bytes = new Uint8Array(expected.size);
    } catch (failure) {
      // More than the memory holds.
      response.writeHead(413).end();
      return expected.reject(failure as Error);
    }
    let at = 0;
    request.on('data', (chunk: Buffer) => {
      bytes.set(chunk, at);
      at += chunk.length;
    });
    request.on('end', () => {
      response.writeHead(204).end();
      expected.resolve(bytes);
    });
    request.on('error', expected.reject);
  }
}
