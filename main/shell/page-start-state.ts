import type { CapabilitySummary, ZeluPreloadState } from '../../common/preload-state.ts';
import type { ThemePreference } from '../../common/theme.ts';
import { hasGraphicsCard } from '../../platform/desktop/chromium-switches.ts';
import { platform } from '../../platform/desktop/system.ts';
import { environment } from '../../platform/environment.mjs';
import { APP_EDITION, appVersion, BUILD_INFO } from './identity.ts';
import type { ServerRuntimeConfig } from './server-config.ts';

/** Which abilities of the system this version can use, as far as that is known before they are tried. The reasons are for developers. */
const CAPABILITIES: CapabilitySummary['capabilities'] = [
  { id: 'micCapture', status: 'requiresPermission', reason: 'Real permission probing is deferred to the native harness.' },
  { id: 'systemAudio', status: 'degraded', reason: 'Adapter capability detection is deferred to the native harness.' },
  { id: 'appWindowContext', status: 'degraded', reason: 'Window context probing is deferred to the native harness.' },
  { id: 'appLevelAudio', status: 'degraded', reason: 'Per-app audio capture is best effort and not part of setup.' },
  {
    id: 'secureStorage',
    status: 'supported',
    reason: 'Credentials live in an owner-only (0600) app-data file; OS keychain access is disallowed by design.',
  },
  { id: 'pdfExport', status: 'degraded', reason: 'Wiring the export page is deferred to the document harness.' },
  { id: 'notifications', status: 'requiresPermission', reason: 'Notification permission request is deferred until needed.' },
];

/** The facts that a page window created now gets along. */
export function createPageStartState(config: ServerRuntimeConfig, deviceId: string, theme: ThemePreference): ZeluPreloadState {
  const { apiBaseUrl, agentApiBaseUrl, storageScopeId } = config;
  return {
    app: {
      name: 'Zelu',
      platform: platform(),
      version: appVersion(),
      edition: APP_EDITION,
      buildInfo: BUILD_INFO,
      hasGraphicsCard: environment.ZELU_DEV_GRAPHICS_CARD === '1' || hasGraphicsCard(),
    },
    appearance: { theme },
    config: { apiBaseUrl, agentApiBaseUrl, deviceId, storageScopeId },
    debugBridge: { enabled: false },
    capabilities: { platform: platform(), capabilities: CAPABILITIES },
  };
}
