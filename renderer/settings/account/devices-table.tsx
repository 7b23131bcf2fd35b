import { useTranslation } from 'react-i18next';
import type { DeviceSession, DeviceSessions } from '../../../common/server/api/user.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { formatDate } from '../../ui/dates.ts';
import type { DeviceControls } from '../controls.ts';
import { deviceIcon } from '../display.ts';
import { SettingsEmptyNote } from '../rows.tsx';
import styles from './devices-table.module.css';
import { deviceName } from './use-device-controls.ts';

export interface DevicesTableProps {
  devices: DeviceSessions | undefined;
  controls: DeviceControls;
}

/** Where the user is signed in. */
export function DevicesTable({ devices, controls }: DevicesTableProps) {
  const { t } = useTranslation();
  if (!devices?.sessions.length) return <SettingsEmptyNote text={t('settings.devices.empty')} />;
  return (
    <table className={styles.table}>
      <thead>
        <tr>
          <th>{t('settings.devices.column.device')}</th>
          <th className={styles.system}>{t('settings.devices.column.system')}</th>
          <th>{t('settings.devices.column.lastActive')}</th>
          <td />
        </tr>
      </thead>
      <tbody>
        {devices.sessions.map((device) => (
          <DeviceRow key={device.session_id} device={device} controls={controls} />
        ))}
      </tbody>
    </table>
  );
}

function DeviceRow({ device, controls }: { device: DeviceSession; controls: DeviceControls }) {
  const { t } = useTranslation();
  const { busySessionId, loggingOutOthers, onLogoutDevice } = controls;
  const { session_id, device_type, os_version, last_active_time, is_current } = device;
  const Icon = deviceIcon(device_type);
  const isBusy = busySessionId === session_id;
  return (
    <tr>
      <td>
        <span className={styles.device}>
          <Icon {...iconStroke(16)} aria-hidden />
          <span data-tooltip={deviceName(device)}>{deviceName(device)}</span>
        </span>
      </td>
      <td className={styles.system} data-tooltip={os_version}>
        {os_version || t('settings.value.notSet')}
      </td>
      <td>{is_current ? t('settings.devices.now') : formatDate(last_active_time)}</td>
      <td>
        {is_current && t('settings.devices.currentDevice')}
        {!is_current && onLogoutDevice && (
          <Button
            size="compact"
            aria-busy={isBusy || undefined}
            disabled={busySessionId !== null || loggingOutOthers}
            onClick={() => onLogoutDevice(device)}
          >
            {isBusy && <Spinner size={13} />}
            {t('settings.devices.logOutDevice')}
          </Button>
        )}
      </td>
    </tr>
  );
}
