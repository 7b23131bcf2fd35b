import { useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { DeviceSession, DeviceSessions } from '../../../common/server/api/user.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../../server/revalidation.ts';
import { authFailureMessage } from '../../sign-in/login-messages.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { DeviceControls } from '../controls.ts';
import { READ_ONLY_CONTROLS } from '../idle-controls.ts';
import { type SettingsWriteQueries, tellFailedWrite } from '../user-writes.ts';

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

/** Signs out other devices of the user, each after a question. */
export function useDeviceControls(enabled: boolean, { devicesQuery }: SettingsWriteQueries): DeviceControls {
  const [busySessionId, setBusySessionId] = useState<string | null>(null);
  const [loggingOutOthers, setLoggingOutOthers] = useState(false);
  const logoutOtherDevices = window.zelu?.auth?.logoutOtherDevices;
  if (!enabled) return READ_ONLY_CONTROLS.devices;
  const { data: devices, mutate } = devicesQuery;
  const tellFailure = (failure: unknown) => tellFailedWrite(i18n.t('settings.devices.logoutDeviceFailed'), failure);

  const logoutDevice = async (session: DeviceSession) => {
    const { session_id: id, device_type: type } = session;
    const isConfirmed = await confirm({
      tone: 'danger',
      title: i18n.t('settings.devices.confirmLogoutDevice.title'),
      description: i18n.t('settings.devices.confirmLogoutDevice.description', { name: deviceName(session) }),
      confirmLabel: i18n.t('settings.devices.logOutDevice'),
    });
    if (!isConfirmed) return;
    setBusySessionId(id);
    try {
      await zeluServerSdk.user.logoutDevice(id);
      const device_type = ANALYTICS_DEVICE_TYPES.get(type) ?? 'unknown';
      trackEvent(ANALYTICS_EVENTS.DEVICE_LOGGED_OUT, { device_type, outcome: 'success' });
      await revalidateUntilApplied(mutate, deviceLogoutVisible(id));
    } catch (failure) {
      tellFailure(failure);
    } finally {
      setBusySessionId(null);
    }
  };

  const logoutOthers = async (request: NonNullable<typeof logoutOtherDevices>) => {
    const isConfirmed = await confirm({
      tone: 'danger',
      title: i18n.t('settings.devices.confirmLogoutOthers.title'),
      description: i18n.t('settings.devices.confirmLogoutOthers.description'),
      confirmLabel: i18n.t('settings.devices.logoutOthers'),
    });
    if (!isConfirmed) return;
    setLoggingOutOthers(true);
    try {
      const answer = await request();
      if (!answer.ok) throw new Error(authFailureMessage(answer, i18n.t));
      await revalidateUntilApplied(mutate, appliedWhenChanged(fingerprint, devices));
      notify.success(i18n.t('settings.devices.loggedOutOthers', { count: answer.loggedOutCount }));
    } catch (failure) {
      tellFailure(failure);
    } finally {
      setLoggingOutOthers(false);
    }
  };

  return {
    busySessionId,
    loggingOutOthers,
    onLogoutDevice: (session) => void logoutDevice(session),
    onLogoutOthers: logoutOtherDevices && (() => void logoutOthers(logoutOtherDevices)),
  };
}
