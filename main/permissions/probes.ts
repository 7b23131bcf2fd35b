import type { MicrophonePermission, OnboardingPermissionSnapshot } from '../../common/permissions.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import { preflightSystemAudioPermission, type SystemAudioPermission } from '../native/capture.ts';
import { hasFullDiskAccess, isAccessibilityClientTrusted, readMicrophonePermission } from '../native/permissions.ts';
import { checkScreenRecordingPermission } from './screen-recording.ts';

/** Reads what the user has granted, without asking for anything. Only macOS keeps any of it from applications. */

const isMac = () => platform() === 'darwin';

const MICROPHONE_STATUSES: Readonly<Record<string, MicrophonePermission['status']>> = {
  'not-determined': 'notDetermined',
  notDetermined: 'notDetermined',
  granted: 'granted',
  denied: 'denied',
  restricted: 'restricted',
};

export function getMicrophonePermission(): MicrophonePermission {
  const status = isMac() ? (MICROPHONE_STATUSES[readMicrophonePermission()] ?? 'unknown') : 'systemManaged';
  return { id: 'microphone', status, canRequest: status === 'notDetermined' };
}

/** The system asks only where the user hasn't decided yet. */
export async function requestMicrophonePermission(desktop: Pick<Desktop, 'askForMicrophone'>): Promise<MicrophonePermission> {
  if (isMac()) await desktop.askForMicrophone();
  return getMicrophonePermission();
}

export function systemAudioPreflightStatus(): SystemAudioPermission | 'unknown' {
  if (!isMac()) return 'granted';
  try {
    return preflightSystemAudioPermission();
  } catch {
    return 'unknown';
  }
}

let lastKnownSystemAudioGranted = false;

/** The system can't always tell; then the last definite answer stands. */
export function probeSystemAudio(status: ReturnType<typeof systemAudioPreflightStatus>): boolean {
  if (status === 'unsupported') return true;
  if (status !== 'unknown') lastKnownSystemAudioGranted = status === 'granted';
  return lastKnownSystemAudioGranted;
}

export async function probeOnboardingPermissions(): Promise<OnboardingPermissionSnapshot> {
  const screenRecording = (await checkScreenRecordingPermission('implicit')) === 'granted';
  const systemAudio = systemAudioPreflightStatus();
  return {
    accessibility: !isMac() || isAccessibilityClientTrusted(),
    fullDiskAccess: !isMac() || hasFullDiskAccess(),
    screenRecording,
    systemAudio: probeSystemAudio(systemAudio),
    systemAudioSupported: systemAudio !== 'unsupported',
  };
}
