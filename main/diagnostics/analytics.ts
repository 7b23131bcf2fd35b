import type { LogMetadata } from '../../platform/diagnostic-log.ts';

/**
 * What the main process reports of its use and its failures. Analytics hasn't been built yet, so nothing is sent;
 * features report already, and none of these functions ever fails.
 */

export const ANALYTICS_EVENTS = {
  AGENT_STREAM_RECONNECTED: 'agent_stream_reconnected',
  AUTH_CONNECTIVITY_LOST: 'auth_connectivity_lost',
  AUTH_CONNECTIVITY_RESTORED: 'auth_connectivity_restored',
  NOTIFICATION_OPENED: 'notification_opened',
  USER_LOGGED_IN: 'user_logged_in',
} as const;

type AnalyticsEvent = (typeof ANALYTICS_EVENTS)[keyof typeof ANALYTICS_EVENTS];

export function captureMainEvent(_event: AnalyticsEvent, _properties: Readonly<Record<string, unknown>>): void {}

/** `error_origin` names the feature and the step, such as "chat-send-message". */
export function captureMainException(_error: unknown, _context: { readonly error_origin: string }): void {}

export type RendererFailure = 'main-frame-load-failed' | 'render-process-gone' | 'window-unresponsive';

export function reportRendererFailure(_reason: RendererFailure, _metadata: LogMetadata): void {}

/** Waits for a moment until what has been reported is on its way. */
export async function flushMainAnalytics(): Promise<void> {}

/** Reports how this run has gone. For an end that runs no steps of quitting. */
export function flushDesktopRuntimeAnalyticsForExit(): void {}
