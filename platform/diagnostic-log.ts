import { randomUUID } from 'node:crypto';
import { closeSync, mkdirSync, openSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The diagnostic logs: plain text that a person can read, in one series of files for each writer. A file begins anew
 * with each day and whenever it is full, so that old days can be deleted as a whole.
 */

export type LogLevel = 'trace' | 'debug' | 'info' | 'warn' | 'error';
export type LogMetadata = Readonly<Record<string, string | number | boolean | undefined>>;

export const MAX_DIAGNOSTIC_LOG_BYTES = 5 * 2 ** 20;

export const utcDay = (now: number): string => new Date(now).toISOString().slice(0, 10);

export const diagnosticLogName = (prefix: string, now: number): string => `${prefix}-${utcDay(now)}-${randomUUID()}.log`;

const writersWithLines = new Set<DiagnosticLogWriter>();
process.on('exit', () => {
  for (const writer of writersWithLines) writer.flush();
});

/**
 * Writes one series. Lines gather for one turn of the event loop, and those of the last turn still reach the disk when
 * the process ends. A writer whose file has failed stays silent from then on.
 */
export class DiagnosticLogWriter {
  readonly #directory: string;
  readonly #prefix: string;
  readonly #onError: (failure: unknown) => void;
  readonly #maxBytes: number;
  #file: { readonly name: string; readonly descriptor: number } | undefined;
  #day = '';
  #bytes = 0;
  #lines: string[] = [];
  #hasFailed = false;

  constructor(directory: string, prefix: string, onError: (failure: unknown) => void, maxBytes = MAX_DIAGNOSTIC_LOG_BYTES) {
    this.#directory = directory;
    this.#prefix = prefix;
    this.#onError = onError;
    this.#maxBytes = maxBytes;
  }

  /** The name of the file that is being written. */
  get fileName(): string | undefined {
    return this.#file?.name;
  }

  /** Writes an entry: its time, its level, the message as it is, and the metadata as JSON. */
  log(level: LogLevel, message: string, metadata: LogMetadata = {}): void {
    const now = Date.now();
    const details = Object.keys(metadata).length > 0 ? ` ${JSON.stringify(metadata)}` : '';
    this.write(`${new Date(now).toISOString()} ${level.toUpperCase()} ${message}${details}\n`, now);
  }

  /** Writes a finished line, which carries the time `now`. */
  write(line: string, now: number): void {
    if (this.#hasFailed) return;
    const day = utcDay(now);
    const length = Buffer.byteLength(line);
    if (!this.#file || day !== this.#day || this.#bytes + length > this.#maxBytes) {
      this.close();
      this.#try(() => this.#open(day, now));
      if (this.#hasFailed) return;
    }
    this.#bytes += length;
    this.#lines.push(line);
    if (this.#lines.length > 1) return;
    writersWithLines.add(this);
    setImmediate(() => this.flush());
  }

  /** Hands what has gathered to the system. */
  flush(): void {
    writersWithLines.delete(this);
    const text = this.#lines.join('');
    this.#lines = [];
    const { descriptor } = this.#file ?? {};
    if (text && descriptor !== undefined) this.#try(() => writeFileSync(descriptor, text));
  }

  close(): void {
    this.flush();
    const { descriptor } = this.#file ?? {};
    this.#file = undefined;
    if (descriptor !== undefined) this.#try(() => closeSync(descriptor));
  }

  #open(day: string, now: number): void {
    const name = diagnosticLogName(this.#prefix, now);
    mkdirSync(this.#directory, { recursive: true });
    this.#file = { name, descriptor: openSync(join(this.#directory, name), 'ax', 0o600) };
    this.#day = day;
    this.#bytes = 0;
  }

  #try(operation: () => void): void {
    try {
      operation();
    } catch (failure) {
      this.#hasFailed = true;
      this.#onError(failure);
    }
  }
}
