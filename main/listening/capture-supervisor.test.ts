import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type CaptureMuteState, idleAudioSegmentState, idleCaptureDiagnostics } from '../../common/capture.ts';
import { DEFAULT_ZELU_PREFERENCES } from '../../common/preferences.ts';
import type { StreamEvent } from '../../common/service.ts';
import {
  ListeningControlKind as Control,
  ListeningIssueCode as Issue,
  ListeningLinkHealth,
  ListeningResponse,
  ListeningStateEvent,
  ListeningStatisticsEvent,
  ListeningPhase as Phase,
} from '../../common/services/listening.ts';
import { TimelineCapture, UploadQuickCaptureResponse } from '../../common/services/timeline.ts';
import * as analytics from '../analytics/analytics.ts';
import type { CaptureEvent, CaptureHost } from '../native/capture.ts';
import { CaptureSupervisor, type CaptureSupervisorOptions } from './capture-supervisor.ts';
import { runReports } from './run-reports.ts';

const OK = ListeningResponse.create({ error: 1 });
const RECORDING = { phase: Phase.LISTENING_PHASE_RECORDING, chatId: '7', listeningId: '3', isThisDevice: true };
const IDLE = { phase: Phase.LISTENING_PHASE_IDLE };

const listener = <T>(callback: (event: StreamEvent<T>) => void) => callback;

/** The supervisor on a native side that is driven by hand, with a log of what reaches it and the windows. */
function setUp(options: Partial<CaptureSupervisorOptions> = {}) {
  const log: unknown[] = [];
  let tellState = listener<ListeningStateEvent>(() => {});
  let tellStatistics = listener<ListeningStatisticsEvent>(() => {});
  let tellCapture = (_: CaptureEvent) => {};
  const power = { suspend: () => {}, resume: () => {} };
  const listening = {
    start: vi.fn(async (_: unknown) => OK),
    stop: vi.fn(async (_: unknown) => OK),
    setMute: vi.fn(async ({ muted }: { muted: boolean }) => {
      log.push(muted ? 'pause recognition' : 'resume recognition');
      return OK;
    }),
    pushMeetingReading: vi.fn(async (_: unknown) => OK),
    subscribeState(_: unknown, callback: typeof tellState) {
      tellState = callback;
      // The first item can come before the stream's disposer.
      callback({ type: 'message', value: ListeningStateEvent.create(IDLE) });
      return () => {};
    },
    subscribeStatistics(_: unknown, callback: typeof tellStatistics) {
      tellStatistics = callback;
      return () => {};
    },
  };
  const host = {
    setPreferences: vi.fn(),
    setMute: ({ microphone, systemAudio }: CaptureMuteState) => void log.push(`mute ${microphone} ${systemAudio}`),
    setLevelTap: vi.fn(),
    suspend: vi.fn(),
    resume: vi.fn(),
    notifyInterruption: vi.fn(),
    startAudioSegment: vi.fn(),
    stopAudioSegment: vi.fn(() => new Uint8Array(46)),
  };
  const uploadQuickCapture = vi.fn(async (_: unknown) => UploadQuickCaptureResponse.create({ capture: TimelineCapture.create() }));
  const pushes: [string, unknown][] = [];
  const askForMicrophone = vi.fn(async () => true);
  const supervisor = new CaptureSupervisor({
    listening,
    timeline: { uploadQuickCapture },
    openHost: (_, onEvent) => {
      tellCapture = onEvent;
      return host;
    },
    desktop: {
      broadcast: ((channel: string, value: unknown) => void pushes.push([channel, value])) as never,
      onSuspend: (suspend) => Object.assign(power, { suspend }) && (() => {}),
      onResume: (resume) => Object.assign(power, { resume }) && (() => {}),
      askForMicrophone,
    },
    isConnected: true,
    whenSignedIn: async () => {},
    ...options,
  });
  return {
    supervisor,
    listening,
    uploadQuickCapture,
    host,
    power,
    askForMicrophone,
    log,
    pushed: (channel: string) => pushes.flatMap(([name, value]) => (name === `listening.${channel}` ? [value] : [])),
    capture: (event: CaptureEvent) => tellCapture(event),
    state: (event: Partial<ListeningStateEvent>) => tellState({ type: 'message', value: ListeningStateEvent.create(event) }),
    statistics: (event: Partial<ListeningStatisticsEvent>) =>
      tellStatistics({ type: 'message', value: ListeningStatisticsEvent.create(event) }),
  };
}

