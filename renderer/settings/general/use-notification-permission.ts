import { useCallback, useEffect, useRef, useState } from 'react';
import { captureRendererException } from '../../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../../pushed-values.ts';

export interface NotificationPermission {
  /** Undefined where the system tells nothing of it, and null while it hasn't yet. */
  readonly notificationsEnabled: boolean | null | undefined;
  readonly change: (enabled: boolean) => Promise<void>;
}

/** Whether macOS lets Zelu show notifications. The user changes that in the system's settings, to which `change` leads. */
export function useNotificationPermission(enabled: boolean): NotificationPermission {
  const isMacOs = window.zelu?.app?.platform === 'darwin';
  const isWatching = useRef(false);
  const [status, setStatus] = useState<string>();

  useEffect(() => {
    const permissions = window.zelu?.permissions;
    if (!enabled || !isMacOs || !permissions?.watchNotifications) return;
    isWatching.current = true;
    const unsubscribe = subscribeBeforeInitialSnapshot({
      subscribe: permissions.onNotificationsChanged,
      getSnapshot: permissions.watchNotifications,
      onValue: setStatus,
      onError: (failure) => captureRendererException(failure, { error_origin: 'settings-notification-permission' }),
    });
    return () => {
      isWatching.current = false;
      unsubscribe();
      setStatus(undefined);
      permissions.unwatchNotifications().catch(() => {});
    };
  }, [enabled, isMacOs]);

  const change = useCallback(async (wanted: boolean) => {
    const changeNotifications = window.zelu?.permissions?.changeNotifications;
    if (!changeNotifications) throw new Error('Notification permission bridge unavailable');
    const next = await changeNotifications(wanted);
    if (isWatching.current) setStatus(next);
  }, []);

  const isKnown = status !== undefined && status !== 'unknown';
  return { notificationsEnabled: isMacOs ? (isKnown ? status === 'granted' : null) : undefined, change };
}
