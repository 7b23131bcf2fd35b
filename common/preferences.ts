/** The user's preferences: their defaults, and what is accepted from a file or a page. */

const SDK_LOG_LEVELS = ['info', 'debug', 'trace'] as const;
export type SdkLogLevel = (typeof SDK_LOG_LEVELS)[number];

/** Accounts for which something has happened once. No account ever leaves such a list. */
type UserIds = readonly number[];

export interface ZeluPreferences {
  readonly mobileDownloadDismissedUserIds: UserIds;
  readonly listeningGuideCompletedUserIds: UserIds;
  /** How much the native runtime logs; counts from the next start on. */
  readonly sdkLogLevel: SdkLogLevel;
  readonly meetingDetectionEnabled: boolean;
  readonly meetingAutoStartEnabled: boolean;
  readonly meetingSpeakerIdentificationEnabled: boolean;
  /** One of the two capture sources is always on. */
  readonly captureMicrophoneEnabled: boolean;
  readonly captureSystemAudioEnabled: boolean;
  readonly voiceProcessingEnabled: boolean;
  readonly keepRunningOnClose: boolean;
  readonly launchAtLogin: boolean;
  readonly floatingWindowEnabled: boolean;
  readonly onboardingPermissionsCompleted: boolean;
}

export type ZeluPreferencesPatch = Partial<ZeluPreferences>;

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

const isUserId = (value: unknown) => Number.isSafeInteger(value) && (value as number) > 0;
const toUserIds = (values: readonly unknown[]): UserIds => [...new Set(values.filter(isUserId))] as number[];

function accept(key: string, value: unknown): unknown {
  if (key === 'sdkLogLevel') return SDK_LOG_LEVELS.find((level) => level === value);
  if (Array.isArray(DEFAULT_ZELU_PREFERENCES[key as keyof ZeluPreferences])) return Array.isArray(value) ? toUserIds(value) : undefined;
  return typeof value === 'boolean' ? value : undefined;
}

/** The preferences in any value. What isn't one, or has a value that it can't have, is left out. */
export function toZeluPreferencesPatch(value: unknown): ZeluPreferencesPatch {
  if (typeof value !== 'object' || value === null) return {};
  const stated = value as Readonly<Record<string, unknown>>;
  const accepted = Object.keys(DEFAULT_ZELU_PREFERENCES).map((key) => [key, accept(key, stated[key])] as const);
  return Object.fromEntries(accepted.filter(([, member]) => member !== undefined));
}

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
