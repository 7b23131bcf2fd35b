import { beforeEach, expect, it, vi } from 'vitest';
import * as backend from '../../platform/native/backend.ts';
import type { NativeCaptureEvent, NativeCapturePreferences } from '../../platform/native/capture/types.ts';
import { type CaptureEvent, initializeCaptureHost, readDefaultAudioDevice, startDiagnosticCapture } from './capture.ts';

vi.mock('../../platform/native/backend.ts');
const native = vi.mocked(backend);
beforeEach(() => vi.resetAllMocks());

const pcm = new Uint8Array(2);

it.each<[NativeCaptureEvent, CaptureEvent | undefined]>([
  [
    { kind: 'pcm', pcm, capturedAtMs: 0 },
    { kind: 'pcm', pcm, capturedAtMs: 0 },
  ],
  [{ kind: 'pcm', pcm }, undefined],
  [
    { kind: 'inputDevice', inputDevice: { uid: '', name: 'Desk' } },
    { kind: 'inputDevice', uid: '', name: 'Desk' },
  ],
  [
    { kind: 'defaultAudioDeviceChanged', state: 'input' },
    { kind: 'defaultAudioDeviceChanged', direction: 'input' },
  ],
  [{ kind: 'defaultAudioDeviceChanged', state: 'both' }, undefined],
  [{ kind: 'microphoneReady', level: 1 }, { kind: 'microphoneReady' }],
  [
    { kind: 'systemAudioChange', state: 'tap' },
    { kind: 'systemAudioChange', reason: 'tap' },
  ],
  [
    { kind: 'systemAudioRecovery', state: 'tap' },
    { kind: 'systemAudioRecovery', detail: 'tap' },
  ],
  [
    { kind: 'error', errorCode: 'system_audio_unavailable', systemAudioUnavailable: 'denied' },
    { kind: 'error', code: 'system_audio_unavailable', systemAudioUnavailable: 'denied' },
  ],
  [{ kind: 'error' }, undefined],
  [{ kind: 'news' }, undefined],
])('understands %o', (event, expected) => {
  const seen: CaptureEvent[] = [];
  const initializeCapture = vi.fn();
  const preferences = { microphone: true, systemAudio: false, voiceProcessing: true };
  initializeCaptureHost({ initializeCapture }, '/helper', { ...preferences, inputDeviceUid: null }, (event) => seen.push(event));
  const [path, handed, callback] = initializeCapture.mock.lastCall as [string, NativeCapturePreferences, (...words: unknown[]) => void];
  expect([path, handed]).toStrictEqual(['/helper', preferences]);
  callback(new Error('lost'), event);
  callback(null, null);
  expect(seen).toEqual([]);
  callback(null, event);
  expect(seen).toStrictEqual(expected ? [expected] : []);
});

it('tells of a missing helper only after the call', async () => {
  native.captureHelperAvailable.mockReturnValue(false);
  const seen: CaptureEvent[] = [];
  startDiagnosticCapture('/helper', { microphone: true, systemAudio: true }, (event) => seen.push(event)).stop();
  expect(seen).toEqual([]);
  await Promise.resolve();
  expect(seen).toEqual([{ kind: 'error', code: 'unsupported_platform' }]);
});

it('answers null where there is no default device', () => {
  expect(readDefaultAudioDevice('output')).toBeNull();
  expect(native.readDefaultAudioDevice).toHaveBeenCalledWith(false);
});
