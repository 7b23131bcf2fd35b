import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { notificationPermission } from '../native/permissions.ts';

const WATCH_INTERVAL_MS = 1000;

/** Tells the page each change of the status, and first how it is. */
function followStatus(page: PageDocument): Disposer {
  let last: string | undefined;
  let isReading = false;
  let isStopped = false;
  const look = async () => {
    if (isReading) return;
    isReading = true;
    // The next look may succeed.
    const status = await notificationPermission('read').catch(() => last);
    isReading = false;
    if (isStopped || page.ended || status === undefined || status === last) return;
    last = status;
    page.window.push('permissions.onNotificationsChanged', status);
  };
  const timer = setInterval(() => void look(), WATCH_INTERVAL_MS).unref();
  return () => {
    isStopped = true;
    clearInterval(timer);
  };
}

/** Whether the system lets Zelu show notifications. Only macOS tells, and only there can Zelu ask for it. */
export function registerNotificationPermissionIpc(requests: RequestRegistry): void {
  const watches = new Map<number, Disposer>();
  const unwatch = ({ id }: PageDocument) => {
    watches.get(id)?.();
    watches.delete(id);
  };
  requests.handle('permissions.watchNotifications', (_, page) => {
    if (platform() !== 'darwin') return 'unknown';
    unwatch(page);
    const stop = followStatus(page);
    const forget = page.onEnd(() => unwatch(page));
    watches.set(page.id, () => {
      stop();
      forget();
    });
    return notificationPermission('read');
  });
  requests.handle('permissions.unwatchNotifications', (_, page) => unwatch(page));
  requests.handle('permissions.changeNotifications', async (enabled) => {
    if (platform() !== 'darwin' || typeof enabled !== 'boolean') throw new Error('Unsupported notification permission change');
    const canAsk = enabled && (await notificationPermission('read')) === 'notDetermined';
    return notificationPermission(canAsk ? 'request' : 'settings');
  });
}
