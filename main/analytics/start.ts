import { AnalyticsClient } from '../../common/analytics/client.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { Application } from '../application.ts';
import { APP_EDITION, appVersion } from '../shell/identity.ts';
import { ANALYTICS_EVENTS, captureMainEvent, flushMainAnalytics, startMainAnalytics } from './analytics.ts';
import { startDesktopRuntimeAnalytics } from './runtime-sampler.ts';
import { registerSdkTelemetryRelay } from './telemetry-relay.ts';

/** Reports from now on what the main process and the native runtime do. */
export function startAnalytics(application: Application): void {
  const { auth, client, config, desktop, deviceId, fetchWithSystemProxy, isConnected, lifecycle, main } = application;
  startMainAnalytics({
    appVersion: appVersion(),
    platform: platform(),
    deviceId,
    environment: APP_EDITION === 'production' ? 'production' : 'development',
    serverEnvironment: config.environment,
    auth,
    client: new AnalyticsClient({ baseUrl: config.apiBaseUrl, fetch: fetchWithSystemProxy }),
  });
  lifecycle.onFlush(flushMainAnalytics);
  if (isConnected) lifecycle.onQuit(registerSdkTelemetryRelay(client).dispose);
  desktop.onChildProcessFailure(({ type, name = 'unknown', reason, exitCode }) =>
    captureMainEvent(ANALYTICS_EVENTS.CHILD_PROCESS_FAILURE, {
      child_type: type,
      child_name: name,
      failure_reason: reason,
      exit_code: exitCode,
    }),
  );
  main.onceShown(() => captureMainEvent(ANALYTICS_EVENTS.DESKTOP_APP_OPENED));
}

/** Comes after listening, whose time it counts. */
export function startRuntimeSummary({ desktop, listening, main }: Pick<Application, 'desktop' | 'listening' | 'main'>): void {
  if (listening) startDesktopRuntimeAnalytics({ desktop, capture: listening.supervisor, mainWindow: main.window });
}
