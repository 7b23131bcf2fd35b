import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Disposer } from '../../common/disposers.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import { createNetwork } from '../../platform/native/network.ts';
import { registerForApns, ZeluPush } from '../../platform/native/push.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../diagnostics/analytics.ts';
import { APP_EDITION, appVersion, isPackaged } from '../shell/identity.ts';
import type { MainWindow } from '../shell/main-window.ts';
import type { ServerRuntimeConfig } from '../shell/server-config.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { createPushTokenStore } from './push-token-store.ts';
import { apnsSandboxFromProfile, registerMacosPush, remotePushDeepLink } from './remote-push.ts';

export interface RemotePushOptions {
  readonly desktop: Desktop;
  readonly main: MainWindow;
  readonly auth: AuthManager;
  readonly config: ServerRuntimeConfig;
  readonly userDataDirectory: string;
  readonly deviceId: string;
  /** Takes a link into the application that came from outside. */
  readonly openLink: (link: string) => void;
}

/** Starts remote notifications where there are any: on macOS, in the packaged product. */
export function startMacosPush({ desktop, main, auth, config, userDataDirectory, deviceId, openLink }: RemotePushOptions): Disposer {
  if (platform() !== 'darwin' || !isPackaged || APP_EDITION !== 'production') return () => {};
  const native = new ZeluPush({
    WebSocket: createNetwork(process.env.ZELU_SERVICE_SECRET).WebSocket,
    agentBaseUrl: config.agentApiBaseUrl,
    tokenFile: join(userDataDirectory, 'SDKStorage', config.storageScopeId, 'push-token'),
    notify: (notification) => desktop.notify(notification),
  });
  return registerMacosPush({
    native,
    auth,
    deviceId,
    store: createPushTokenStore(userDataDirectory),
    registerForApns,
    apnsSandbox: apnsSandboxFromProfile(readEmbeddedProvisioningProfile()),
    appVersion: appVersion(),
    window: main.window,
    openNotification(userInfo) {
      main.focus();
      const link = reportOpened(userInfo);
      if (link) openLink(link);
    },
  });
}

function readEmbeddedProvisioningProfile(): string | null {
  try {
    return readFileSync(join(dirname(process.execPath), '..', 'embedded.provisionprofile'), 'latin1');
  } catch {
    return null;
  }
}

/** Reports that a notification has brought the user here, and answers the link that it carries. */
function reportOpened(userInfo: unknown): string | undefined {
  const link = remotePushDeepLink(userInfo);
  const { notif_id: id } = (userInfo ?? {}) as { readonly notif_id?: unknown };
  captureMainEvent(ANALYTICS_EVENTS.NOTIFICATION_OPENED, {
    ...(typeof id === 'string' ? { notif_id: id } : {}),
    landing_outcome: link ? 'landed' : 'no_deep_link',
  });
  return link;
}
