/** Another choice of servers, which counts from the next start. Nothing stands for the usual ones. */
type ServerOverride = 'beta' | { type: 'custom'; apiBaseUrl: string; agentApiBaseUrl: string } | null;

/** The build that runs, and the servers that it uses. */
export interface ReleaseSnapshot {
  appVersion: string;
  buildChannel: 'production' | 'nightly';
  operation: { phase: 'idle' };
  /** The web site whose pages Zelu shows in itself. */
  webView: {
    baseUrl: string;
    /** What the user has chosen in its place. */
    override: string | null;
    environmentOverrideActive: boolean;
  };
  server: {
    environment: 'production' | 'beta' | 'custom';
    source: 'environment' | 'user-override' | 'default';
    override: ServerOverride;
    hasSavedOverride: boolean;
    apiBaseUrl: string;
    /** The web site that shared links lead to. */
    webBaseUrl: string;
    /** A variable of the launch names the server, so the user can't choose another one. */
    environmentOverrideActive: boolean;
  };
}
