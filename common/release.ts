/** Another choice of servers, which counts from the next start. Nothing stands for the usual ones. */
export type ServerOverride = 'beta' | { type: 'custom'; apiBaseUrl: string; agentApiBaseUrl: string } | null;

/** Who has asked whether there is a new release. */
export type UpdateCheckSource = 'menu' | 'settings' | 'debug-menu' | 'startup' | 'periodic' | 'badge';

/** What is being done about new releases and other servers; one thing at a time. */
export type ReleaseOperationState =
  | { phase: 'idle' | 'available' }
  | { phase: 'checking'; source: UpdateCheckSource }
  /** The percent is missing until it is known. */
  | { phase: 'downloading'; version: string; percent?: number }
  | { phase: 'downloaded'; version: string }
  | { phase: 'switching-server'; target: 'production' | 'beta' | 'custom' };

/** What the menu and the pages need to know of it. */
export type UpdateMenuState = 'idle' | 'checking' | 'downloading' | 'downloaded';

/** The build that runs, and the servers that it uses. */
export interface ReleaseSnapshot {
  appVersion: string;
  buildChannel: 'production' | 'nightly';
  operation: ReleaseOperationState;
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

/** What became of a wish to change the servers or the version. The words but "ok" and "restart-required" say what stood in its way. */
export type ReleaseActionResult =
  | {
      status:
        | 'ok'
        | 'restart-required'
        | 'busy'
        | 'login-in-progress'
        | 'dictation-active'
        | 'capture-active'
        | 'update-in-progress'
        | 'incompatible-version';
    }
  /** The message is shown as it is. */
  | { status: 'failed'; message: string };
