import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { idleCaptureMuteSnapshot } from '../../common/capture.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { idleListeningHostSnapshot, type ListeningHostSnapshot } from '../../common/listening.ts';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences } from '../../common/preferences.ts';
import { AgentContextBridge, parseListeningId } from './context.ts';
import type { AgentListeningState } from './messages.ts';

const RECORDING: ListeningHostSnapshot = { ...idleListeningHostSnapshot, listeningId: '7', phase: 'recording', isThisDevice: true };
const NOTHING = { listeningId: null, recording: false, isThisDevice: false, paused: false };

let host: ListeningHostSnapshot;
let isPaused: boolean;
let changes: Listeners<[]>;
let preferences: Listeners<[ZeluPreferences]>;
let pushMeetingReading: ReturnType<typeof vi.fn<(listeningId: string, reading: string) => void>>;
let bridge: AgentContextBridge;
let sink: { setListeningState: ReturnType<typeof vi.fn<(state: AgentListeningState) => void>> };

const allow = (isAllowed: boolean) => preferences.emit({ ...DEFAULT_ZELU_PREFERENCES, meetingSpeakerIdentificationEnabled: isAllowed });
const states = () => sink.setListeningState.mock.calls.map(([state]) => state);
const read = (reading: object) => bridge.forwardMeetingReading({ listeningId: 7, reading: reading as Record<string, unknown> });

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 });
  [host, isPaused] = [idleListeningHostSnapshot, false];
  [changes, preferences] = [new Listeners(() => {}), new Listeners(() => {})];
  pushMeetingReading = vi.fn();
  const follow = (listener: (value: never) => void) => changes.add(() => listener(undefined as never));
  bridge = new AgentContextBridge(
    {
      getHostSnapshot: () => host,
      getCaptureMute: () => ({ ...idleCaptureMuteSnapshot, paused: isPaused }),
      pushMeetingReading,
      onHostStateChanged: follow,
      onCaptureStatusChanged: follow,
      onCaptureDiagnosticsChanged: follow,
    },
    { get: () => DEFAULT_ZELU_PREFERENCES, subscribe: (listener) => preferences.add(listener) },
  );
  sink = { setListeningState: vi.fn() };
  bridge.bind(sink);
});

afterEach(() => {
  vi.useRealTimers();
});

it('tells the agent how the session stands, only when that has changed', () => {
  host = RECORDING;
  for (let i = 0; i < 3; i++) changes.emit();
  host = { ...RECORDING, audioMilliseconds: 100 };
  changes.emit();
  isPaused = true;
  changes.emit();
  const observed = { listeningId: 7, recording: true, isThisDevice: true, paused: false };
  expect(states()).toEqual([
    { ...NOTHING, revision: 0, effectiveAtMs: 1000 },
    { ...observed, revision: 1, effectiveAtMs: 1000 },
    { ...observed, paused: true, revision: 2, effectiveAtMs: 1000 },
  ]);
  bridge.unbind({ setListeningState: vi.fn() });
  const next = { setListeningState: vi.fn() };
  bridge.bind(next);
  expect(next.setListeningState).toHaveBeenCalledWith(states().at(-1));
});

it('hands readings on while the user allows it, and drops those from before that', () => {
  host = RECORDING;
  changes.emit();
  read({ speaker: 'Anna' });
  allow(false);
  read({ speaker: 'Ben' });
  expect(pushMeetingReading.mock.calls).toEqual([
    ['7', '{"speaker":"Anna"}'],
    ['7', '{"kind":"gap","reason":"observation_unavailable","alignment":"unaligned"}'],
  ]);
  expect(states().at(-1)).toMatchObject(NOTHING);

  vi.setSystemTime(5000);
  allow(true);
  allow(true);
  pushMeetingReading.mockClear();
  const at = (ms: number) => ({ kind: 'state', observed_at: new Date(ms).toISOString() });
  for (const reading of [{ kind: 'state' }, at(4000), at(5000), at(5001), { kind: 'gap' }]) read(reading);
  expect(pushMeetingReading.mock.calls.map(([, reading]) => JSON.parse(reading))).toEqual([at(5001), { kind: 'gap' }]);
  expect(states().at(-1)).toMatchObject({ listeningId: 7 });
});

it('no longer knows who speaks once the agent is gone', () => {
  host = RECORDING;
  read({ speaker: 'Anna' });
  bridge.unbind(sink);
  bridge.unbind(sink);
  expect(pushMeetingReading.mock.calls.map(([, reading]) => JSON.parse(reading))).toEqual([
    { speaker: 'Anna' },
    expect.objectContaining({ kind: 'gap' }),
  ]);
});

it.each([
  ['7', 7],
  ['0', null],
  ['', null],
  ['7a', null],
  ['9007199254740992', null],
])('reads the session "%s"', (text, id) => {
  expect(parseListeningId(text)).toBe(id);
});
