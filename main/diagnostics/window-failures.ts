import type { DesktopWindow } from '../../platform/desktop/api.ts';
import type { LogMetadata } from '../../platform/diagnostic-log.ts';
import { flushMainAnalytics, type RendererFailure, reportRendererFailure } from '../analytics/analytics.ts';
import { claimEnding } from './ending.ts';
import { writeMainLog, writeRendererLog } from './logs.ts';

/** What the pages write to their consoles, and how they fail. */

type FollowedWindow = Pick<DesktopWindow, 'on'>;

/** A load that was given up, usually for another one. */
const ABORTED = -3;
/** A page that fails again so soon would go on failing. */
const RECOVERY_MS = 60_000;

/** Writes the page's console and its failures to the page log, under the window's name. */
export function attachWindowDiagnosticLogging(followed: FollowedWindow, window: 'main' | 'floating'): void {
  followed.on('console-message', ({ level, message, line, sourceId, frameUrl }) => {
    writeRendererLog(level, message, { line, sourceId, window });
    if (frameUrl) writeRendererLog('debug', 'console frame', { frameUrl, window });
  });
  followed.on('did-fail-load', ({ errorCode, errorDescription, validatedUrl }) => {
    writeRendererLog('error', 'main frame failed to load', { errorCode, errorDescription, validatedUrl, window });
    if (errorCode !== ABORTED) reportRendererFailure('main-frame-load-failed', { errorCode, window });
  });
  followed.on('render-process-gone', ({ reason, exitCode }) => {
    writeRendererLog('error', 'renderer process gone', { reason, exitCode, window });
    if (reason !== 'clean-exit') reportRendererFailure('render-process-gone', { reason, exitCode, window });
  });
  followed.on('unresponsive', () => {
    writeRendererLog('error', 'window became unresponsive', { window });
    reportRendererFailure('window-unresponsive', { window });
  });
}

export interface FailureQuitOptions {
  readonly window: FollowedWindow & Pick<DesktopWindow, 'reload' | 'endPage'>;
  readonly quit: () => void;
  /** Whether Zelu does something that must go on without its page. */
  readonly isNeeded: () => boolean;
}

/**
 * Quits when the main window's page fails, or loads it anew while Zelu is needed. Comes after the logging of that window, so
 * that the log tells the failure first.
 */
export function installMainWindowFailureQuit({ window, quit, isNeeded }: FailureQuitOptions): void {
  let recoveredAt = Number.NEGATIVE_INFINITY;
  let isEndingPage = false;
  const fail = (reason: RendererFailure, metadata: LogMetadata, recover = () => window.reload()) => {
    const now = Date.now();
    if (!isNeeded() || now - recoveredAt < RECOVERY_MS) return void quitAfterRendererFailure(quit, reason, metadata);
    recoveredAt = now;
    writeMainLog('warn', 'loading the page anew after renderer failure', { reason, ...metadata });
    recover();
  };
  window.on('did-fail-load', (failure) => failure.errorCode !== ABORTED && fail('main-frame-load-failed', { ...failure }));
  window.on('render-process-gone', (end) => {
    if (!isEndingPage) return fail('render-process-gone', { ...end });
    isEndingPage = false;
    window.reload();
  });
  window.on('unresponsive', () =>
    fail('window-unresponsive', {}, () => {
      isEndingPage = true;
      window.endPage();
    }),
  );
}

async function quitAfterRendererFailure(quit: () => void, reason: RendererFailure, metadata: LogMetadata): Promise<void> {
  if (!claimEnding()) return;
  writeMainLog('error', 'quitting after renderer failure', { reason, ...metadata });
  await flushMainAnalytics();
  quit();
}
