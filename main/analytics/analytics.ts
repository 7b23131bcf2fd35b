import { ANALYTICS_EVENTS, type AnalyticsEvent } from '../../common/analytics/events.ts';
import { createLogger } from '../../common/logger.ts';
import type { LogMetadata } from '../../platform/diagnostic-log.ts';
import { environment } from '../../platform/environment.mjs';

/**
 * What the main process reports of its use and its failures. Analytics hasn't been built yet, so nothing is sent;
 * features report already, and none of these functions ever fails. A development setting shows the reports in the log.
 */

const logger = createLogger('analytics');

export { ANALYTICS_EVENTS };

type Properties = Readonly<Record<string, unknown>>;

export function captureMainEvent(event: AnalyticsEvent, properties: Properties): void {
  show(event, properties);
}

/** `error_origin` names the feature and the step, such as "chat-send-message". */
export function captureMainException(error: unknown, context: Properties & { readonly error_origin: string }): void {
  show(String(error), context);
}

/** Only on a developer's wish: reports name devices and chats, which have no place in the log. */
function show(report: string, properties: Properties): void {
  if (environment.ZELU_DEV_SHOW_REPORTS === '1') logger.info(`${report} ${JSON.stringify(properties)}`);
}

export type RendererFailure = 'main-frame-load-failed' | 'render-process-gone' | 'window-unresponsive';

export function reportRendererFailure(_reason: RendererFailure, _metadata: LogMetadata): void {}

/** Waits for a moment until what has been reported is on its way. */
export async function flushMainAnalytics(): Promise<void> {}

/** Reports how this run has gone. For an end that runs no steps of quitting. */
export function flushDesktopRuntimeAnalyticsForExit(): void {}
