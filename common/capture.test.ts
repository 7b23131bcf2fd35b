import { expect, it } from 'vitest';
import {
  type CaptureStatus,
  captureChannelAvailability,
  captureMuteSnapshot,
  captureStatusesEqual,
  parseCaptureMutePatch,
  withSystemTapState,
} from './capture.ts';

it.each([
  ['nothing is recorded', { microphone: false, systemAudio: false }, { microphone: true, systemAudio: true }, false],
  ['the only recorded channel is muted', { microphone: true, systemAudio: false }, { microphone: true, systemAudio: false }, true],
  ['a channel that isn’t recorded is muted', { microphone: true, systemAudio: false }, { microphone: false, systemAudio: true }, false],
  ['one of two is muted', { microphone: true, systemAudio: true }, { microphone: true, systemAudio: false }, false],
])('tells whether capture is paused when %s', (_, available, state, paused) => {
  expect(captureMuteSnapshot(state, available).paused).toBe(paused);
});

it('takes system audio for available until its tap is known to be off', () => {
  const both = { microphone: true, systemAudio: true };
  expect([null, true, false].map((tap) => withSystemTapState(both, tap).systemAudio)).toEqual([true, true, false]);
  expect(captureChannelAvailability('tone', { microphone: false, systemAudio: true })).toEqual({ microphone: true, systemAudio: false });
});

it('reads only true and false out of a request to mute', () => {
  expect([null, 5, [true], { microphone: 'true', systemAudio: false, speaker: true }].map(parseCaptureMutePatch)).toEqual([
    {},
    {},
    {},
    { systemAudio: false },
  ]);
});

it('compares statuses by what they hold', () => {
  const recording: CaptureStatus = { phase: 'recording', chatId: 1, startedAt: 2, pendingUploads: 3, linkHealth: 'live' };
  expect(captureStatusesEqual(recording, { ...recording })).toBe(true);
  expect(captureStatusesEqual(recording, { ...recording, pendingUploads: 4 })).toBe(false);
  expect(captureStatusesEqual(recording, { ...recording, phase: 'stopping' })).toBe(false);
});
