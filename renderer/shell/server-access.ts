import type { ClientInfo } from '../../common/client-info.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import { createBridgeTokenProvider } from '../../common/server/token-provider.ts';

/** Tells this page's server client where the servers are, who asks, and where tokens come from. */

const RENDERER_DEVICE_ID_KEY = 'zelu.renderer-device-id.v1';

let isConfigured = false;

/** Only the first call of a page has an effect. */
export function configureRendererServerSdk(): void {
  if (isConfigured) return;
  isConfigured = true;
  const { apiBaseUrl = '', agentApiBaseUrl = apiBaseUrl } = window.zelu?.config ?? {};
  configureZeluServerSdk({
    apiBaseUrl,
    baseUrl: agentApiBaseUrl,
    tokenProvider: createBridgeTokenProvider({
      getAccessToken: async () => window.zelu?.auth.getAccessToken() ?? null,
      refreshAccessToken: async (refusedToken) => window.zelu?.auth.refreshAccessToken(refusedToken) ?? null,
    }),
    clientInfo: createRendererClientInfo,
  });
}

function createRendererClientInfo(): ClientInfo {
  const app = window.zelu?.app;
  return {
    device_id: rendererDeviceId(),
    device_type: 'desktop_app',
    device_name: 'zelu-desktop',
    os_version: app?.platform ?? navigator.platform,
    app_version: app?.version ?? '',
    language: i18n.language || navigator.language,
    timestamp: Date.now(),
  };
}

/** The installation's identifier, or one of this page's own where the main process gave none. */
function rendererDeviceId(): string {
  const given = window.zelu?.config.deviceId.trim();
  if (given) return given;
  const fresh = crypto.randomUUID();
  try {
    const stored = localStorage.getItem(RENDERER_DEVICE_ID_KEY);
    if (stored) return stored;
    localStorage.setItem(RENDERER_DEVICE_ID_KEY, fresh);
  } catch {
    // Without a storage, each call has its own.
  }
  return fresh;
}
