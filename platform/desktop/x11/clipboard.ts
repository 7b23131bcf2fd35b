import { setTimeout as sleep } from 'node:timers/promises';
import type { XEvent } from 'x11';
import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import { type AtomName, ask, type XConnection } from './connection.ts';

/** A program that has copied something and hangs is not waited for. */
const PATIENCE_MS = 2000;
const NEW_VALUE = 0;

interface Content {
  readonly type: number;
  readonly data: Buffer;
}

/** Reads what any program has copied, in the formats that a page's own paste lacks. */
export class XClipboard {
  readonly #connection: XConnection;
  /** A window that is never shown: the other program puts the content there. */
  readonly #window: number;
  readonly #reads = new SerialQueue();

  constructor(connection: XConnection) {
    const { client, root } = connection;
    this.#connection = connection;
    this.#window = client.AllocID();
    client.CreateWindow(this.#window, root, 0, 0, 1, 1);
    client.ChangeWindowAttributes(this.#window, { eventMask: client.eventMask.PropertyChange });
  }

  /** Answers nothing when the clipboard has no such content. */
  read(format: 'text/uri-list' | 'text/html'): Promise<Buffer | undefined> {
    return this.#reads.run(() => this.#read(format));
  }

  async #read(format: AtomName): Promise<Buffer | undefined> {
    const { client, atoms } = this.#connection;
    const property = atoms._ZELU_CLIPBOARD;
    // What a program that was given up has left here isn't taken for the next content.
    client.DeleteProperty(this.#window, property);
    const events = this.#follow();
    try {
      client.ConvertSelection(this.#window, atoms.CLIPBOARD, atoms[format], property, 0);
      const answer = await events.next(({ name, requestor }) => name === 'SelectionNotify' && requestor === this.#window);
      if (!answer.property) return undefined;
      const whole = await this.#take(property);
      if (whole.type !== atoms.INCR) return whole.data;
      // Taking it has asked for the first piece, and taking each piece asks for the next. An empty one is the last.
      const pieces: Buffer[] = [];
      for (;;) {
        await events.next(
          ({ name, wid, atom, state }) => name === 'PropertyNotify' && wid === this.#window && atom === property && state === NEW_VALUE,
        );
        const { data } = await this.#take(property);
        if (data.length === 0) return Buffer.concat(pieces);
        pieces.push(data);
      }
    } finally {
      events.stop();
    }
  }

  #take(property: number): Promise<Content> {
    const { client } = this.#connection;
    return ask((answer) => client.GetProperty(1, this.#window, property, 0, 0, 0x1fff_ffff, answer));
  }

  /** Keeps the events that come while nobody waits for them. */
  #follow() {
    const waiting: XEvent[] = [];
    let wake = () => {};
    const stop = this.#connection.onEvent((event) => {
      waiting.push(event);
      wake();
    });
    const next = async (fits: (event: XEvent) => boolean): Promise<XEvent> => {
      const end = new AbortController();
      const late = sleep(PATIENCE_MS, true, { signal: end.signal }).catch(() => false);
      try {
        for (;;) {
          for (let event = waiting.shift(); event; event = waiting.shift()) if (fits(event)) return event;
          const news = new Promise<boolean>((resolve) => (wake = () => resolve(false)));
          if (await Promise.race([news, late])) throw new Error('The program that has copied does not answer');
        }
      } finally {
        end.abort();
      }
    };
    return { next, stop };
  }
}
