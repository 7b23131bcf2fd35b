import { chmodSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import { environment } from '../environment.mjs';

/** Longer than any command line of the system. */
const LONGEST_MESSAGE = 4 * 2 ** 20;

/** Hears from the launcher that the application was started again, and with which arguments. */
export class SecondStarts {
  readonly #logger: Logger;
  readonly #listeners: Listeners<[words: readonly string[]]>;
  #server: Server | undefined;

  constructor(logger: Logger) {
    this.#logger = logger;
    this.#listeners = new Listeners((failure) => logger.error('A listener to a second start failed:', failure));
  }

  /** Begins to listen with the first listener; launchers wait until then. */
  add(listener: (words: readonly string[]) => void): Disposer {
    this.#server ??= this.#listen(environment.ZELU_INSTANCE_SOCKET);
    return this.#listeners.add(listener);
  }

  close(): void {
    this.#server?.close();
  }

  #listen(path: string | undefined): Server | undefined {
    if (!path) return undefined;
    // The launcher holds the lock, so a socket that is there was left behind.
    if (process.platform !== 'win32') rmSync(path, { force: true });
    const server = createServer({ allowHalfOpen: true }, (socket) => {
      let message = '';
      socket.setEncoding('utf8');
      const refuse = () => {
        this.#logger.warn('Refused a message that is no second start');
        socket.destroy();
      };
      socket.on('data', (text) => {
        message += text;
        if (message.length > LONGEST_MESSAGE) refuse();
      });
      socket.on('error', () => {}); // The launcher was killed.
      socket.on('end', () => {
        const words = readWords(message);
        if (!words) return refuse();
        socket.end('taken');
        this.#listeners.emit(words);
      });
    });
    server.on('error', (failure) => this.#logger.warn('Second starts can not be heard:', failure));
    server.listen(path, () => process.platform !== 'win32' && chmodSync(path, 0o600));
    return server;
  }
}

function readWords(text: string): string[] | undefined {
  try {
    const words: unknown = JSON.parse(text);
    return Array.isArray(words) && words.every((word) => typeof word === 'string') ? words : undefined;
  } catch {
    return undefined;
  }
}
