import { useMemo, useState } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import type { DeviceSession, DeviceSessions } from '../../common/server/api/user.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../server/revalidation.ts';
import { authFailureMessage } from '../sign-in/login-messages.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { type SettingsWriteQueries, tellFailedWrite } from './user-writes.ts';

export interface DeviceControls {
  readonly busySessionId: string | null;
  readonly loggingOutOthers: boolean;
  readonly onLogoutDevice?: (session: DeviceSession) => void;
  readonly onLogoutOthers?: () => void;
}

const ANALYTICS_DEVICE_TYPES: ReadonlyMap<string, string> = new Map([
  ['android_app', 'android'],
  ['android_watch', 'watch'],
  ['apple_watch', 'watch'],
  ['desktop_app', 'desktop'],
  ['ios_app', 'ios'],
  ['web_app', 'web'],
]);

export const deviceName = ({ device_name, device_model, device_type }: DeviceSession): string => device_name || device_model || device_type;

const deviceLogoutVisible = (id: string) => (devices: DeviceSessions) =>
  devices.sessions.every(({ session_id, is_active }) => session_id !== id || !is_active);

const fingerprint = ({ sessions }: DeviceSessions) => sessions.map(({ session_id, is_active }) => `${session_id}:${is_active}`).join('|');

const READ_ONLY: DeviceControls = { busySessionId: null, loggingOutOthers: false };

/** Signs out other devices of the user, each after a question. */
export function useDeviceControls(enabled: boolean, queries: SettingsWriteQueries): DeviceControls {
  const latest = useLatest(queries);
  const [busySessionId, setBusySessionId] = useState<string | null>(null);
  const [loggingOutOthers, setLoggingOutOthers] = useState(false);
  const logoutOthers = window.zelu?.auth?.logoutOtherDevices;

  const actions = useMemo(() => {
    const fail = (failure: unknown) => tellFailedWrite(i18n.t('settings.devices.logoutDeviceFailed'), failure);

    const onLogoutDevice = async (session: DeviceSession) => {
      const isConfirmed = await confirm({
        tone: 'danger',
        title: i18n.t('settings.devices.confirmLogoutDevice.title'),
        description: i18n.t('settings.devices.confirmLogoutDevice.description', { name: deviceName(session) }),
        confirmLabel: i18n.t('settings.devices.logOutDevice'),
      });
      if (!isConfirmed) return;
      setBusySessionId(session.session_id);
      try {
        await zeluServerSdk.user.logoutDevice(session.session_id);
        trackEvent(ANALYTICS_EVENTS.DEVICE_LOGGED_OUT, {
          device_type: ANALYTICS_DEVICE_TYPES.get(session.device_type) ?? 'unknown',
          outcome: 'success',
        });
        await revalidateUntilApplied(latest.current.devicesQuery.mutate, deviceLogoutVisible(session.session_id));
      } catch (failure) {
        fail(failure);
      } finally {
        setBusySessionId(null);
      }
    };

    const onLogoutOthers = async () => {
      const isConfirmed = await confirm({
        tone: 'danger',
        title: i18n.t('settings.devices.confirmLogoutOthers.title'),
        description: i18n.t('settings.devices.confirmLogoutOthers.description'),
        confirmLabel: i18n.t('settings.devices.logoutOthers'),
      });
      if (!isConfirmed || !logoutOthers) return;
      const { devicesQuery, devicesData } = latest.current;
      setLoggingOutOthers(true);
      try {
        const answer = await logoutOthers();
        if (!answer.ok) throw new Error(authFailureMessage(answer, i18n.t));
        await revalidateUntilApplied(devicesQuery.mutate, appliedWhenChanged(fingerprint, devicesData));
        notify.success(i18n.t('settings.devices.loggedOutOthers', { count: answer.loggedOutCount }));
      } catch (failure) {
        fail(failure);
      } finally {
        setLoggingOutOthers(false);
      }
    };
    return {
      onLogoutDevice: (session: DeviceSession) => void onLogoutDevice(session),
      ...(logoutOthers && { onLogoutOthers: () => void onLogoutOthers() }),
    };
  }, [latest, logoutOthers]);

  return useMemo(
    () => (enabled ? { busySessionId, loggingOutOthers, ...actions } : READ_ONLY),
    [enabled, busySessionId, loggingOutOthers, actions],
  );
}
