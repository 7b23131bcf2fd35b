import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import { DictationEvent, DictationIssueCode, DictationPhase } from '../../common/services/dictation.ts';
import { DictationRequests } from './requests.ts';
import type { DictatingPage } from './session.ts';

type Native = NonNullable<DictationEvent['event']>;

const started: Native = { $case: 'started', started: { sessionId: 's1', audioSource: 0 } };
const recording: Native = { $case: 'phaseChanged', phaseChanged: { phase: DictationPhase.DICTATION_PHASE_RECORDING } };
const ended = (issueCode: number, message = ''): Native => ({ $case: 'ended', ended: { issueCode, message } });
const OK = DictationIssueCode.DICTATION_ISSUE_CODE_OK;

let tell: (...events: Native[]) => void;
/** What the native session tells while it is being opened. */
let early: Native[];
let openSessions: number;
let isDictating: boolean;
let pushes: [channel: string, value: unknown][];
let endPage: () => void;
let page: DictatingPage;

const stop = vi.fn(async () => ({ error: 0, message: '' }));
const getAccessToken = vi.fn(async (): Promise<string | null> => 'token');
const startNative = vi.fn((_: object, callback: (event: StreamEvent<DictationEvent>) => void) => {
  openSessions++;
  tell = (...events) => {
    for (const event of events) callback({ type: 'message', value: DictationEvent.create({ event }) });
  };
  tell(...early);
  return () => void openSessions--;
});
const supervisor = {
  liveWorkerCapturesMicrophone: () => false,
  setDictationActive: (isActive: boolean) => {
    isDictating = isActive;
  },
  onAudioLevel: () => () => {},
};

let dictation: DictationRequests;
beforeEach(() => {
  vi.useFakeTimers();
  [early, openSessions, isDictating, pushes] = [[], 0, false, []];
  const enders = new Set<() => void>();
  let hasEnded = false;
  page = {
    get ended() {
      return hasEnded;
    },
    window: { push: (channel, value) => void pushes.push([channel, value]) },
    onEnd: (listener) => {
      enders.add(listener);
      return () => enders.delete(listener);
    },
  };
  endPage = () => {
    hasEnded = true;
    for (const end of [...enders]) end();
  };
  const askForMicrophone = async () => true;
  dictation = new DictationRequests({
    dictation: { start: startNative, stop },
    supervisor,
    auth: { getAccessToken },
    desktop: { askForMicrophone },
    canCapture: () => true,
  });
});
afterEach(() => void vi.useRealTimers());

/** Begins a dictation that records. */
async function record(): Promise<void> {
  const start = dictation.start(page);
  await vi.advanceTimersByTimeAsync(0);
  tell(started, recording);
  expect(await start).toEqual({ ok: true, audioSource: 'microphone' });
}

it('hands the words on until the dictation ends after a stop', async () => {
  await record();
  expect(await dictation.start(page)).toMatchObject({ reason: 'already-active' });
  const stopped = dictation.stop();
  tell({ $case: 'transcript', transcript: { committedText: 'the meeting', partialText: '' } }, ended(OK));
  await stopped;
  expect(stop).toHaveBeenCalledWith({ sessionId: 's1' });
  expect(pushes).toEqual([
    ['dictation.onTranscript', { committedText: 'the meeting', partialText: '' }],
    ['dictation.onStopped', undefined],
  ]);
  expect([openSessions, isDictating]).toEqual([0, false]);
});

it.each([
  ['AUTH_REQUIRED', 'signed out', 'auth-required', 'signed out', 'recognition-failed'],
  ['CAPTURE_INTERRUPTED', 'no microphone', 'capture-unavailable', 'no microphone', 'capture-failed'],
  ['RECOGNIZER_UNAVAILABLE', '', 'internal-error', 'dictation ended before recording', 'recognition-failed'],
  ['OK', '', 'internal-error', 'dictation ended before recording', undefined],
  ['UNSPECIFIED', '', 'internal-error', 'dictation ended before recording', undefined],
] as const)('tells how a session ended with %s before it recorded', async (code, message, reason, answer, error) => {
  const start = dictation.start(page);
  await vi.advanceTimersByTimeAsync(0);
  tell(started, ended(DictationIssueCode[`DICTATION_ISSUE_CODE_${code}`], message));
  expect(await start).toEqual({ ok: false, reason, message: answer });
  const expected = error ? [['dictation.onError', { reason: error, message }]] : [];
  expect(pushes).toEqual([...expected, ['dictation.onStopped', undefined]]);
});

it('leaves nothing open, whatever comes in between', async () => {
  // It ends while it is being opened.
  early = [started, ended(OK)];
  expect(await dictation.start(page)).toMatchObject({ reason: 'internal-error' });
  early = [];

  // The service can't stop it.
  await record();
  stop.mockRejectedValueOnce(new Error('unavailable'));
  await expect(dictation.stop()).rejects.toThrow('unavailable');

  // Its end never comes.
  await record();
  const stopping = dictation.stop();
  await vi.advanceTimersByTimeAsync(12_000);
  await stopping;

  // It never comes to record.
  const start = dictation.start(page);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await start).toMatchObject({ message: 'dictation did not start in time' });

  await record();
  endPage();
  expect([openSessions, isDictating]).toEqual([0, false]);
});

it('opens no microphone for a page that has gone meanwhile', async () => {
  let signIn = (_: string) => {};
  getAccessToken.mockReturnValueOnce(new Promise((resolve) => (signIn = resolve)));
  const start = dictation.start(page);
  expect(await dictation.start(page)).toMatchObject({ reason: 'already-active' });
  startNative.mockClear();
  endPage();
  signIn('token');
  expect(await start).toMatchObject({ ok: false });
  expect(startNative).not.toHaveBeenCalled();
});

it('can start anew as soon as a start is cancelled, whatever that one still waits for', async () => {
  let signIn = (_: string) => {};
  getAccessToken.mockReturnValueOnce(new Promise((resolve) => (signIn = resolve)));
  const cancelled = [dictation.start(page)];
  dictation.cancel();
  cancelled.push(dictation.start(page));
  await vi.advanceTimersByTimeAsync(0);
  dictation.cancel();
  const start = dictation.start(page);
  signIn('token');
  await vi.advanceTimersByTimeAsync(0);
  tell(started, recording);
  expect([...(await Promise.all(cancelled)), await start].map(({ ok }) => ok)).toEqual([false, false, true]);
  expect(openSessions).toBe(1);
});

it('ends at once what is stopped before it has begun, and tells the page by its answer alone', async () => {
  const start = dictation.start(page);
  await vi.advanceTimersByTimeAsync(0);
  await dictation.stop();
  expect(await start).toMatchObject({ message: 'dictation was cancelled before recording started' });
  expect([pushes, openSessions]).toEqual([[], 0]);
});
