import type { ServerResponse } from 'node:http';
import { pipeline, type Readable } from 'node:stream';
import type { Disposer } from '../common/concurrency/disposers.ts';

/** What a handler can answer in place of a JSON record of data. */

export interface Page {
  readonly html: string;
  readonly headers?: Readonly<Record<string, string>>;
}

/** A file's contents. Browsers take it for nothing but `type`. */
export interface Bytes {
  readonly bytes: Uint8Array;
  readonly type: string;
}

/** A file's contents, which are sent as they are read. */
export interface ByteStream {
  readonly stream: Readable;
  readonly size: number;
  readonly type: string;
  /** 200 where none is given. */
  readonly status?: number;
  readonly headers?: Readonly<Record<string, string>>;
}

/** The answer of a protocol that others have laid down, with the status and the headers that it asks for. */
export class ProtocolAnswer {
  readonly status: number;
  /** Sent as JSON; nothing is an answer without a body. */
  readonly content: unknown;
  readonly headers: Readonly<Record<string, string>>;

  constructor(status: number, content?: unknown, headers: Readonly<Record<string, string>> = {}) {
    this.status = status;
    this.content = content;
    this.headers = headers;
  }
}

/** Sends one event; `name` is "message" where none is given. */
export type SendEvent = (data: unknown, name?: string) => void;

/** An answer that stays open: `follow` sends events from now on, and ends with the disposer that it answers. */
export interface EventStream {
  readonly follow: (send: SendEvent, end: () => void) => Disposer;
}

const has = <K extends string>(name: K, answer: unknown): answer is Readonly<Record<K, unknown>> =>
  typeof answer === 'object' && answer !== null && name in answer;

export const isPage = (answer: unknown): answer is Page => has('html', answer);
export const isBytes = (answer: unknown): answer is Bytes => has('bytes', answer) && answer.bytes instanceof Uint8Array;
export const isByteStream = (answer: unknown): answer is ByteStream => has('stream', answer);
export const isEventStream = (answer: unknown): answer is EventStream => has('follow', answer) && typeof answer.follow === 'function';

export function sendJson(response: ServerResponse, status: number, content: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' }).end(JSON.stringify(content));
}

export function sendPage(response: ServerResponse, { html, headers }: Page): void {
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', ...headers }).end(html);
}

const fileHeaders = (type: string, size: number) => ({ 'Content-Type': type, 'Content-Length': size, 'X-Content-Type-Options': 'nosniff' });

export function sendBytes(response: ServerResponse, { bytes, type }: Bytes): void {
  response.writeHead(200, fileHeaders(type, bytes.length)).end(bytes);
}

export function sendByteStream(response: ServerResponse, { stream, size, type, status = 200, headers }: ByteStream): void {
  response.writeHead(status, { ...fileHeaders(type, size), ...headers });
  // Where reading fails, the client gets less than was announced, and knows.
  pipeline(stream, response, () => {});
}

export function sendProtocolAnswer(response: ServerResponse, { status, content, headers }: ProtocolAnswer): void {
  response
    .writeHead(status, { 'Content-Type': 'application/json', ...headers })
    .end(content === undefined ? undefined : JSON.stringify(content));
}

export function sendEvents(response: ServerResponse, { follow }: EventStream): void {
  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8' }).flushHeaders();
  const send: SendEvent = (data, name) => {
    // Until the connection has closed, more may happen. Nobody hears it, and writing it would end the service.
    if (!response.writableEnded) response.write(`${name ? `event: ${name}\n` : ''}data: ${JSON.stringify(data)}\n\n`);
  };
  const stop = follow(send, () => response.end());
  // Also when the client has gone, or had gone before.
  if (response.closed) stop();
  else response.once('close', stop);
}