const meter = (tap: 0 | 1, mic = 0) =>
  JSON.stringify({ f: 10, tap, farFailed: 0, mute: [0, 0], mic: [mic, mic], sys: [0, 0], aec: [0, 0], mix: [0, 0] });

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  for (const method of ['error', 'warn', 'info'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

it('follows a run from the first state to the last, and tells each change once', () => {
  const { supervisor, state, statistics, pushed } = setUp();
  state({ phase: Phase.LISTENING_PHASE_STARTING, isThisDevice: true });
  state({ ...RECORDING, chatId: '' });
  expect(supervisor.getCaptureStatus()).toEqual({ phase: 'starting' });
  state(RECORDING);
  vi.setSystemTime(5000);
  statistics({ pendingSegmentCount: 2, linkHealth: ListeningLinkHealth.LISTENING_LINK_HEALTH_OFFLINE });
  statistics({ pendingSegmentCount: 2, linkHealth: ListeningLinkHealth.LISTENING_LINK_HEALTH_OFFLINE, audioMilliseconds: 9 });
  state({ ...RECORDING, phase: Phase.LISTENING_PHASE_STOPPING });
  state(RECORDING);
  state(IDLE);
  const run = { chatId: 7, startedAt: 1000 };
  const behind = { ...run, pendingUploads: 2, linkHealth: 'offline' };
  expect(pushed('onCaptureStatus')).toEqual([
    { phase: 'starting' },
    { phase: 'recording', ...run, pendingUploads: 0, linkHealth: 'live' },
    { phase: 'recording', ...behind },
    { phase: 'stopping', ...behind },
    { phase: 'recording', ...behind },
    { phase: 'idle' },
  ]);
  expect(supervisor.getCaptureDiagnostics()).toEqual(idleCaptureDiagnostics);
});

it('shows an error once the service has named it, and leaves it only with the next state', () => {
  const { supervisor, state, statistics } = setUp();
  state(RECORDING);
  state({ ...RECORDING, phase: Phase.LISTENING_PHASE_ERROR });
  expect(supervisor.getCaptureStatus().phase).toBe('recording');
  statistics({ issueCode: Issue.LISTENING_ISSUE_CODE_SESSION_CLOSED });
  expect(supervisor.getCaptureStatus()).toMatchObject({ code: 'session_closed', error: 'SDK session failed (issueCode=4)' });
  state(IDLE);
  expect(supervisor.getCaptureStatus()).toEqual({ phase: 'idle' });
});

it('keeps the exact failure of the helper until a new run', async () => {
  const { supervisor, state, statistics, capture, listening } = setUp();
  capture({ kind: 'error', code: 'capture_failed' });
  expect(supervisor.getCaptureStatus()).toEqual({ phase: 'idle' });
  state(RECORDING);
  capture({ kind: 'error', code: 'capture_failed' });
  statistics({ audioMilliseconds: 1 });
  state({ ...RECORDING, phase: Phase.LISTENING_PHASE_ERROR, controlKind: Control.LISTENING_CONTROL_KIND_RECOVER });
  statistics({ audioMilliseconds: 2 });
  const failed = { phase: 'error', reason: 'listening-failed', error: 'capture source error: capture_failed' };
  expect(supervisor.getCaptureStatus()).toEqual({ ...failed, code: 'capture_source_runtime_failed' });
  expect(await supervisor.start()).toEqual({ ok: true });
  state(RECORDING);
  await supervisor.stop();
  expect(listening.stop).toHaveBeenCalledOnce();
});

it('answers why it does not start', async () => {
  expect(await setUp({ canStart: () => false }).supervisor.start()).toMatchObject({ reason: 'release-operation-busy' });
  expect(await setUp({ isConnected: false }).supervisor.start()).toMatchObject({ message: 'no server SDK available' });

  const { supervisor, listening, state } = setUp();
  listening.start.mockResolvedValueOnce(ListeningResponse.create({ error: 6, message: 'no line' }));
  const message = 'SDK Start failed: no line (error=6)';
  expect(await supervisor.start()).toEqual({ ok: false, reason: 'session-start-failed', message });
  expect(supervisor.canRestartForUpdate()).toBe(true);
  listening.start.mockResolvedValueOnce(ListeningResponse.create());
  const both = [supervisor.start('action_bar', 'meeting'), supervisor.start()];
  expect(await Promise.all(both)).toMatchObject([{ ok: true }, { reason: 'already-active' }]);
  expect(listening.start.mock.lastCall).toMatchObject([{ meetingOccurrenceId: 'meeting', clientSessionId: expect.stringMatching(/-/) }]);
  expect(supervisor.canRestartForUpdate()).toBe(false);
  state(RECORDING);
  expect(await supervisor.start()).toMatchObject({ reason: 'already-active' });
});

it('cancels a start at each of its steps', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  const { supervisor, listening, askForMicrophone } = setUp();
  askForMicrophone.mockResolvedValueOnce(false);
  expect(await supervisor.start()).toMatchObject({ reason: 'microphone-permission-denied' });

  let answer = (_: boolean) => {};
  askForMicrophone.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const early = supervisor.start();
  await supervisor.stop();
  answer(true);
  expect(await early).toMatchObject({ reason: 'cancelled' });
  expect([listening.start.mock.calls.length, listening.stop.mock.calls.length]).toEqual([0, 0]);

  let refuse = () => {};
  listening.start.mockReturnValueOnce(new Promise((resolve) => (refuse = () => resolve(ListeningResponse.create({ error: 4 })))));
  const late = supervisor.start();
  await vi.waitFor(() => expect(listening.start).toHaveBeenCalled());
  await supervisor.stop();
  expect(listening.stop).toHaveBeenCalledOnce();
  refuse();
  expect(await late).toMatchObject({ reason: 'cancelled' });
  expect(supervisor.canRestartForUpdate()).toBe(true);
});

it('counts a stop as done only when the service agrees', async () => {
  const { supervisor, listening, state } = setUp();
  await supervisor.stop();
  expect(listening.stop).not.toHaveBeenCalled();
  state(RECORDING);
  listening.stop.mockRejectedValueOnce(new Error('gone'));
  await expect(supervisor.stop()).rejects.toThrow('gone');
  listening.stop.mockResolvedValueOnce(ListeningResponse.create({ error: 5, message: 'too late' }));
  await expect(supervisor.stop()).rejects.toThrow('too late');
  listening.stop.mockResolvedValueOnce(ListeningResponse.create({ error: 3 }));
  await supervisor.stop();
});

it('leaves the session open when the user signs out or quits', async () => {
  const { supervisor, listening, state, host } = setUp();
  state(RECORDING);
  supervisor.abandonForQuit();
  supervisor.abandon('sign_out');
  expect(host.notifyInterruption.mock.calls).toEqual([['interrupted']]);
  expect(listening.stop).not.toHaveBeenCalled();
});

it('records on after a short sleep, and leaves the meeting after a long one', () => {
  const { state, host, power } = setUp();
  state(RECORDING);
  for (const minutes of [1, 15]) {
    power.suspend();
    vi.setSystemTime(Date.now() + minutes * 60_000);
    power.resume();
  }
  expect(host.resume).toHaveBeenCalledOnce();
  expect(host.notifyInterruption).toHaveBeenCalledOnce();
});

it.each<[string, saved: number, end: (setting: ReturnType<typeof setUp>) => unknown]>([
  ['the user stops', 1, ({ supervisor }) => supervisor.stop()],
  ['another device takes over', 1, ({ state }) => state(IDLE)],
  ['the helper fails', 1, ({ capture }) => capture({ kind: 'error', code: 'capture_failed' })],
  ['the user quits', 1, ({ supervisor }) => supervisor.abandonForQuit()],
  ['the user signs out', 0, ({ supervisor }) => supervisor.abandon('sign_out')],
])('saves what there is of a clip when %s, %i time', async (_, saved, end) => {
  const setting = setUp();
  const { supervisor, state, uploadQuickCapture } = setting;
  state(RECORDING);
  supervisor.startAudioSegment();
  expect(supervisor.getAudioSegmentState()).toEqual({ phase: 'recording', startedAt: 1000, saveFailed: false });
  await end(setting);
  await supervisor.audioSegmentSettled();
  expect(uploadQuickCapture).toHaveBeenCalledTimes(saved);
  expect(supervisor.getAudioSegmentState()).toEqual(idleAudioSegmentState);
});

it('says when the next sound arrives, anew for each run', () => {
  const { supervisor, state, capture, power } = setUp();
  const isReady = () => supervisor.getHostSnapshot().captureReady;
  state(RECORDING);
  expect(isReady()).toBe(false);
  capture({ kind: 'microphoneReady' });
  expect(isReady()).toBe(true);
  power.suspend();
  expect(isReady()).toBe(false);
  capture({ kind: 'microphoneReady' });
  state(IDLE);
  state(RECORDING);
  expect(isReady()).toBe(false);
});

it('knows when a restart would interrupt nothing', () => {
  const { supervisor, state } = setUp();
  const onIdle = vi.fn();
  supervisor.onListeningIdle(onIdle);
  expect(supervisor.canRestartForUpdate()).toBe(true);
  state({ ...RECORDING, phase: Phase.LISTENING_PHASE_IDLE });
  expect(supervisor.canRestartForUpdate()).toBe(false);
  state(IDLE);
  expect(onIdle).toHaveBeenCalledOnce();
  supervisor.setDictationActive(true);
  expect(supervisor.canRestartForUpdate()).toBe(false);
});

it('resumes recognition before anything is heard, and pauses it after the last channel', async () => {
  const events = vi.spyOn(analytics, 'captureMainEvent');
  const { supervisor, state, log, listening } = setUp();
  state(RECORDING);
  log.length = 0;
  await supervisor.setCaptureMute({ microphone: true });
  expect(await supervisor.setCaptureMute({ systemAudio: true })).toMatchObject({ paused: true });
  await supervisor.setCaptureMute({ microphone: false, systemAudio: false }, 'capsule');
  expect(log).toEqual(['mute true false', 'mute true true', 'pause recognition', 'resume recognition', 'mute false false']);
  expect(events.mock.lastCall?.[1]).toEqual({
    chat_id: 7,
    channel: 'all',
    muted: false,
    paused: false,
    source: 'capsule',
    capture_type: 'apm',
  });

  await supervisor.setCaptureMute({ microphone: true, systemAudio: true });
  listening.setMute.mockResolvedValueOnce(ListeningResponse.create());
  await expect(supervisor.setCaptureMute({ microphone: false })).rejects.toThrow('Listening setMute failed (0)');
  expect(supervisor.getCaptureMute().paused).toBe(true);
  await supervisor.setCaptureMute({ microphone: false });
  expect(supervisor.getCaptureMute()).toMatchObject({ state: { microphone: false, systemAudio: true }, paused: false });
});

it('changes nothing for a run that has ended', async () => {
  const { supervisor, state, log } = setUp();
  state(RECORDING);
  const change = supervisor.setCaptureMute({ microphone: true, systemAudio: true });
  state(IDLE);
  expect(await change).toMatchObject({ state: { microphone: false }, available: { microphone: false } });
  expect(log.at(-1)).toBe('mute false false');
  // The next run begins as the service has it.
  state({ ...RECORDING, muted: true });
  expect(supervisor.getCaptureMute()).toMatchObject({ state: { microphone: true, systemAudio: true }, paused: true });
});

it('pauses when system audio goes while the microphone is muted, and lets it in only after recognition has resumed', async () => {
  const { supervisor, state, capture, log } = setUp();
  state(RECORDING);
  await supervisor.setCaptureMute({ microphone: true });
  log.length = 0;
  capture({ kind: 'systemAudioUnavailable', reason: 'who knows' });
  expect(supervisor.getCaptureMute().paused).toBe(true);
  await vi.waitFor(() => expect(log).toEqual(['pause recognition']));
  capture({ kind: 'meter', meterJson: meter(1) });
  expect(supervisor.getCaptureDiagnostics()).toMatchObject({ systemAudioUnavailable: 'start_failed', mute: { paused: true } });
  capture({ kind: 'systemAudioReady' });
  expect(log.at(-1)).toBe('mute true true');
  await vi.waitFor(() => expect(log.slice(-2)).toEqual(['resume recognition', 'mute true false']));
  expect(supervisor.getCaptureDiagnostics().systemAudioUnavailable).toBeNull();
});

it('tells the levels of each tick, and passes over one that is broken or breaks something', () => {
  const { supervisor, state, capture, pushed } = setUp();
  state(RECORDING);
  const before = pushed('onCaptureDiagnostics').length;
  capture({ kind: 'meter', meterJson: '{' });
  capture({ kind: 'meter', meterJson: meter(1, 0.5) });
  expect(pushed('onCaptureDiagnostics').length).toBe(before + 1);
  expect(supervisor.getCaptureDiagnostics()).toMatchObject({
    phase: 'recording',
    chatId: 7,
    startedAt: 1000,
    captureMode: 'apm',
    levels: { micIn: { rms: 0.5, peak: 0.5, active: true } },
    mute: { available: { microphone: true, systemAudio: true } },
  });
  vi.spyOn(runReports, 'sampled').mockImplementation(() => {
    throw new Error('broken');
  });
  capture({ kind: 'meter', meterJson: meter(1) });
});

it('records what the user has chosen, and measures levels only for those who listen', () => {
  let preferences = DEFAULT_ZELU_PREFERENCES;
  const { supervisor, state, host } = setUp({ preferences: () => preferences });
  preferences = { ...preferences, captureSystemAudioEnabled: false };
  state(RECORDING);
  expect(host.setPreferences).toHaveBeenLastCalledWith(expect.objectContaining({ microphone: true, systemAudio: false }));
  expect(supervisor.getCaptureMute().available).toEqual({ microphone: true, systemAudio: false });
  const [first, second] = [supervisor.onAudioLevel(() => {}), supervisor.onAudioLevel(() => {})];
  first();
  expect(host.setLevelTap).toHaveBeenLastCalledWith(true);
  second();
  expect(host.setLevelTap).toHaveBeenLastCalledWith(false);
});

it('records with a helper that has only been installed since', async () => {
  let isInstalled = false;
  const host = { setPreferences: vi.fn(), setMute: vi.fn() } as unknown as CaptureHost;
  const { supervisor, state } = setUp({ openHost: () => (isInstalled ? host : undefined) });
  isInstalled = true;
  await supervisor.start();
  expect(host.setMute).toHaveBeenCalled();
  state(RECORDING);
  expect(supervisor.getCaptureMute().available).toEqual({ microphone: true, systemAudio: true });
});

it('hands on readings of the present session, and complains about failures once a minute', async () => {
  const { supervisor, state, listening } = setUp();
  state(RECORDING);
  supervisor.pushMeetingReading('2', '{}');
  expect(listening.pushMeetingReading).not.toHaveBeenCalled();
  listening.pushMeetingReading.mockRejectedValue(new Error('gone'));
  const warn = vi.mocked(console.warn);
  for (const [at, warnings] of [
    [0, 1],
    [30_000, 1],
    [61_000, 2],
  ] as const) {
    vi.setSystemTime(at);
    supervisor.pushMeetingReading('3', '{}');
    await vi.advanceTimersByTimeAsync(0);
    expect(warn).toHaveBeenCalledTimes(warnings);
  }
});
