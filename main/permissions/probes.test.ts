import { afterEach, expect, it, vi } from 'vitest';
import * as backend from '../../platform/native/backend.ts';
import { getMicrophonePermission, probeOnboardingPermissions, probeSystemAudio } from './probes.ts';

vi.mock('../../platform/native/backend.ts');
const native = vi.mocked(backend);
afterEach(() => void vi.unstubAllEnvs());

it('repeats the last definite answer while the system can not tell whether its sound may be recorded', () => {
  const asked = ['unknown', 'granted', 'unknown', 'unsupported', 'denied', 'unsupported', 'unknown'] as const;
  expect(asked.map(probeSystemAudio)).toEqual([false, true, true, true, false, true, false]);
});

it('asks nobody where the system keeps nothing from applications', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'win32');
  expect(getMicrophonePermission()).toEqual({ id: 'microphone', status: 'systemManaged', canRequest: false });
  expect(Object.values(await probeOnboardingPermissions())).toEqual([true, true, true, true, true]);
  expect(native.readPermission).not.toHaveBeenCalled();
});

it('takes what can not be read for not granted', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  native.readPermission.mockReturnValue('granted');
  native.preflightSystemAudioPermission.mockReturnValue('unsupported');
  native.probeScreenCapturePermission.mockRejectedValue(new Error('Gone'));
  expect(await probeOnboardingPermissions()).toEqual({
    accessibility: true,
    fullDiskAccess: true,
    screenRecording: false,
    systemAudio: true,
    systemAudioSupported: false,
  });
});
