import type {
  CalendarPermission,
  CardEvent,
  CardsUpdate,
  GuideAnswer,
  GuideEvent,
  GuideRequest,
  MicrophonePermission,
  OnboardingPermissionSnapshot,
  SettingsAnswer,
} from '../../common/permissions.ts';
import { push, request } from '../rows.ts';

export const permissions = {
  permissions: {
    getMicrophone: request<() => MicrophonePermission>(),
    requestMicrophone: request<() => MicrophonePermission>(),
    openMicrophoneSettings: request<() => SettingsAnswer>(),
    openSystemAudioSettings: request<() => SettingsAnswer>(),
    openScreenRecordingSettings: request<() => SettingsAnswer>(),
    openFullDiskAccessSettings: request<() => SettingsAnswer>(),
    getCalendar: request<() => CalendarPermission>(),
    requestCalendar: request<() => CalendarPermission>(),
    disconnectCalendar: request<() => CalendarPermission>(),
    /** Answers "notDetermined", "granted", "unknown" or another word of the system. */
    watchNotifications: request<() => string>(),
    unwatchNotifications: request<() => void>(),
    onNotificationsChanged: push<string>(),
    changeNotifications: request<(enabled: boolean) => string>(),
    getOnboarding: request<() => OnboardingPermissionSnapshot>(),
    /** A page can hold several watches, each of which it ends by itself. */
    watchOnboarding: request<() => OnboardingPermissionSnapshot>(),
    unwatchOnboarding: request<() => void>(),
    onOnboardingChanged: push<OnboardingPermissionSnapshot>(),
    startGuide: request<(guide: GuideRequest) => GuideAnswer>(),
    stopGuide: request<() => void>(),
    onGuideEvent: push<GuideEvent>(),
    /** Lays the system's own cards over slots of the page. */
    updateCards: request<(update: CardsUpdate) => void>(),
    clearCards: request<() => void>(),
    onCardEvent: push<CardEvent>(),
  },
};
