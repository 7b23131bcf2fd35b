import type { Protocol } from 'devtools-protocol';
import type { Logger } from '../../common/logger.ts';
import type { DesktopWindow, WindowEvents, WindowOptions } from './api.ts';
import type { DevToolsSession } from './devtools.ts';
import type { EventListeners } from './events.ts';
import { HangWatch } from './hang-watch.ts';
import { followInnerFrames } from './inner-frames.ts';
import { followLoadFailures, loadFailure } from './load-failures.ts';
import { guardNavigation } from './navigation-guard.ts';
import { APPLICATION_ORIGIN, BINDING, type PageMessage, SHELL_WORLD } from './page/protocol.ts';
import { followConsole } from './page-console.ts';
import { LoadedDocument } from './page-document.ts';
import { readPageMessage } from './page-message.ts';

/** The shell's own scripts of every page. */
export interface ShellScripts {
  readonly relay: string;
  /** Sets `shell.port`. */
  readonly port: string;
}

export interface PageViewOptions {
  readonly window: DesktopWindow;
  readonly session: DevToolsSession;
  readonly scripts: ShellScripts;
  readonly logger: Logger;
  /** Keeps pages from being answered until then. */
  readonly holdPages: (until: Promise<unknown>) => void;
  readonly onMessage: (document: LoadedDocument, message: PageMessage) => void;
  /** Somebody closes the window; the answer true lets it go. */
  readonly onClosing: (answer: (accept: boolean) => Promise<unknown>) => void;
  /** Hears what goes wrong with the page. */
  readonly events: EventListeners<WindowEvents>;
}

/** What a window shows: its page, and the document that is loaded at the moment. */
export class PageView {
  readonly #options: PageViewOptions;
  readonly #hangWatch: HangWatch;
  #document: LoadedDocument | undefined;
  #contextId = 0;

  constructor(options: PageViewOptions) {
    this.#options = options;
    const { session, events } = options;
    this.#hangWatch = new HangWatch(
      () => session.send('Runtime.evaluate', { expression: '0' }),
      () => events.emit('unresponsive'),
    );
  }

  get document(): LoadedDocument | undefined {
    return this.#document;
  }

  async load({ path, bridgeScript, scriptArguments }: WindowOptions): Promise<void> {
    const { session, scripts, logger, holdPages, onMessage, onClosing, events } = this.#options;
    const mainFrame = session.targetId;
    session.on('Runtime.executionContextCreated', ({ context }) => this.#contextCreated(context, mainFrame));
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.#contextId) this.end();
    });
    session.on('Runtime.executionContextsCleared', () => this.end());
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== BINDING || executionContextId !== this.#contextId || !this.#document) return;
      const message = readPageMessage(payload);
      if (message) onMessage(this.#document, message);
      else logger.warn('Refused what a page sent, since it is no message');
    });
    let isNavigating = false;
    session.on('Page.frameRequestedNavigation', ({ frameId, disposition }) => {
      if (frameId === mainFrame && disposition === 'currentTab') isNavigating = true;
    });
    session.on('Page.frameStartedNavigating', ({ frameId }) => (isNavigating ||= frameId === mainFrame));
    // The new document is there, or the old one stays. From then on, only who closes the window can cause the question.
    session.on('Page.frameNavigated', ({ frame }) => (isNavigating &&= frame.id !== mainFrame));
    session.on('Page.frameStoppedLoading', ({ frameId }) => (isNavigating &&= frameId !== mainFrame));
    const answer = (accept: boolean) => session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
    session.on('Page.javascriptDialogClosed', () => (this.#hangWatch.isDialogOpen = false));
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      this.#hangWatch.isDialogOpen = true;
      if (type !== 'beforeunload') return;
      // A page that is loaded anew is asked as well; that takes nothing from the user.
      if (isNavigating) void answer(true);
      else onClosing(answer);
      isNavigating = false;
    });
    const address = APPLICATION_ORIGIN + path;
    const load = async () => {
      const { errorText } = await session.send('Page.navigate', { url: address });
      // After any other failure, Chromium shows a page that tells of it.
      if (errorText === 'net::ERR_ABORTED') events.emit('did-fail-load', loadFailure(address, errorText));
    };
    followLoadFailures(session, (failure) => events.emit('did-fail-load', failure));
    const bridge = `window.open = () => null;
    if (window === window.top && location.origin === ${JSON.stringify(APPLICATION_ORIGIN)}) (() => {
      ${scripts.port}
      ((pagePort, processArguments) => {${bridgeScript}\n})(shell.port, ${JSON.stringify(scriptArguments)});
    })();`;
    const inPlace = Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: BINDING, executionContextName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: scripts.relay, worldName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: bridge }),
      followInnerFrames(session, scripts.relay, (keys) => void this.#document?.pressInFrame(keys)),
      followConsole(session, (message) => events.emit('console-message', message)),
      guardNavigation({ session, mainFrame, logger, restore: () => void load().catch(() => {}) }),
    ]);
    // While Chromium starts, each of its answers takes long. So it asks for the page at once, and gets it when all this is in place.
    holdPages(inPlace);
    await Promise.all([inPlace, load()]);
  }

  /** Ends the present document. */
  end(): void {
    this.#contextId = 0;
    this.#hangWatch.stop();
    const document = this.#document;
    this.#document = undefined;
    document?.end();
  }

  #contextCreated(context: Protocol.Runtime.ExecutionContextDescription, mainFrame: string): void {
    if (context.name !== SHELL_WORLD || context.auxData?.frameId !== mainFrame || context.origin !== APPLICATION_ORIGIN) return;
    this.end();
    const { window, session, logger } = this.#options;
    this.#contextId = context.id;
    this.#document = new LoadedDocument(window, session, context.id, logger);
    this.#hangWatch.start();
    // Chromium asks before it closes a page only if the user has done something there.
    session.send('Runtime.evaluate', { expression: '0', contextId: context.id, userGesture: true }).catch(() => {});
  }
}
