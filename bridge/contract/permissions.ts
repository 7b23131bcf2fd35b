import { later } from '../rows.ts';

export const permissions = {
  permissions: {
    getMicrophone: later.request(),
    requestMicrophone: later.request(),
    openMicrophoneSettings: later.request<() => boolean>(),
    openSystemAudioSettings: later.request<() => boolean>(),
    openScreenRecordingSettings: later.request<() => boolean>(),
    openFullDiskAccessSettings: later.request<() => boolean>(),
    getCalendar: later.request(),
    requestCalendar: later.request(),
    disconnectCalendar: later.request<() => void>(),
    watchNotifications: later.request(),
    unwatchNotifications: later.request<() => void>(),
    onNotificationsChanged: later.push(),
    changeNotifications: later.request(),
    getOnboarding: later.request(),
    watchOnboarding: later.request(),
    unwatchOnboarding: later.request<() => void>(),
    onOnboardingChanged: later.push(),
    startGuide: later.request(),
    stopGuide: later.request<() => void>(),
    onGuideEvent: later.push(),
    updateCards: later.request(),
    clearCards: later.request<() => void>(),
    onCardEvent: later.push(),
  },
};
