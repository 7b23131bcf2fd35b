import { useDeviceControls } from './account/use-device-controls.ts';
import { useProfileControls } from './account/use-profile-controls.ts';
import type { SettingsControls, SystemControls } from './controls.ts';
import { useSystemControls } from './general/use-system-controls.ts';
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
