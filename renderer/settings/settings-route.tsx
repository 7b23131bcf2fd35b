import { useEffect, useState } from 'react';
import { useConnectorControls } from '../connectors/use-connector-controls.ts';
import { currentUiLanguageChoice } from '../i18n/language.ts';
import { EXTERNAL_AGENT_MEMORY_FEATURE, hasEnabledFeature } from '../outside-agents/feature.ts';
import { useSettingsMcpKeys } from '../outside-agents/use-settings-mcp-keys.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { notify } from '../ui/notices/notify.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import { useAccountDeletion } from './account/use-account-deletion.ts';
import { useSettingsLogout } from './account/use-settings-logout.ts';
import { useDeviceCalendar } from './connectors/use-device-calendar.ts';
import type { SettingsControls, SettingsData, SettingsStatus } from './controls.ts';
import { useSettingsDevices } from './devices/use-settings-devices.ts';
import { useSettingsDiagnostics } from './diagnostics/use-settings-diagnostics.ts';
import { useSettingsDictionary } from './dictionary/use-settings-dictionary.ts';
import { useSupportActions } from './feedback/support.ts';
import { useSettingsThemePreference } from './general/theme-preference.ts';
import { useReleaseRuntime } from './general/use-release-runtime.ts';
import { useSettingsNativeControls } from './general/use-settings-native-controls.ts';
import { useSystemPermissions } from './general/use-system-permissions.ts';
import { useSettingsPrivacy } from './privacy/use-settings-privacy.ts';
import type { SettingsSectionId } from './sections.ts';
import { SettingsPage, type SettingsPageProps } from './settings-page.tsx';
import { useSettingsServerData } from './use-settings-server-data.ts';
import { useSettingsWriteControls } from './use-settings-write-controls.ts';

export interface SettingsRouteProps extends Pick<SettingsPageProps, 'requestedSection' | 'onClose' | 'beforeSectionChange'> {
  tone: SettingsControls['tone'];
}

/**
 * Everything that the settings read and do, for as long as they are open, whichever section is shown. The records that come of it
 * stay the same ones until something in them changes.
 */
export function SettingsRoute({ tone, ...page }: SettingsRouteProps) {
  const route = useServerRoute();
  const { enabled, userinfo } = route;
  const server = useSettingsServerData(route);
  const { themePreference, onThemePreferenceChanged } = useSettingsThemePreference();
  const [uiLanguageChoice, setUiLanguageChoice] = useState(currentUiLanguageChoice);
  const dictionary = useSettingsDictionary({ enabled });
  const native = useSettingsNativeControls();
  const systemPermissions = useSystemPermissions();
  const { release, updateControls, serverControls } = useReleaseRuntime();
  const distributedDevices = useSettingsDevices(enabled, userinfo?.id);
  const diagnostics = useSettingsDiagnostics({ enabled, releaseApiBaseUrl: release?.server.apiBaseUrl });
  const privacy = useSettingsPrivacy(enabled, userinfo?.id);
  const support = useSupportActions();
  const { loggingOut, onLogout } = useSteadyRecord(useSettingsLogout());
  const hasAgentAccess = hasEnabledFeature(userinfo, EXTERNAL_AGENT_MEMORY_FEATURE);
  const mcp = useSettingsMcpKeys({ enabled: enabled && hasAgentAccess });
  useSettingsErrorToast(server.error ?? dictionary.error ?? mcp.error);

  const { profile, system, devices } = useSettingsWriteControls(enabled, {
    ...server.writeQueries,
    onThemePreferenceChanged,
    onUiLanguageChoiceChanged: setUiLanguageChoice,
  });
  const accountDeletion = useAccountDeletion();
  const connectors = useConnectorControls(enabled, server.writeQueries);
  const deviceCalendar = useDeviceCalendar(enabled);

  const data: SettingsData = useSteadyRecord({
    ...server.page,
    dictionary: dictionary.data,
    mcp: mcp.data,
    diagnostics: useSteadyRecord(diagnostics.data),
    buildInfo: window.zelu?.app?.buildInfo,
    themePreference,
    uiLanguageChoice,
    platformCapabilities: window.zelu?.capabilities,
    microphonePermission: native.microphonePermission,
    desktopPreferences: native.desktopPreferences,
    release,
    meetingCaptureSupported: distributedDevices.data?.localSupported,
    distributedDevices: distributedDevices.data?.available ? distributedDevices.data : undefined,
  });
  const status: SettingsStatus = useSteadyRecord({ loading: server.loading, loggingOut, exportingDiagnostics: diagnostics.exporting });
  const controls: SettingsControls = useSteadyRecord({
    permissions: useSteadyRecord({ ...native.permissions, ...systemPermissions }),
    profile: useSteadyRecord({ ...profile, ...accountDeletion }),
    system: useSteadyRecord({ ...system, ...native.preferenceControls, ...updateControls }),
    devices: useSteadyRecord(devices),
    distributedDevices: useSteadyRecord(distributedDevices.controls),
    dictionary: useSteadyRecord(dictionary.controls),
    connectors: useSteadyRecord(connectors),
    deviceCalendar,
    mcp: mcp.controls,
    privacy: useSteadyRecord(privacy),
    support: useSteadyRecord({ ...support, exportingLogs: diagnostics.exporting, onExportLogs: diagnostics.exportLogs }),
    diagnostics: useSteadyRecord({ ...diagnostics.controls, ...serverControls }),
    tone,
  });
  const hiddenSections: SettingsSectionId[] = [];
  if (!data.distributedDevices) hiddenSections.push('devices');
  if (!hasAgentAccess) hiddenSections.push('mcp');
  return <SettingsPage {...page} hiddenSections={hiddenSections} data={data} status={status} controls={controls} onLogout={onLogout} />;
}

/** One notice for whatever the sections couldn't read. What a control has failed to do, it says itself. */
function useSettingsErrorToast(error: string | null): void {
  useEffect(() => {
    if (error !== null) notify.error(error, { id: 'settings-error' });
  }, [error]);
}
