import * as v from 'valibot';
import { fitting } from './fitting.ts';

/** The user's preferences: their defaults, and what is accepted from a file or a page. */

const isUserId = (value: unknown) => Number.isSafeInteger(value) && (value as number) > 0;
const toUserIds = (values: readonly unknown[]) => [...new Set(values.filter(isUserId))] as readonly number[];

/** Accounts for which something has happened once. No account ever leaves such a list. */
const userIds = v.pipe(
  v.array(v.unknown()),
  v.transform((values) => toUserIds(values)),
);

const PREFERENCES = {
  mobileDownloadDismissedUserIds: userIds,
  listeningGuideCompletedUserIds: userIds,
  /** How much the native runtime logs; counts from the next start on. */
  sdkLogLevel: v.picklist(['info', 'debug', 'trace']),
  meetingDetectionEnabled: v.boolean(),
  meetingAutoStartEnabled: v.boolean(),
  meetingSpeakerIdentificationEnabled: v.boolean(),
  /** One of the two capture sources is always on. */
  captureMicrophoneEnabled: v.boolean(),
  captureSystemAudioEnabled: v.boolean(),
  voiceProcessingEnabled: v.boolean(),
  keepRunningOnClose: v.boolean(),
  launchAtLogin: v.boolean(),
  floatingWindowEnabled: v.boolean(),
  onboardingPermissionsCompleted: v.boolean(),
};

export type ZeluPreferences = { readonly [Name in keyof typeof PREFERENCES]: v.InferOutput<(typeof PREFERENCES)[Name]> };
export type ZeluPreferencesPatch = Partial<ZeluPreferences>;
export type SdkLogLevel = ZeluPreferences['sdkLogLevel'];

export const DEFAULT_ZELU_PREFERENCES: ZeluPreferences = {
  mobileDownloadDismissedUserIds: [],
  listeningGuideCompletedUserIds: [],
  sdkLogLevel: 'info',
  meetingDetectionEnabled: true,
  meetingAutoStartEnabled: false,
  meetingSpeakerIdentificationEnabled: true,
  captureMicrophoneEnabled: true,
  captureSystemAudioEnabled: true,
  voiceProcessingEnabled: true,
  keepRunningOnClose: true,
  launchAtLogin: false,
  floatingWindowEnabled: true,
  onboardingPermissionsCompleted: false,
};

/** The preferences in any value. What isn't one, or has a value that it can't have, is left out. */
export const toZeluPreferencesPatch = (value: unknown): ZeluPreferencesPatch => fitting(PREFERENCES, value);

/** The preferences with the patch's values. Its lists of accounts only add to those that are there. */
export function patchPreferences(preferences: ZeluPreferences, patch: ZeluPreferencesPatch): ZeluPreferences {
  const union = (key: 'mobileDownloadDismissedUserIds' | 'listeningGuideCompletedUserIds') =>
    toUserIds([...preferences[key], ...(patch[key] ?? [])]);
  const patched = {
    ...preferences,
    ...patch,
    mobileDownloadDismissedUserIds: union('mobileDownloadDismissedUserIds'),
    listeningGuideCompletedUserIds: union('listeningGuideCompletedUserIds'),
  };
  if (patched.captureMicrophoneEnabled || patched.captureSystemAudioEnabled) return patched;
  return { ...patched, captureMicrophoneEnabled: true, captureSystemAudioEnabled: true };
}

export const toZeluPreferences = (value: unknown): ZeluPreferences =>
  patchPreferences(DEFAULT_ZELU_PREFERENCES, toZeluPreferencesPatch(value));
