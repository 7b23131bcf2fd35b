import { useMemo } from 'react';
import { READ_ONLY_CONTROLS } from './idle-controls.ts';
import { useDeviceControls } from './use-device-controls.ts';
import { useProfileControls } from './use-profile-controls.ts';
import { useSystemControls } from './use-system-controls.ts';
import type { SettingsWriteQueries } from './user-writes.ts';

/** What the settings change on the server, group by group. The page lays over this what else it can change. */
export function useSettingsWriteControls(enabled: boolean, queries: SettingsWriteQueries) {
  const profile = useProfileControls(enabled, queries);
  const system = useSystemControls(enabled, queries);
  const devices = useDeviceControls(enabled, queries);
  return useMemo(() => ({ ...READ_ONLY_CONTROLS, profile, system, devices }), [profile, system, devices]);
}
