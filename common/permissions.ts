/** What the system lets Zelu do, as main process and pages speak of it. */

export interface MicrophonePermission {
  readonly id: 'microphone';
  readonly status: 'notDetermined' | 'granted' | 'denied' | 'restricted' | 'unknown' | 'systemManaged';
  /** The system would still ask. */
  readonly canRequest: boolean;
}

export type CalendarPermission = 'connected' | 'notConnected' | 'denied' | 'unknown' | 'unsupported';

/** Whether the system's settings have opened. */
export type SettingsAnswer = { readonly ok: true } | { readonly ok: false; readonly message: string };

/** What the onboarding asks for. */
export const ONBOARDING_PERMISSION_IDS = ['accessibility', 'fullDiskAccess', 'screenRecording', 'systemAudio'] as const;
export type OnboardingPermissionId = (typeof ONBOARDING_PERMISSION_IDS)[number];

/** Which of them are granted. */
export type OnboardingPermissionSnapshot = { readonly [Id in OnboardingPermissionId]: boolean } & {
  readonly systemAudioSupported: boolean;
};

/** A place in the page. */
export interface PageFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface GuideRequest {
  readonly panel: OnboardingPermissionId;
  /** Where the user has asked for it. */
  readonly sourceFrame?: PageFrame;
}

/** After "guide", an event tells its end; "deeplink" has only opened the settings. */
export type GuideAnswer = { readonly ok: true; readonly mode: 'guide' | 'deeplink' } | { readonly ok: false; readonly message: string };

export interface GuideEvent {
  readonly panel: OnboardingPermissionId;
  /** "dismissed" by the user, or "ended" because there is nothing more to do. */
  readonly kind: 'dismissed' | 'ended';
}

export const PERMISSION_CARD_IDS = ['accessibility', 'screenRecording', 'fullDiskAccess'] as const;
export type PermissionCardId = (typeof PERMISSION_CARD_IDS)[number];

/** A card that is laid over its slot in the page. */
export interface PageCard {
  readonly id: PermissionCardId;
  readonly title: string;
  readonly detail: string;
  readonly actionLabel: string;
  readonly grantedLabel: string;
  readonly granted: boolean;
  readonly slot: PageFrame;
}

export interface CardsUpdate {
  readonly cards: readonly PageCard[];
  readonly visible: boolean;
  readonly interactive: boolean;
}

export interface CardEvent {
  readonly id: PermissionCardId;
  /** Its button was pressed, or it has left its slot or returned there. */
  readonly kind: 'action' | 'undocked' | 'docked';
}
