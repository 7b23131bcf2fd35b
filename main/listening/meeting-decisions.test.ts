import { afterEach, beforeEach, expect, it, type Mock, vi } from 'vitest';
import type { BridgeResult } from '../../common/bridge-result.ts';
import type { CapturePhase, CaptureStatus } from '../../common/capture.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { DetectedMeeting, MeetingDecisionState } from '../../common/meetings.ts';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences } from '../../common/preferences.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { MeetingDecisions } from './meeting-decisions.ts';
import type { MeetingDetector } from './meeting-detector.ts';

const rethrow = (failure: unknown) => {
  throw failure;
};

/** A value that others follow. */
class Followed<T> {
  readonly #listeners = new Listeners<[T]>(rethrow);
  value: T;
  constructor(value: T) {
    this.value = value;
  }
  readonly subscribe = (listener: (value: T) => void) => this.#listeners.add(listener);
  set(value: T): void {
    this.value = value;
    this.#listeners.emit(value);
  }
}

let signIn: Followed<SignInState>;
let preferences: Followed<ZeluPreferences>;
let status: Followed<CaptureStatus>;
let session: Followed<'none' | 'recovering' | 'remote'>;
let engage: Mock<(trigger?: string) => Promise<BridgeResult>>;
let notify: Mock<() => Promise<() => void>>;
let pushes: MeetingDecisionState[];
let prompts: boolean[];
let meetingNames: (string | null)[];
/** Tells what the detector sees; nothing while none runs. */
let detect: ((meeting: DetectedMeeting | null) => void) | undefined;
let decisions: MeetingDecisions;

const ZOOM = { appName: 'Zoom', meetingApp: 'Zoom' };
const TEAMS = { appName: 'Teams', meetingApp: 'Microsoft Teams' };
const capture = (...phases: CapturePhase[]) => {
  for (const phase of phases) status.set({ phase } as CaptureStatus);
};
const prefer = (patch: Partial<ZeluPreferences>) => preferences.set({ ...preferences.value, ...patch });
const asked = () => decisions.state.meeting?.appName;
const signInState = (id?: number) => ({ isValidating: false, isLoading: false, userinfo: id === undefined ? null : { id } }) as SignInState;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  signIn = new Followed(signInState(1));
  preferences = new Followed(DEFAULT_ZELU_PREFERENCES);
  status = new Followed({ phase: 'idle' } as CaptureStatus);
  session = new Followed<'none' | 'recovering' | 'remote'>('none');
  engage = vi.fn(async () => ({ ok: false, reason: 'network', message: '' }) as const);
  notify = vi.fn(async () => () => {});
  [pushes, prompts, meetingNames, detect] = [[], [], [], undefined];
  decisions = new MeetingDecisions({
    auth: { getState: () => signIn.value, subscribe: signIn.subscribe },
    preferences: { get: () => preferences.value, subscribe: preferences.subscribe },
    capture: { getCaptureStatus: () => status.value, onCaptureStatusChanged: status.subscribe },
    listening: {
      engage,
      isRecoveringLocalSession: () => session.value === 'recovering',
      isRemoteSessionActive: () => session.value === 'remote',
      onStateChanged: session.subscribe as never,
    },
    desktop: { notify, broadcast: (_, state) => void pushes.push(state as MeetingDecisionState) },
    focusMainWindow: () => {},
    startDetector(onChange) {
      detect = onChange;
      return { stop: () => (detect = undefined) } as unknown as MeetingDetector;
    },
  });
  decisions.onPromptChanged(() => prompts.push(decisions.hasPendingPrompt()));
  decisions.onMeetingChanged((name) => meetingNames.push(name));
  decisions.notifyMainWindowReady();
  vi.advanceTimersByTime(3000);
});
afterEach(() => {
  decisions.dispose();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('asks about a meeting until it is dismissed, and then about the next one', () => {
  detect?.(ZOOM);
  detect?.(TEAMS);
  expect([pushes.map(({ meeting }) => meeting), prompts, meetingNames]).toEqual([[ZOOM, TEAMS], [true], ['Zoom', 'Teams']]);
  decisions.dismiss();
  detect?.(ZOOM);
  expect([asked(), prompts]).toEqual([undefined, [true, false]]);
  detect?.(null);
  detect?.(ZOOM);
  expect(asked()).toBe('Zoom');
});

it.each<[string, () => void, string | undefined]>([
  ['listening was stopped', () => capture('starting', 'recording', 'stopping', 'idle'), undefined],
  ['it could not start', () => capture('starting', 'error'), undefined],
  ['another device listens', () => session.set('remote'), undefined],
  ['detection was switched off', () => prefer({ meetingDetectionEnabled: false }), undefined],
  ['the user has signed out', () => signIn.set(signInState()), undefined],
  [
    'the session that broke off is given up',
    () => {
      capture('recording');
      session.value = 'recovering';
      capture('error');
      expect(asked()).toBeUndefined();
      session.set('none');
    },
    'Zoom',
  ],
])('once %s, asks about %3$s', (_, happen, question) => {
  detect?.(ZOOM);
  happen();
  expect(asked()).toBe(question);
});

it('starts by itself once for each meeting, and asks when that fails', async () => {
  prefer({ meetingAutoStartEnabled: true });
  detect?.(ZOOM);
  expect([asked(), engage.mock.calls]).toEqual([undefined, []]);
  await vi.advanceTimersByTimeAsync(0);
  expect([asked(), engage.mock.calls]).toEqual(['Zoom', [['meeting_auto']]]);
  detect?.(TEAMS);
  await vi.advanceTimersByTimeAsync(0);
  expect([asked(), engage.mock.calls.length]).toEqual(['Teams', 1]);
});

it('starts nothing when the meeting is over before its turn comes', async () => {
  prefer({ meetingAutoStartEnabled: true });
  detect?.(ZOOM);
  detect?.(null);
  await vi.advanceTimersByTimeAsync(0);
  expect(engage).not.toHaveBeenCalled();
});

it.each<[CapturePhase, boolean]>([
  ['recording', true],
  ['stopping', false],
  ['idle', false],
])('asks whether to stop when the meeting ends while capture is %s: %s', (phase, asks) => {
  detect?.(ZOOM);
  capture(phase);
  detect?.(null);
  expect([notify.mock.calls.length, decisions.state.endedMeeting]).toEqual(asks ? [1, ZOOM] : [0, null]);
  if (!asks) return;
  decisions.keepListening();
  expect(pushes.at(-1)).toEqual({ meeting: null, endedMeeting: null });
});

it('stops looking for meetings with the sign-in, and begins anew', () => {
  detect?.(ZOOM);
  signIn.set(signInState());
  expect([detect, meetingNames]).toEqual([undefined, ['Zoom', null]]);
  signIn.set(signInState(2));
  vi.advanceTimersByTime(2999);
  expect(detect).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(detect).toBeDefined();
});
