import type { OnboardingPermissionId, OnboardingPermissionSnapshot } from '../../common/permissions.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';

/** What product analytics learns of the permissions that a user gives. */

export const trackOnboardingShown = (): void => trackEvent(ANALYTICS_EVENTS.ONBOARDING_PERMISSIONS_SHOWN, {});

export const trackOnboardingGuideStarted = (permission: OnboardingPermissionId): void =>
  trackEvent(ANALYTICS_EVENTS.ONBOARDING_PERMISSION_GUIDE_STARTED, { permission, source: 'row' });

export const trackOnboardingPermissionGranted = (permission: OnboardingPermissionId): void =>
  trackEvent(ANALYTICS_EVENTS.ONBOARDING_PERMISSION_GRANTED, { permission });

export const trackOnboardingGuideResult = (permission: OnboardingPermissionId, outcome: string): void =>
  trackEvent(ANALYTICS_EVENTS.ONBOARDING_PERMISSION_GUIDE_RESULT, { permission, outcome });

export function trackOnboardingCompleted(outcome: 'completed' | 'skipped', status: OnboardingPermissionSnapshot | null): void {
  const { accessibility = false, fullDiskAccess = false, screenRecording = false, systemAudio = false } = status ?? {};
  trackEvent(ANALYTICS_EVENTS.ONBOARDING_PERMISSIONS_COMPLETED, {
    outcome,
    granted_count: [accessibility, fullDiskAccess, screenRecording, systemAudio].filter(Boolean).length,
    accessibility_granted: accessibility,
    full_disk_access_granted: fullDiskAccess,
    screen_recording_granted: screenRecording,
    system_audio_granted: systemAudio,
  });
}
