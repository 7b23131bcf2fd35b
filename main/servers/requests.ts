import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { ReleaseActionResult, ReleaseSnapshot } from '../../common/release.ts';
import { type Environment, environment as launchEnvironment } from '../../platform/environment.mjs';
import type { Application } from '../application.ts';
import { appVersion } from '../shell/identity.ts';
import {
  isServerOverride,
  normalizeWebViewBaseUrl,
  releaseChannelFromVersion,
  resolveWebViewBaseUrl,
  type ServerOverride,
} from '../shell/server-config.ts';
import { failed, failedWith } from './results.ts';
import { requestServerOverride } from './server-switch.ts';

const logger = createLogger('servers');

type SnapshotSource = Pick<Application, 'config' | 'preferences' | 'operationGate'>;

/** Which build runs, with which servers, and what is being done about either. What the user has saved may count only from the next start. */
export function releaseSnapshot(application: SnapshotSource, env: Environment = launchEnvironment): ReleaseSnapshot {
  const { config, preferences, operationGate } = application;
  const { environment, source, apiBaseUrl, webBaseUrl, environmentOverrideActive } = config;
  const { serverOverride, webViewBaseUrlOverride } = preferences;
  return {
    appVersion: appVersion(),
    buildChannel: releaseChannelFromVersion(appVersion()),
    operation: operationGate.getState(),
    webView: {
      baseUrl: resolveWebViewBaseUrl(environment, webViewBaseUrlOverride, env),
      override: webViewBaseUrlOverride,
      environmentOverrideActive: isWebViewLocked(env),
    },
    server: {
      ...{ environment, source, apiBaseUrl, webBaseUrl, environmentOverrideActive },
      override: serverOverride,
      hasSavedOverride: serverOverride !== null,
    },
  };
}

const isWebViewLocked = (env: Environment) => !!env.ZELU_WEB_BASE_URL?.trim();

/** What the menu needs of it. */
export interface ReleaseRuntime {
  getSnapshot(): ReleaseSnapshot;
  requestServerOverride(override: ServerOverride): Promise<ReleaseActionResult>;
  onChanged(listener: () => void): Disposer;
}

/** Tells all windows which build runs with which servers, and lets the user choose others. */
export function registerReleaseRuntime(application: Application): ReleaseRuntime {
  const { requests, desktop, operationGate, lifecycle } = application;
  const getSnapshot = () => releaseSnapshot(application);
  const listeners = new Listeners<[]>((failure) => logger.error('A follower of the release failed:', failure));
  const tellAll = () => {
    desktop.broadcast('release.onChanged', getSnapshot());
    listeners.emit();
  };
  const request = (override: ServerOverride) => requestServerOverride(application, override, tellAll);

  requests.handle('release.getSnapshot', getSnapshot);
  requests.handle('release.requestServerOverride', (override: unknown) =>
    isServerOverride(override) ? request(override) : failed('Invalid server override.'),
  );
  requests.handle('release.setWebViewBaseUrlOverride', async (address: unknown) => {
    const answer = await setWebViewBaseUrlOverride(application, address);
    if (answer.status === 'ok') tellAll();
    return answer;
  });
  lifecycle.onEnd(operationGate.subscribe(tellAll));
  return { getSnapshot, requestServerOverride: request, onChanged: (listener) => listeners.add(listener) };
}

/** Whoever opens such a page next gets it from there. */
export async function setWebViewBaseUrlOverride(
  { preferences }: Pick<Application, 'preferences'>,
  address: unknown,
  env: Environment = launchEnvironment,
): Promise<ReleaseActionResult> {
  if (!v.is(v.nullable(v.string()), address)) return failed('Invalid WebView URL.');
  if (address !== null && isWebViewLocked(env)) return failed('WebView URL is controlled by the launch environment.');
  try {
    await preferences.setWebViewBaseUrlOverride(address && normalizeWebViewBaseUrl(address));
    return { status: 'ok' };
  } catch (failure) {
    return failedWith(failure);
  }
}
