import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DevicesState } from '../../../common/devices-state.ts';
import { neverPushed, subscribeBeforeInitialSnapshot } from '../../pushed-values.ts';
import { notify } from '../../ui/notices/notify.ts';

export interface DistributedDevicesControls {
  onRefresh?(): void;
  /** Whether this computer takes tasks. */
  onSetEnabled?(enabled: boolean): void;
}

export interface SettingsDevices {
  /** What is known of the user's devices; nothing outside of macOS. */
  readonly data: DevicesState | undefined;
  readonly controls: DistributedDevicesControls;
}

/** The devices that take tasks for the user. Until there are any, it only tells what this computer could do. */
export function useSettingsDevices(enabled: boolean, userId: number | undefined): SettingsDevices {
  const { t } = useTranslation();
  const [data, setData] = useState<DevicesState>();
  const devices = enabled && window.zelu?.app?.platform === 'darwin' ? window.zelu.devices : undefined;

  useEffect(() => {
    if (!devices || userId === undefined) return;
    const end = subscribeBeforeInitialSnapshot({
      subscribe: devices.onChanged ?? neverPushed,
      async getSnapshot() {
        const state = await devices.getState();
        if (state.available) devices.refresh().catch(() => {});
        return state;
      },
      onValue: setData,
      onError: () => {},
    });
    return () => {
      end();
      setData(undefined);
    };
  }, [devices, userId]);

  if (!devices || userId === undefined || !data?.available) return { data, controls: {} };

  const setEnabled = async (wanted: boolean) => {
    const state = await devices.setEnabled(userId, wanted).catch(() => undefined);
    if (!state || state.error) notify.error(t('settings.distributedDevices.error'));
  };
  return {
    data,
    controls: {
      onRefresh: () => void devices.refresh().catch(() => {}),
      onSetEnabled: (wanted) => void setEnabled(wanted),
    },
  };
}
