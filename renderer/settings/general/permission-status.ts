import type { MicrophonePermission } from '../../../common/permissions.ts';
import type { CapabilitySummary } from '../../../common/preload-state.ts';
import type { StatusTone } from '../rows.tsx';

/** How the settings show what the system allows. */

export const SYSTEM_AUDIO_TONE = {
  active: 'accent',
  denied: 'danger',
  inactive: 'danger',
  unsupported: 'warning',
  disabled: 'muted',
  unknown: 'muted',
} as const satisfies Record<string, StatusTone>;

export type SystemAudioStatus = keyof typeof SYSTEM_AUDIO_TONE;

/** Only the user can allow it, in the system's settings. */
export const needsSettingsTrip = (status: SystemAudioStatus): boolean => status === 'denied' || status === 'inactive';

const NATIVE_TONES = {
  granted: 'accent',
  denied: 'danger',
  restricted: 'danger',
  notDetermined: 'warning',
  unknown: 'warning',
  systemManaged: 'muted',
} as const satisfies Record<MicrophonePermission['status'], StatusTone>;

export const nativeStatusTone = (status: MicrophonePermission['status']): StatusTone => NATIVE_TONES[status];

const CAPABILITY_TONES = {
  supported: 'accent',
  unsupported: 'danger',
  requiresOsVersion: 'danger',
  requiresPermission: 'warning',
  degraded: 'warning',
} as const satisfies Record<string, StatusTone>;

export type CapabilityStatus = keyof typeof CAPABILITY_TONES;

export const capabilityStatusTone = (status: CapabilityStatus): StatusTone => CAPABILITY_TONES[status];

export const nativeMicrophoneRow = ({ status, canRequest }: Pick<MicrophonePermission, 'status' | 'canRequest'>) => ({
  status,
  statusKey: `settings.permissions.status.${status}` as const,
  tone: nativeStatusTone(status),
  canRequest,
  blocked: status === 'denied' || status === 'restricted',
});

const isCapabilityStatus = (status: string): status is CapabilityStatus => Object.hasOwn(CAPABILITY_TONES, status);

/** For a system that doesn't tell what the user has decided. */
export function capabilityMicrophoneRow(capabilities: CapabilitySummary | undefined) {
  const status = capabilities?.capabilities.find(({ id }) => id === 'micCapture')?.status;
  if (status === undefined || !isCapabilityStatus(status)) return undefined;
  const statusKey = `settings.permissions.status.${status}` as const;
  return { status, statusKey, tone: capabilityStatusTone(status), canRequest: false, blocked: false };
}

export type MicrophoneRowRecord = ReturnType<typeof nativeMicrophoneRow> | NonNullable<ReturnType<typeof capabilityMicrophoneRow>>;
