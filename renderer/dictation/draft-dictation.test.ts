import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { BridgeResult } from '../../common/bridge-result.ts';
import type { DictationFailure, DictationTranscript } from '../../common/dictation.ts';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import * as analytics from '../analytics/analytics.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import { DraftDictation } from './draft-dictation.ts';

/** The main process, as far as pages see it. */
const listeners: Record<string, (value: never) => void> = {};
const listen = (name: string) => (listener: (value: never) => void) => {
  listeners[name] = listener;
  return () => delete listeners[name];
};
const start = vi.fn(async (): Promise<BridgeResult<{ audioSource: 'microphone' }>> => ({ ok: true, audioSource: 'microphone' }));
const cancel = vi.fn(async () => {});
let endStop = () => {};
const stop = vi.fn(
  () =>
    new Promise<void>((resolve) => {
      endStop = resolve;
    }),
);
const hear = (committedText: string, partialText = '') =>
  listeners.transcript?.({ committedText, partialText } satisfies DictationTranscript as never);
const fail = (reason: string) => listeners.error?.({ reason, message: '' } satisfies DictationFailure as never);

let draft: string;
let dictation: DraftDictation;
const status = () => dictation.getSnapshot().status;

beforeAll(() => void setupI18n());
beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  toastQueue.clear();
  const pushes = {
    onTranscript: listen('transcript'),
    onLevel: listen('level'),
    onDiagnostics: listen('diagnostics'),
    onError: listen('error'),
    onStopped: listen('stopped'),
  };
  vi.stubGlobal('window', { zelu: { dictation: { start, stop, cancel, ...pushes } } });
  draft = 'Dear all,';
  dictation = new DraftDictation(() => ({ draft, onDraftChange: (next) => (draft = next) }));
});
afterEach(() => {
  dictation.leave();
  vi.unstubAllGlobals();
});

it('builds the draft anew with each transcript, also while it finishes', async () => {
  await dictation.start();
  hear('', 'The meat');
  hear('The meeting', 'is on');
  expect(draft).toBe('Dear all, the meeting is on');
  const confirmed = dictation.confirm();
  hear('The meeting is on Friday.');
  expect([draft, status()]).toEqual(['Dear all, the meeting is on Friday', 'stopping']);
  endStop();
  await confirmed;
  expect([status(), Object.keys(listeners)]).toEqual(['idle', []]);
});

it('keeps the capital of a name that is in the dictionary', async () => {
  vi.spyOn(zeluServerSdk.dictionary, 'list').mockResolvedValueOnce({ items: [{ term: 'Gareth' }] } as never);
  draft = 'Yesterday';
  await dictation.start();
  hear('Gareth called.');
  expect(draft).toBe('Yesterday Gareth called');
});

it('says so when the last words never come', async () => {
  await dictation.start();
  hear('the meeting');
  const confirmed = dictation.confirm();
  fail('recognition-failed');
  endStop();
  await confirmed;
  expect([status(), draft, toastQueue.getSnapshot().length]).toEqual(['idle', 'Dear all, the meeting', 1]);
});

it('takes all back when it is cancelled, frees the microphone at once, and ends a start that succeeds afterwards', async () => {
  const starting = dictation.start();
  void dictation.start();
  expect(start).toHaveBeenCalledTimes(1);
  dictation.cancel();
  expect(cancel).toHaveBeenCalledTimes(1);
  await starting;
  expect([cancel.mock.calls.length, status(), draft]).toEqual([2, 'idle', 'Dear all,']);
  await dictation.start();
  hear('never mind');
  dictation.cancel();
  expect([cancel.mock.calls.length, draft]).toEqual([3, 'Dear all,']);
});

it('keeps what was dictated when it breaks off, and says why', async () => {
  await dictation.start();
  hear('the meeting');
  fail('recognition-failed');
  expect([status(), draft]).toEqual(['idle', 'Dear all, the meeting']);
  start.mockResolvedValueOnce({ ok: false, reason: 'microphone-permission-denied', message: '' });
  await dictation.start();
  start.mockResolvedValueOnce({ ok: false, reason: 'release-operation-busy', message: '' });
  await dictation.start();
  // One notice takes the place of another.
  expect(toastQueue.getSnapshot().map(({ content }) => content.description)).toEqual(['Try voice input again in a moment.']);
});

it('ends when the draft is another one, and leaves that alone', async () => {
  await dictation.start();
  hear('the meeting');
  dictation.follow(draft);
  expect(status()).toBe('recording');
  draft = 'Dear Ada,';
  dictation.follow(draft);
  hear('The meeting is on Friday.');
  expect([status(), draft, cancel.mock.calls.length]).toEqual(['idle', 'Dear Ada,', 1]);
});
