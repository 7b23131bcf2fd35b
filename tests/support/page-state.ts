import { encodeZeluPreloadState } from '../../common/preload-state.ts';
import type { ThemePreference } from '../../common/theme.ts';

/** The start state of a page window that a test opens by itself, as the bridge script takes it. */
export function pageState(theme: ThemePreference = 'system', platform = 'linux'): string {
  return encodeZeluPreloadState({
    app: {
      name: 'Zelu',
      platform,
      version: '2.0.0',
      edition: 'production',
      buildInfo: { version: '2.0.0', commitHash: '', status: 'unknown' },
      hasGraphicsCard: platform === 'darwin',
    },
    appearance: { theme },
    config: { apiBaseUrl: '', agentApiBaseUrl: '', deviceId: '', storageScopeId: '' },
    debugBridge: { enabled: false },
    capabilities: { platform, capabilities: [] },
  });
}
