import type { ConsoleMessage } from './api.ts';
import { describeValue } from './console-value.ts';
import type { DevToolsSession } from './devtools.ts';

/** What DevTools calls the levels, and those calls of the console that have one of their own. */
const LEVELS: Readonly<Record<string, ConsoleMessage['level']>> = {
  verbose: 'debug',
  debug: 'debug',
  warning: 'warn',
  error: 'error',
  assert: 'error',
};

const levelName = (type: string): ConsoleMessage['level'] => LEVELS[type] ?? 'info';

/** Everything that a call was given is kept in the page until it is released, so that developers can look into it. */
const RELEASE_INTERVAL_MS = 100;

/**
 * Chromium notes the callers of every error that is made, also of one that is only kept for later. While a page's large
 * scripts run for the first time, it must read them once more for that. So lines of the start don't tell where they are from.
 */
const START_MS = 5000;

/** Hears what a page writes to its console, the errors that nobody has caught there, and what Chromium has to say about it. */
export async function followConsole(session: DevToolsSession, emit: (message: ConsoleMessage) => void): Promise<void> {
  const otherFrames = new FrameAddresses(session);
  let isReleasing = false;
  const release = () => {
    if (isReleasing) return;
    isReleasing = true;
    setTimeout(() => {
      isReleasing = false;
      session.send('Runtime.releaseObjectGroup', { objectGroup: 'console' }).catch(() => {}); // The page has gone, and all of it with it.
    }, RELEASE_INTERVAL_MS).unref();
  };

  session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace, executionContextId }) => {
    if (type === 'endGroup' || type === 'clear') return;
    const [caller] = stackTrace?.callFrames ?? [];
    emit({
      level: levelName(type),
      message: args.map(describeValue).join(' '),
      line: (caller?.lineNumber ?? 0) + 1,
      sourceId: caller?.url ?? '',
      frameUrl: otherFrames.of(executionContextId),
    });
    if (args.some(({ objectId }) => objectId)) release();
  });
  session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception, url, lineNumber, stackTrace, executionContextId } }) => {
    emit({
      level: 'error',
      message: exception ? `${text} ${describeValue(exception)}` : text,
      line: lineNumber + 1,
      sourceId: url ?? stackTrace?.callFrames[0]?.url ?? '',
      frameUrl: otherFrames.of(executionContextId),
    });
    release();
  });
  session.on('Log.entryAdded', ({ entry: { level, text, url = '', lineNumber = 0 } }) =>
    emit({ level: levelName(level), message: text, line: lineNumber + 1, sourceId: url }),
  );
  const noteCallers = (size: number) => session.send('Runtime.setMaxCallStackSizeToCapture', { size });
  // Nobody reads more of the stack than the caller, and all of it would come with every line.
  session.on('Page.loadEventFired', () => {
    setTimeout(() => noteCallers(1).catch(() => {}), START_MS).unref(); // The window may have gone.
  });
  await Promise.all([session.send('Log.enable'), noteCallers(0)]);
}

/** Tells which frame a script runs in, where it isn't the page itself. */
class FrameAddresses {
  readonly #addresses = new Map<string, string>();
  readonly #frames = new Map<number, string>();

  constructor(session: DevToolsSession) {
    session.on('Page.frameNavigated', ({ frame }) => frame.id !== session.targetId && this.#addresses.set(frame.id, frame.url));
    session.on('Page.frameDetached', ({ frameId }) => this.#addresses.delete(frameId));
    session.on('Runtime.executionContextCreated', ({ context }) => this.#frames.set(context.id, context.auxData?.frameId));
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => this.#frames.delete(executionContextId));
    session.on('Runtime.executionContextsCleared', () => this.#frames.clear());
  }

  of(contextId: number | undefined): string | undefined {
    return this.#addresses.get(this.#frames.get(contextId ?? 0) ?? '');
  }
}
