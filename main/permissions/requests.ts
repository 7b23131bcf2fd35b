import * as v from 'valibot';
import { type CalendarPermission, type GuideAnswer, ONBOARDING_PERMISSION_IDS } from '../../common/permissions.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { AppleCalendar } from '../calendar/apple-calendar.ts';
import { CardsUpdateSchema, type PermissionCardsHost } from './cards.ts';
import { Frame, toAppKitScreenFrame } from './frames.ts';
import type { PermissionGuideManager } from './guide.ts';
import { registerNotificationPermissionIpc } from './notifications.ts';
import type { OnboardingProbeWatch } from './onboarding-watch.ts';
import { getMicrophonePermission, probeOnboardingPermissions, requestMicrophonePermission } from './probes.ts';
import { openSettingsPane, SETTINGS_PANES } from './settings-panes.ts';

export interface PermissionServices {
  /** This computer's own, where it has one. */
  readonly calendar: AppleCalendar | null;
  readonly desktop: Pick<Desktop, 'openExternal' | 'askForMicrophone' | 'primaryDisplay'>;
  readonly guide: PermissionGuideManager;
  readonly watch: OnboardingProbeWatch;
  readonly cards: PermissionCardsHost;
}

/** Answers the pages what the system lets Zelu do, and leads the user to where that is changed. */
export function registerPermissionsIpc(requests: RequestRegistry, services: PermissionServices): void {
  const { desktop } = services;
  registerNotificationPermissionIpc(requests);
  registerCalendarPermissionIpc(requests, services.calendar);
  registerOnboardingIpc(requests, services);
  requests.handle('permissions.getMicrophone', () => getMicrophonePermission());
  requests.handle('permissions.requestMicrophone', () => requestMicrophonePermission(desktop));
  requests.handle('permissions.openMicrophoneSettings', () => openSettingsPane(desktop, SETTINGS_PANES.microphone));
  requests.handle('permissions.openSystemAudioSettings', () => openSettingsPane(desktop, SETTINGS_PANES.systemAudio));
  requests.handle('permissions.openScreenRecordingSettings', () => openSettingsPane(desktop, SETTINGS_PANES.screenRecording));
  requests.handle('permissions.openFullDiskAccessSettings', () => openSettingsPane(desktop, SETTINGS_PANES.fullDiskAccess));
}

function registerCalendarPermissionIpc(requests: RequestRegistry, calendar: AppleCalendar | null): void {
  const unsupported = (): CalendarPermission => 'unsupported';
  requests.handle('permissions.getCalendar', () => calendar?.state().catch((): CalendarPermission => 'unknown') ?? unsupported());
  requests.handle('permissions.requestCalendar', () => calendar?.connect() ?? unsupported());
  requests.handle('permissions.disconnectCalendar', () => calendar?.disconnect() ?? unsupported());
}

const GuideStart = v.object({
  panel: v.picklist(ONBOARDING_PERMISSION_IDS),
  // A guide without a place begins anywhere.
  sourceFrame: v.fallback(v.optional(Frame), undefined),
});

function registerOnboardingIpc(requests: RequestRegistry, { desktop, guide, watch, cards }: PermissionServices): void {
  requests.handle('permissions.getOnboarding', () => probeOnboardingPermissions());
  requests.handle('permissions.watchOnboarding', (_, page) => {
    const snapshot = watch.watch(page.id);
    page.onEnd(() => watch.unwatch(page.id));
    return snapshot;
  });
  requests.handle('permissions.unwatchOnboarding', (_, page) => watch.unwatch(page.id));
  requests.handle('permissions.startGuide', (payload, { window }): GuideAnswer | Promise<GuideAnswer> => {
    const { success, output } = v.safeParse(GuideStart, payload);
    if (!success) return { ok: false, message: 'Unknown permission panel.' };
    const { panel, sourceFrame } = output;
    return guide.start(panel, sourceFrame && toAppKitScreenFrame(sourceFrame, window.bounds, desktop.primaryDisplay.bounds.height));
  });
  requests.handle('permissions.stopGuide', () => guide.stop());
  requests.handle('permissions.updateCards', (payload, page) => {
    const { success, output } = v.safeParse(CardsUpdateSchema, payload);
    if (success && platform() === 'darwin') cards.update(page, output);
  });
  requests.handle('permissions.clearCards', (_, page) => cards.clear(page));
}
