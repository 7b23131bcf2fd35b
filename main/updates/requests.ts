import type { ReleaseSnapshot } from '../../common/release.ts';
import { type Environment, environment as launchEnvironment } from '../../platform/environment.mjs';
import type { RequestRegistry } from '../bridge/requests.ts';
import { appVersion } from '../shell/identity.ts';
import type { PreferenceStore } from '../shell/preference-store.ts';
import { releaseChannelFromVersion, resolveWebViewBaseUrl, type ServerRuntimeConfig } from '../shell/server-config.ts';

type SavedChoices = Pick<PreferenceStore, 'serverOverride' | 'webViewBaseUrlOverride'>;

/** As it is now: what the user has saved may differ from the servers of this launch. */
export function releaseSnapshot(server: ServerRuntimeConfig, saved: SavedChoices, env: Environment = launchEnvironment): ReleaseSnapshot {
  const { environment, source, apiBaseUrl, webBaseUrl, environmentOverrideActive } = server;
  const { serverOverride, webViewBaseUrlOverride } = saved;
  return {
    appVersion: appVersion(),
    buildChannel: releaseChannelFromVersion(appVersion()),
    operation: { phase: 'idle' },
    webView: {
      baseUrl: resolveWebViewBaseUrl(environment, webViewBaseUrlOverride, env),
      override: webViewBaseUrlOverride,
      environmentOverrideActive: !!env.ZELU_WEB_BASE_URL?.trim(),
    },
    server: {
      ...{ environment, source, apiBaseUrl, webBaseUrl, environmentOverrideActive },
      override: serverOverride,
      hasSavedOverride: serverOverride !== null,
    },
  };
}

/** Lets pages read which build runs, and with which servers. */
export function registerReleaseRuntime(requests: RequestRegistry, server: ServerRuntimeConfig, saved: SavedChoices): void {
  requests.handle('release.getSnapshot', () => releaseSnapshot(server, saved));
}
