import { describe, expect, it } from 'vitest';
import { type CaptureDiagnostics, idleCaptureDiagnostics } from '../../../common/capture.ts';
import type { MicrophonePermission } from '../../../common/permissions.ts';
import { capabilityMicrophoneRow, nativeMicrophoneRow } from './permission-status.ts';
import { NO_READINGS, type SoundReadings, systemAudioStatus } from './sound-readings.ts';

const records = (changes: Partial<CaptureDiagnostics>): Partial<SoundReadings> => ({
  recording: { ...idleCaptureDiagnostics, phase: 'recording', captureMode: 'apm', framesProcessed: 10, ...changes },
});
const tested = (changes: Partial<SoundReadings['systemAudio']>): Partial<SoundReadings> => ({
  systemAudio: { systemTapActive: false, systemAudioUnavailable: null, framesProcessed: 10, ...changes },
});

describe('what is known of the system’s sound', () => {
  it.each<[string, Partial<SoundReadings>, string]>([
    ['nothing', {}, 'unknown'],
    ['a recording that hears it', records({ systemTapActive: true }), 'active'],
    ['a recording that doesn’t', records({ systemTapActive: false }), 'inactive'],
    ['a recording without a first sound', records({ systemTapActive: true, framesProcessed: 0 }), 'unknown'],
    ['a recording that begins', records({ captureMode: 'none' }), 'unknown'],
    ['a recording without the helper', records({ captureMode: 'tone' }), 'unsupported'],
    ['a recording that may not', records({ systemAudioUnavailable: 'permission_denied', framesProcessed: 0 }), 'denied'],
    ['a recording on an old system', records({ systemAudioUnavailable: 'os_unsupported' }), 'unsupported'],
    ['a test that hears it', tested({ systemTapActive: true }), 'active'],
    ['a test that has failed', tested({ systemAudioUnavailable: 'start_failed' }), 'inactive'],
    ['a test that begins', tested({ framesProcessed: 0 }), 'unknown'],
    ['a recording after a test', { ...tested({ systemTapActive: true }), ...records({ systemTapActive: false }) }, 'inactive'],
  ])('%s', (_, readings, status) => expect(systemAudioStatus({ ...NO_READINGS, ...readings })).toBe(status));
});

describe('the permission for the microphone', () => {
  it.each<[MicrophonePermission['status'], string, boolean]>([
    ['granted', 'accent', false],
    ['denied', 'danger', true],
    ['restricted', 'danger', true],
    ['notDetermined', 'warning', false],
    ['systemManaged', 'muted', false],
  ])('%s', (status, tone, blocked) => expect(nativeMicrophoneRow({ status, canRequest: false })).toMatchObject({ tone, blocked }));

  it.each([
    ['requiresPermission', 'warning'],
    ['of another version', undefined],
  ])('a capability that is %s', (status, tone) => {
    const capabilities = [{ id: 'micCapture', status, reason: '' }];
    expect(capabilityMicrophoneRow({ platform: 'linux', capabilities })?.tone).toBe(tone);
  });
});
