import { afterEach, beforeEach, expect, it, type Mock, vi } from 'vitest';
import type { DetectedMeeting } from '../../common/meetings.ts';
import { MeetingDetector, type MeetingSdk } from './meeting-detector.ts';

/** Programs by their names, each with whether it uses the microphone. */
let programs: Record<string, boolean>;
let failsToList: boolean;
let listeners: Set<() => void>;
let onChange: Mock<(meeting: DetectedMeeting | null) => void>;
let detector: MeetingDetector | undefined;

const names = () => Object.keys(programs);
const subscribe = (callback: () => void) => {
  listeners.add(callback);
  return { unsubscribe: () => void listeners.delete(callback) };
};
const sdk: MeetingSdk = {
  getPlatformCapabilities: () => ({ applicationListing: true, microphoneState: true }),
  ShareableContent: {
    applications() {
      if (failsToList) throw new Error('No list');
      return names().map((name, index) => ({ name, bundleIdentifier: '', processId: index + 1 }));
    },
    isUsingMicrophone: (processId) => programs[names()[processId - 1] as string] ?? false,
    onApplicationListChanged: subscribe,
    onAppStateChanged: (_, callback) => subscribe(callback),
  },
};

/** Something changes, and the detector hears of it. */
const change = (change: Record<string, boolean>) => {
  Object.assign(programs, change);
  for (const listener of listeners) listener();
};
const told = () => onChange.mock.calls.map(([meeting]) => meeting?.appName ?? null);

beforeEach(() => {
  vi.useFakeTimers();
  programs = { Files: true, Zoom: false, Teams: false };
  failsToList = false;
  listeners = new Set();
  onChange = vi.fn();
  detector = MeetingDetector.start(onChange, sdk);
});
afterEach(() => {
  detector?.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('tells of a meeting that holds for two seconds, and so of its end', () => {
  change({ Zoom: true });
  vi.advanceTimersByTime(1500);
  change({ Zoom: false });
  vi.advanceTimersByTime(10_000);
  expect(told()).toEqual([]);

  change({ Zoom: true });
  vi.advanceTimersByTime(2200);
  expect(told()).toEqual([]);
  vi.advanceTimersByTime(100);
  expect(onChange.mock.calls).toEqual([[{ appName: 'Zoom', meetingApp: 'Zoom' }]]);

  change({ Zoom: false });
  vi.advanceTimersByTime(1000);
  change({ Zoom: true });
  vi.advanceTimersByTime(10_000);
  expect(told()).toEqual(['Zoom']);
  change({ Zoom: false });
  vi.advanceTimersByTime(2300);
  expect(told()).toEqual(['Zoom', null]);
});

it('tells at once that another program goes on with the meeting', () => {
  change({ Zoom: true, Teams: true });
  vi.advanceTimersByTime(2300);
  change({ Zoom: false });
  vi.advanceTimersByTime(250);
  expect(told()).toEqual(['Zoom', 'Teams']);
});

it('reports a failure that lasts once a minute, and goes on', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  failsToList = true;
  vi.advanceTimersByTime(130_000);
  expect(warn).toHaveBeenCalledTimes(3);
  failsToList = false;
  change({ Zoom: true });
  vi.advanceTimersByTime(2300);
  expect(told()).toEqual(['Zoom']);
});

it('leaves nothing behind', () => {
  change({ Zoom: true });
  detector?.stop();
  vi.advanceTimersByTime(10_000);
  expect([told(), listeners.size, vi.getTimerCount()]).toEqual([[], 0, 0]);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const broken = {
    ...sdk,
    ShareableContent: {
      ...sdk.ShareableContent,
      onApplicationListChanged: () => {
        throw new Error('None');
      },
    },
  };
  expect([MeetingDetector.start(onChange, broken), listeners.size, vi.getTimerCount()]).toEqual([undefined, 0, 0]);
});
