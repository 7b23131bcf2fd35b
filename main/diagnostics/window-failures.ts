import type { DesktopWindow } from '../../platform/desktop/api.ts';
import type { LogMetadata } from '../../platform/diagnostic-log.ts';
import { flushMainAnalytics, type RendererFailure, reportRendererFailure } from './analytics.ts';
import { claimEnding } from './ending.ts';
import { writeMainLog, writeRendererLog } from './logs.ts';

/** What the pages write to their consoles, and how they fail. */

type FollowedWindow = Pick<DesktopWindow, 'on'>;

/** A load that was given up, usually for another one. */
const ABORTED = -3;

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

/** Quits when the main window's page fails. Comes after the logging of that window, so that the log tells the failure first. */
export function installMainWindowFailureQuit(window: FollowedWindow, quit: () => void): void {
  const quitAfter = (reason: RendererFailure, metadata: LogMetadata = {}) => void quitAfterRendererFailure(quit, reason, metadata);
  window.on('did-fail-load', (failure) => failure.errorCode !== ABORTED && quitAfter('main-frame-load-failed', { ...failure }));
  window.on('render-process-gone', (end) => quitAfter('render-process-gone', { ...end }));
  window.on('unresponsive', () => quitAfter('window-unresponsive'));
}

async function quitAfterRendererFailure(quit: () => void, reason: RendererFailure, metadata: LogMetadata): Promise<void> {
  if (!claimEnding()) return;
  writeMainLog('error', 'quitting after renderer failure', { reason, ...metadata });
  await flushMainAnalytics();
  quit();
}
