import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { platform } from '../../platform/desktop/system.ts';
import { createNetwork } from '../../platform/native/network.ts';
import { registerForApns, ZeluPush } from '../../platform/native/push.ts';
import type { Application } from '../application.ts';
import { localServiceAccess } from '../native/start.ts';
import { APP_EDITION, appVersion, isPackaged } from '../shell/identity.ts';
import { createPushTokenStore } from './push-token-store.ts';
import { apnsSandboxFromProfile, registerMacosPush, remotePushDeepLink } from './remote-push.ts';
import { followNotice } from './tell-user.ts';

/** Whether the system itself shows what the account is told: on macOS, in the packaged product. */
export const hasRemotePush = (): boolean => platform() === 'darwin' && isPackaged && APP_EDITION === 'production';

/** Starts remote notifications where there are any. */
export function startMacosPush(application: Application): Disposer {
  if (!hasRemotePush()) return () => {};
  const { desktop, main, auth, config, userDataDirectory, deviceId } = application;
  const native = new ZeluPush({
    WebSocket: createNetwork(localServiceAccess()).WebSocket,
    agentBaseUrl: config.agentApiBaseUrl,
    tokenFile: join(userDataDirectory, 'SDKStorage', config.storageScopeId, 'push-token'),
    notify: async (notification) => void (await desktop.notify(notification)),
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
      const { notif_id: id } = (userInfo ?? {}) as { readonly notif_id?: unknown };
      followNotice(application, { deepLink: remotePushDeepLink(userInfo) ?? '', notificationId: typeof id === 'string' ? id : '' });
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
