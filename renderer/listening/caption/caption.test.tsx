// @vitest-environment jsdom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TranscriptDrafts } from '../../../common/listening.ts';
import { liveCaptionIdle } from './caption-idle.ts';
import { liveCaptionText, useListeningLiveTranscript, visibleListeningTranscriptDrafts } from './live-drafts.ts';
import { ListeningLiveTranscript } from './live-transcript.tsx';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const both: TranscriptDrafts = { primary: 'On Monday', system: 'I agree' };
const one: TranscriptDrafts = { primary: 'On Monday ', system: null };

it.each([
  [both, '', 'On Monday I agree'],
  [both, 'microphone', 'I agree'],
  [both, 'systemAudio', 'On Monday'],
  [both, 'hidden', ''],
  [one, 'microphone', 'On Monday '],
  [one, 'microphone systemAudio', ''],
  [{ primary: ' ', system: ' ' }, '', ''],
])('of the drafts %o with "%s" muted shows "%s"', (drafts, off, text) => {
  const muted = { microphone: off.includes('microphone'), systemAudio: off.includes('systemAudio') };
  expect(liveCaptionText(visibleListeningTranscriptDrafts(drafts, muted, off === 'hidden'))).toBe(text);
});

it.each([
  ['muted', 'muted', 'captionPaused', true],
  ['none', 'muted', 'captionPaused', true],
  ['heard', 'muted', 'captionListeningMicrophone', false],
  ['muted', 'heard', 'captionListeningSystemAudio', false],
  ['heard', 'none', 'transcriptListening', false],
  ['none', 'none', 'transcriptListening', false],
])('with the microphone %s and system audio %s says %s', (microphone, systemAudio, label, captureOff) => {
  const capture = {
    microphoneAvailable: microphone !== 'none',
    microphoneMuted: microphone === 'muted',
    systemAudioAvailable: systemAudio !== 'none',
    systemAudioMuted: systemAudio === 'muted',
  };
  expect(liveCaptionIdle(capture)).toEqual({ labelKey: `listening.workspace.${label}`, captureOff });
});

it('keeps the last words for three seconds and then says what it waits for', () => {
  const caption = (text: string) => <ListeningLiveTranscript text={text} idleLabel="Listening…" />;
  const { rerender } = render(caption('  '));
  /** The state, and the text that a screen reader finds. */
  const shown = () => {
    const { dataset, children } = screen.getByRole('status');
    return [dataset.state, ...[...children].filter((child) => !child.matches('[aria-hidden="true"]')).map((child) => child.textContent)];
  };
  expect(shown()).toEqual(['idle', 'Listening…']);
  rerender(caption('we'));
  rerender(caption('we begin'));
  expect(shown()).toEqual(['speaking', 'we begin']);
  rerender(caption(''));
  act(() => void vi.advanceTimersByTime(2999));
  expect(shown()).toEqual(['settling', 'we begin']);
  act(() => void vi.advanceTimersByTime(1));
  expect(shown()).toEqual(['idle', 'Listening…']);
});

it('follows the drafts, and opens a lost stream again', async () => {
  let push: (event: object) => void = () => {};
  const ids: string[] = [];
  const listening = {
    onTranscriptEvent(listener: typeof push) {
      push = listener;
      return () => {};
    },
    subscribeTranscript: vi.fn(async ({ subscriptionId }) => ({ ok: ids.push(subscriptionId) > 0 })),
    unsubscribeTranscript: vi.fn(async () => {}),
  };
  vi.stubGlobal('zelu', { listening });
  const { result, rerender } = renderHook(({ enabled }) => useListeningLiveTranscript(enabled), { initialProps: { enabled: true } });
  const say = (drafts: TranscriptDrafts, id = ids.at(-1)) => act(async () => push({ type: 'partial', subscriptionId: id, drafts }));
  await say(both);
  expect(result.current).toBe(both);
  await act(async () => push({ type: 'failed', subscriptionId: ids[0], message: 'gone' }));
  expect(result.current.primary).toBe('');
  await act(() => vi.advanceTimersByTimeAsync(0));
  await say(one);
  await say(both, ids[0]);
  expect([result.current, ids.length]).toEqual([one, 2]);
  rerender({ enabled: false });
  expect(result.current.primary).toBe('');
  expect(listening.unsubscribeTranscript).toHaveBeenLastCalledWith(ids[1]);
});
