import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Disposer } from '../../common/disposers.ts';
import { platform } from '../../platform/desktop/system.ts';
import { environment } from '../../platform/environment.mjs';
import { createNetwork } from '../../platform/native/network.ts';
import { registerForApns, ZeluPush } from '../../platform/native/push.ts';
import type { Application } from '../application.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../diagnostics/analytics.ts';
import { APP_EDITION, appVersion, isPackaged } from '../shell/identity.ts';
import { createPushTokenStore } from './push-token-store.ts';
import { apnsSandboxFromProfile, registerMacosPush, remotePushDeepLink } from './remote-push.ts';

/** Starts remote notifications where there are any: on macOS, in the packaged product. */
export function startMacosPush({ desktop, main, auth, config, userDataDirectory, deviceId, openLink }: Application): Disposer {
  if (platform() !== 'darwin' || !isPackaged || APP_EDITION !== 'production') return () => {};
  const native = new ZeluPush({
    WebSocket: createNetwork(environment.ZELU_SERVICE_SECRET).WebSocket,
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
