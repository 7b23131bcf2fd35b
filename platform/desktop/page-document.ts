import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import type { DesktopWindow, PageDocument } from './api.ts';
import type { DevToolsSession } from './devtools.ts';
import { COPIER, KEY_TAKER, RECEIVER, type ShellMessage } from './page/protocol.ts';

let nextId = 1;

/** A document with the road to its page. */
export class LoadedDocument implements PageDocument {
  readonly id = nextId++;
  readonly window: DesktopWindow;
  readonly #session: DevToolsSession;
  readonly #contextId: number;
  readonly #endListeners: Listeners<[]>;
  readonly #outbox: string[] = [];
  #ended = false;

  constructor(window: DesktopWindow, session: DevToolsSession, contextId: number, logger: Logger) {
    this.window = window;
    this.#session = session;
    this.#contextId = contextId;
    this.#endListeners = new Listeners((failure) => logger.error('A listener to the end of a document failed:', failure));
  }

  get ended(): boolean {
    return this.#ended;
  }

  onEnd(listener: () => void): Disposer {
    if (this.#ended) {
      listener();
      return () => {};
    }
    return this.#endListeners.add(listener);
  }

  /** What is sent in one turn of the event loop travels together: a burst of events would take far longer one by one. */
  send(message: ShellMessage): void {
    if (this.#ended) return;
    if (this.#outbox.push(JSON.stringify(message)) === 1) setImmediate(() => this.#deliver());
  }

  async copyText(text: string): Promise<void> {
    if ((await this.call(`(text) => ${COPIER}(text)`, text)) !== true) throw new Error('The text could not be copied');
  }

  /** Lets the page hear of keys that were pressed in one of its frames. */
  async pressInFrame(keys: string): Promise<void> {
    await this.call(`(keys) => ${KEY_TAKER}(keys)`, keys).catch(() => {}); // The document has just gone.
  }

  /** Shows a simple question over the page, which stands still until it is answered. */
  async ask(question: string): Promise<boolean> {
    return (await this.call('(question) => confirm(question)', question)) === true;
  }

  /** Calls a function in the shell's own world, as if the user had done something there. */
  async call(functionDeclaration: string, ...values: readonly unknown[]): Promise<unknown> {
    const { result } = await this.#session.send('Runtime.callFunctionOn', {
      executionContextId: this.#contextId,
      functionDeclaration,
      arguments: values.map((value) => ({ value })),
      userGesture: true,
    });
    return result.value;
  }

  #deliver(): void {
    const texts = this.#outbox.splice(0);
    if (this.#ended) return;
    this.#session
      .send('Runtime.callFunctionOn', {
        executionContextId: this.#contextId,
        functionDeclaration: `(...texts) => texts.forEach((text) => ${RECEIVER}(text))`,
        arguments: texts.map((value) => ({ value })),
        silent: true,
      })
      .catch(() => {}); // The document has just gone.
  }

  end(): void {
    if (this.#ended) return;
    this.#ended = true;
    this.#endListeners.emit();
    this.#endListeners.clear();
  }
}
