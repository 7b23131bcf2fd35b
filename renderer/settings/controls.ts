import type { DevicesState } from '../../common/devices-state.ts';
import type { MicrophonePermission } from '../../common/permissions.ts';
import type { SdkLogLevel, ZeluPreferences } from '../../common/preferences.ts';
import type { BuildInfo, CapabilitySummary } from '../../common/preload-state.ts';
import type { ReleaseSnapshot } from '../../common/release.ts';
import type { DictionaryList } from '../../common/server/api/dictionary.ts';
import type { DeviceSession, DeviceSessions, UserProfile } from '../../common/server/api/user.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type { ConnectorView } from '../connectors/connectors.ts';
import type { ConnectorControls } from '../connectors/use-connector-controls.ts';
import type { UiLanguageChoice } from '../i18n/language.ts';
import type { McpControls, McpData } from '../outside-agents/use-settings-mcp-keys.ts';
import type { DeviceCalendarControls } from './connectors/use-device-calendar.ts';
import type { DistributedDevicesControls } from './devices/use-settings-devices.ts';
import type { DiagnosticsData } from './diagnostics/diagnostics-values.ts';
import type { DictionaryControls } from './dictionary/use-settings-dictionary.ts';
import type { DesktopPreferenceControls } from './general/use-desktop-preferences.ts';
import type { ServerControls, UpdateControls } from './general/use-release-runtime.ts';
import type { SoundControls } from './general/use-settings-native-controls.ts';
import type { ToneControls } from './general/use-settings-tone.ts';
import type { SystemPermissionControls } from './general/use-system-permissions.ts';

/**
 * What the sections of the settings show, and what they can do. An operation that is missing can't be done now,
 * and its control shows that.
 */

export interface SettingsData {
  /** These three are absent until the server has answered. */
  readonly userInfo?: UserProfile;
  readonly devices?: DeviceSessions;
  readonly connectors?: readonly ConnectorView[];
  readonly dictionary?: DictionaryList;
  /** Who else may read the user's memory. */
  readonly mcp?: McpData;
  readonly themePreference: ThemePreference | null;
  readonly uiLanguageChoice: UiLanguageChoice;
  readonly buildInfo?: BuildInfo | null;
  readonly diagnostics?: DiagnosticsData;
  readonly platformCapabilities?: CapabilitySummary;
  /** Absent until the main process has answered; a permission that can't be read is null. */
  readonly microphonePermission?: MicrophonePermission | null;
  readonly desktopPreferences?: ZeluPreferences;
  readonly release?: ReleaseSnapshot;
  /** Whether this computer can tell who speaks in a meeting. */
  readonly meetingCaptureSupported?: boolean;
  /** Absent where no device takes tasks for the user. */
  readonly distributedDevices?: DevicesState;
}

export interface SettingsStatus {
  /** Something of the server's data is still missing. */
  readonly loading: boolean;
  readonly loggingOut: boolean;
  readonly exportingDiagnostics: boolean;
}

export interface SettingsControls {
  readonly profile: ProfileControls;
  readonly permissions: SoundControls & SystemPermissionControls;
  readonly system: SystemControls & DesktopPreferenceControls & UpdateControls;
  readonly devices: DeviceControls;
  readonly distributedDevices: DistributedDevicesControls;
  readonly dictionary: DictionaryControls;
  readonly connectors: ConnectorControls;
  /** Absent where the computer has no calendar of its own. */
  readonly deviceCalendar?: DeviceCalendarControls;
  readonly mcp: McpControls;
  readonly privacy: PrivacyControls;
  readonly support: SupportControls;
  readonly diagnostics: DiagnosticsControls;
  /** Absent while there is no account whose tone could be changed. */
  readonly tone?: ToneControls;
}

export interface ProfileControls {
  readonly busy: 'nickname' | 'avatar' | null;
  /** Answers whether it was saved. */
  onSaveNickname?(nickname: string): Promise<boolean>;
  onPickAvatar?(file: File): void;
  readonly deletingAccount?: boolean;
  onDeleteAccount?(): void;
}

export interface DeviceControls {
  readonly busySessionId: string | null;
  readonly loggingOutOthers: boolean;
  onLogoutDevice?(session: DeviceSession): void;
  onLogoutOthers?(): void;
}

export type SystemUpdate =
  | { readonly kind: 'theme'; readonly theme: ThemePreference }
  | { readonly kind: 'language'; readonly language: UiLanguageChoice }
  | {
      readonly kind: 'notification';
      readonly key: 'notificationsEnabled' | 'listeningRecapNotificationsEnabled';
      readonly enabled: boolean;
    };

export interface SystemControls {
  readonly savingKey: string | null;
  /** Different settings save side by side. */
  readonly savingKeys?: readonly string[];
  /** The system's own permission: null while it is unknown, absent where there is none. */
  readonly notificationsEnabled?: boolean | null;
  onUpdate?(update: SystemUpdate, savingKey: string): void;
}

/** Whether the makers may look at what Zelu has written for the user. */
export interface PrivacyControls {
  /** As the server last said it. */
  readonly contentReviewEnabled?: boolean;
  readonly contentReviewState?: 'reading' | 'ready' | 'failed';
  readonly savingContentReview?: boolean;
  /** The consent names the language of the text that the user has agreed to. */
  onSetContentReview?(enabled: boolean, copyLanguage?: string): void;
}

export interface SupportControls {
  onContactSupport?(): void;
  onSendFeedback?(): void;
  onJoinDiscord?(): void;
  readonly exportingLogs?: boolean;
  onExportLogs?(): void;
}

export interface DiagnosticsControls extends ServerControls {
  readonly runningNetworkDiagnostics: boolean;
  onRunNetworkDiagnostics?(): void;
  readonly sdkLogLevel?: SdkLogLevel;
  readonly sdkLogLevelSaving?: boolean;
  onSetSdkLogLevel?(level: SdkLogLevel): void;
  onExportDiagnostics?(): void;
}
