import type { TokenProvider } from './http-client.ts';

/** The sign-in calls of `window.zelu` that a page's requests need. */
export interface TokenBridge {
  getAccessToken(): Promise<string | null>;
  refreshAccessToken?(refusedToken?: string): Promise<string | null>;
  onAuthFailure?: TokenProvider['onAuthFailure'];
}

export function createBridgeTokenProvider(bridge: TokenBridge): TokenProvider {
  return {
    getAccessToken: () => bridge.getAccessToken(),
    ...(bridge.refreshAccessToken && { refreshAccessToken: async (refusedToken) => bridge.refreshAccessToken?.(refusedToken) }),
    ...(bridge.onAuthFailure && { onAuthFailure: bridge.onAuthFailure }),
  };
}
