import type { Desktop, WindowOptions } from '../platform/desktop/api.ts';
import type { ZeluRuntime } from '../platform/native/runtime.ts';
import type { PageBroadcast, RequestRegistry } from './bridge/requests.ts';
import type { FollowLanguage } from './i18n/requests.ts';
import type { Listening } from './listening/start.ts';
import type { ZeluClient } from './native/client.ts';
import type { FloatingWindow } from './pill/window.ts';
import type { ReleaseRuntime } from './servers/requests.ts';
import type { Lifecycle } from './shell/lifecycle.ts';
import type { MainWindow } from './shell/main-window.ts';
import type { PreferenceStore } from './shell/preference-store.ts';
import type { ServerRuntimeConfig } from './shell/server-config.ts';
import type { StorageCopies } from './shell/storage-copies.ts';
import type { UpdateRestart } from './shell/update-restart.ts';
import type { AuthManager } from './sign-in/manager.ts';
import type { AutoUpdateController } from './updates/controller.ts';
import type { ReleaseOperationGate } from './updates/operation-gate.ts';

/** What exists as soon as the main window opens, before the native runtime, the sign-in and the features. */
export interface OpenedApplication {
  readonly userDataDirectory: string;
  readonly preferences: PreferenceStore;
  readonly config: ServerRuntimeConfig;
  readonly deviceId: string;
  readonly desktop: Desktop & PageBroadcast;
  readonly lifecycle: Lifecycle;
  readonly requests: RequestRegistry;
  readonly main: MainWindow;
  readonly storageCopies: StorageCopies;
  readonly followLanguage: FollowLanguage;
  /** What a window needs to show a page of the application, at that path. */
  readonly pageAt: (path: string) => Pick<WindowOptions, 'path' | 'bridgeScript' | 'scriptArguments'>;
  /** Takes a link into the application that came from outside. */
  readonly openLink: (link: string) => void;
}

/** It rests while Zelu restarts into a newer version. */
export interface LocalAgent {
  /** Settles when it has stopped. */
  suspend(): Promise<unknown>;
  activate(): void;
}

/** What a feature of the main process is built on. */
export interface Application extends OpenedApplication {
  readonly runtime: ZeluRuntime;
  readonly client: ZeluClient;
  /** False when the native runtime has refused the servers: then nobody can sign in, and no event arrives. */
  readonly isConnected: boolean;
  readonly fetchWithSystemProxy: typeof fetch;
  readonly auth: AuthManager;
  readonly pill: FloatingWindow;
  /** Whoever looks for updates or changes the servers takes its one lease. */
  readonly operationGate: ReleaseOperationGate;
  /** Made ready before Zelu restarts into a newer version. */
  readonly updateRestart: UpdateRestart;
  /** Set by the feature "servers". */
  releases?: ReleaseRuntime;
  /** Set by the feature "listening", for the features after it in the list. Missing where listening could not start. */
  listening?: Listening;
  /** Set by the feature "updates". */
  updates?: AutoUpdateController;
  /** The agent that works on this computer, where there is one. */
  localAgent?: LocalAgent | undefined;
}

/** Registers a feature's requests, and with `lifecycle` how it is released. */
export type Feature = (application: Application) => unknown;
