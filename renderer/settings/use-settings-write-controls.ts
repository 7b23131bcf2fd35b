import type { SettingsControls, SystemControls } from './controls.ts';
import { useDeviceControls } from './use-device-controls.ts';
import { useProfileControls } from './use-profile-controls.ts';
import { useSystemControls } from './use-system-controls.ts';
import type { SettingsWriteQueries } from './user-writes.ts';

/** What the settings change on the server, group by group. */
export function useSettingsWriteControls(
  enabled: boolean,
  queries: SettingsWriteQueries,
): Pick<SettingsControls, 'profile' | 'devices'> & { readonly system: SystemControls } {
  return {
    profile: useProfileControls(enabled, queries),
    system: useSystemControls(enabled, queries),
    devices: useDeviceControls(enabled, queries),
  };
}
