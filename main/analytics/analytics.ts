import { ANALYTICS_APP_NAME, type AnalyticsClient } from '../../common/analytics/client.ts';
import { ANALYTICS_EVENTS, type AnalyticsEvent } from '../../common/analytics/events.ts';
import { exceptionProperties } from '../../common/analytics/exceptions.ts';
import { type Properties, sanitizeDesktopAnalyticsProperties } from '../../common/analytics/properties.ts';
import { isAnalyticsUserId } from '../../common/analytics/user-id.ts';
import { createLogger } from '../../common/logger.ts';
import { withTimeLimit } from '../../common/time.ts';
import type { LogMetadata } from '../../platform/diagnostic-log.ts';
import { environment as launchEnvironment } from '../../platform/environment.mjs';
import type { ServerEnvironment } from '../shell/server-config.ts';
import type { AuthManager } from '../sign-in/manager.ts';

/**
 * What the main process reports of its use and its failures, to the local service. None of this ever fails, and before
 * `startMainAnalytics` nothing is reported.
 */

export { ANALYTICS_EVENTS };

const logger = createLogger('analytics');

const FLUSH_TIMEOUT_MS = 1500;

interface MainAnalytics {
  readonly client: Pick<AnalyticsClient, 'capture' | 'captureException' | 'flush'>;
  readonly commonProperties: Properties;
  /** Whom reports are about: the user, or else this device. */
  distinctId: string;
}

let state: MainAnalytics | undefined;

export interface MainAnalyticsOptions {
  readonly appVersion: string;
  readonly platform: string;
  readonly deviceId: string;
  readonly environment: 'production' | 'development';
  readonly serverEnvironment?: ServerEnvironment;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
  readonly client: MainAnalytics['client'];
}

export function startMainAnalytics(options: MainAnalyticsOptions): void {
  if (state) return;
  const { appVersion, platform, deviceId, environment, serverEnvironment = 'production', auth, client } = options;
  const anonymousDistinctId = `anon_${deviceId}`;
  const started: MainAnalytics = {
    client,
    distinctId: anonymousDistinctId,
    commonProperties: {
      app_name: ANALYTICS_APP_NAME,
      platform: 'desktop',
      app_platform: platform,
      app_version: appVersion,
      mode: environment === 'production' ? 'live' : 'dev',
      environment,
      server_environment: serverEnvironment,
      process_type: 'main',
      $device_id: deviceId,
      $geoip_disable: true,
    },
  };
  state = started;
  const follow = ({ userinfo }: ReturnType<AuthManager['getState']>) => {
    const id = userinfo?.analyticsUserId;
    started.distinctId = isAnalyticsUserId(id) ? id : anonymousDistinctId;
  };
  auth.subscribe(follow);
  follow(auth.getState());
  // The log has a listener of its own, which keeps such a failure from ending the process.
  process.on('uncaughtException', (failure) => captureMainException(failure, { error_origin: 'uncaughtException' }));
  process.on('unhandledRejection', (reason) => captureMainException(reason, { error_origin: 'unhandledRejection' }));
}

export const captureMainEvent = (event: AnalyticsEvent, properties?: Properties): void => captureEvent(event, properties);

/** For the events of the native runtime, which have names of their own. */
export const captureSdkTelemetryEvent = (event: string, properties: Properties): void => captureEvent(event, properties);

function captureEvent(event: string, properties: Properties = {}): void {
  if (!state) return;
  show(event, properties);
  const { client, distinctId, commonProperties } = state;
  // Only reports of exceptions go out as they are, and no event may pass for one.
  const rules = event === '$exception' ? undefined : event;
  client.capture({ distinctId, event, properties: sanitizeDesktopAnalyticsProperties({ ...commonProperties, ...properties }, rules) });
}

/** `error_origin` names the feature and the step, such as "chat-send-message". */
export function captureMainException(error: unknown, context: Properties & { readonly error_origin: string }): void {
  if (!state) return;
  const properties = exceptionProperties(error, { ...state.commonProperties, ...context });
  if (!properties) return;
  show(String(error), context);
  state.client.captureException(error, state.distinctId, properties);
}

/** Only on a developer's wish: reports name devices and chats, which have no place in the log. */
function show(report: string, properties: Properties): void {
  if (launchEnvironment.ZELU_DEV_SHOW_REPORTS === '1') logger.info(`${report} ${JSON.stringify(properties)}`);
}

export type RendererFailure = 'main-frame-load-failed' | 'render-process-gone' | 'window-unresponsive';

/** What is told of each failure of a window, beside the window's name. */
const FAILURE_DETAILS: Readonly<Record<RendererFailure, readonly string[]>> = {
  'main-frame-load-failed': ['errorCode'],
  'render-process-gone': ['reason', 'exitCode'],
  'window-unresponsive': [],
};

export function reportRendererFailure(reason: RendererFailure, metadata: LogMetadata): void {
  const details = Object.fromEntries([...FAILURE_DETAILS[reason], 'window'].map((name) => [name, metadata[name]]));
  captureMainEvent(ANALYTICS_EVENTS.RENDERER_FAILURE, { failure_reason: reason, ...details });
}

/** Waits for a moment until what has been reported is on its way. */
export async function flushMainAnalytics(): Promise<void> {
  await withTimeLimit(state?.client.flush(), FLUSH_TIMEOUT_MS, () => new Error('Too late')).catch(() => {});
}
