import type { Protocol } from 'devtools-protocol';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import type { DevToolsSession } from './devtools.ts';
import { APPLICATION_ORIGIN, BINDING, type PageMessage, RECEIVER, SHELL_WORLD, type ShellMessage } from './page/protocol.ts';

/** The shell's own scripts of every page. */
export interface ShellScripts {
  readonly relay: string;
  /** Sets `shell.port`. */
  readonly port: string;
}

export interface PageWindowOptions {
  /** The page's address below the application's origin. */
  readonly path: string;
  /** The source of the bridge script, which runs before the page's first script and finds `pagePort` and `processArguments`. */
  readonly bridgeScript: string;
  readonly scriptArguments: readonly string[];
}

/** One loaded document: a reload, a navigation, a crash and closing the window end it. */
export class PageDocument {
  readonly id: number;
  readonly window: PageWindow;
  readonly #contextId: number;
  readonly #endListeners: Listeners<[]>;
  #ended = false;

  constructor(id: number, window: PageWindow, contextId: number, logger: Logger) {
    this.id = id;
    this.window = window;
    this.#contextId = contextId;
    this.#endListeners = new Listeners((failure) => logger.error('A listener to the end of a document failed:', failure));
  }

  get ended(): boolean {
    return this.#ended;
  }

  /** Calls the listener once when the document ends, at once when it has. */
  onEnd(listener: () => void): Disposer {
    if (this.#ended) {
      listener();
      return () => {};
    }
    return this.#endListeners.add(listener);
  }

  send(message: ShellMessage): void {
    if (this.#ended) return;
    this.window.session
      .send('Runtime.callFunctionOn', {
        executionContextId: this.#contextId,
        functionDeclaration: `(text) => ${RECEIVER}(text)`,
        arguments: [{ value: JSON.stringify(message) }],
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

let nextDocumentId = 1;

/** An application window and the document that it shows at the moment. */
export class PageWindow {
  readonly session: DevToolsSession;
  readonly #logger: Logger;
  readonly #onMessage: (document: PageDocument, message: PageMessage) => void;
  readonly #closeListeners: Listeners<[]>;
  #document: PageDocument | undefined;
  #contextId = 0;
  #closed = false;

  constructor(session: DevToolsSession, logger: Logger, onMessage: (document: PageDocument, message: PageMessage) => void) {
    this.session = session;
    this.#logger = logger;
    this.#onMessage = onMessage;
    this.#closeListeners = new Listeners((failure) => logger.error('A listener to the closing of a window failed:', failure));
  }

  get document(): PageDocument | undefined {
    return this.#document;
  }

  get closed(): boolean {
    return this.#closed;
  }

  onClosed(listener: () => void): Disposer {
    return this.#closeListeners.add(listener);
  }

  async load({ path, bridgeScript, scriptArguments }: PageWindowOptions, scripts: ShellScripts): Promise<void> {
    const { session } = this;
    const { frameTree } = await session.send('Page.getFrameTree');
    session.on('Runtime.executionContextCreated', ({ context }) => this.#contextCreated(context, frameTree.frame.id));
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.#contextId) this.#endDocument();
    });
    session.on('Runtime.executionContextsCleared', () => this.#endDocument());
    session.on('Inspector.targetCrashed', () => this.#endDocument());
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === BINDING && executionContextId === this.#contextId && this.#document)
        this.#onMessage(this.#document, JSON.parse(payload));
    });
    const bridge = `if (window === window.top) (() => {
      ${scripts.port}
      ((pagePort, processArguments) => {${bridgeScript}\n})(shell.port, ${JSON.stringify(scriptArguments)});
    })();`;
    await Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: BINDING, executionContextName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: scripts.relay, worldName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: bridge }),
    ]);
    await session.send('Page.navigate', { url: APPLICATION_ORIGIN + path });
  }

  async reload(): Promise<void> {
    await this.session.send('Page.reload');
  }

  async close(): Promise<void> {
    await this.session.send('Page.close').catch(() => {});
  }

  /** Called by the shell when the window has gone. */
  markClosed(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.#endDocument();
    this.#closeListeners.emit();
  }

  #contextCreated(context: Protocol.Runtime.ExecutionContextDescription, mainFrame: string): void {
    if (context.name !== SHELL_WORLD || context.auxData?.frameId !== mainFrame) return;
    this.#endDocument();
    this.#contextId = context.id;
    this.#document = new PageDocument(nextDocumentId++, this, context.id, this.#logger);
  }

  #endDocument(): void {
    this.#contextId = 0;
    const document = this.#document;
    this.#document = undefined;
    document?.end();
  }
}
