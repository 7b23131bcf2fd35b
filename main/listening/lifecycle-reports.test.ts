import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureFailureCode, CaptureStatus, LinkHealth } from '../../common/capture.ts';
import { ListeningIssueCode as Issue } from '../../common/services/listening.ts';
import * as analytics from '../analytics/analytics.ts';
import { LifecycleReports, type RunCircumstances } from './lifecycle-reports.ts';
import { defaultDevice } from './sound-readings.ts';

vi.mock('./sound-readings.ts', () => ({ defaultDevice: vi.fn(), playingProcesses: () => [] }));
const devices = vi.mocked(defaultDevice);
const LOUDSPEAKERS = { uid: 'speakers', name: 'Loudspeakers', volume: 0.456, muted: false };

const CIRCUMSTANCES: RunCircumstances = { host: { pendingSegmentCount: 3, linkHealth: 'live' }, captureType: 'apm' };
const run = { chatId: 7, startedAt: 1000, pendingUploads: 0 };
const recording = (linkHealth: LinkHealth = 'live'): CaptureStatus => ({ phase: 'recording', ...run, linkHealth });
const stopping: CaptureStatus = { phase: 'stopping', ...run, linkHealth: 'live' };
const failed = (code: CaptureFailureCode): CaptureStatus => ({ phase: 'error', reason: 'listening-failed', error: 'gone', code });

/** Reports that go from status to status, and what they have told. */
function begin() {
  const told: (Record<string, unknown> & { name: string })[] = [];
  vi.spyOn(analytics, 'captureMainEvent').mockImplementation((name, properties) => void told.push({ name, ...properties }));
  vi.spyOn(analytics, 'captureMainException').mockImplementation((error, context) => void told.push({ name: String(error), ...context }));
  const reports = new LifecycleReports();
  let current: CaptureStatus = { phase: 'idle' };
  const follow = (...statuses: CaptureStatus[]) => {
    for (const status of statuses) {
      reports.statusChanged(current, status, CIRCUMSTANCES);
      current = status;
    }
  };
  return { reports, told, follow, names: () => told.map(({ name }) => name) };
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  vi.spyOn(console, 'info').mockImplementation(() => {});
  devices.mockReturnValue(LOUDSPEAKERS);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('reports one start and one stop of a run whose first stop fails, with its statistics in between', () => {
  const { reports, told, follow, names } = begin();
  reports.startRequested('sidebar');
  follow({ phase: 'starting' }, recording(), stopping, recording());
  vi.advanceTimersByTime(300_000);
  reports.suspended(true);
  vi.advanceTimersByTime(300_000);
  reports.suspended(false);
  reports.ending('user_stop');
  reports.issueChanged(Issue.LISTENING_ISSUE_CODE_OK, Issue.LISTENING_ISSUE_CODE_TIMED_OUT);
  follow(stopping, { phase: 'idle' });
  reports.startFailed('start_error');
  vi.advanceTimersByTime(300_000);
  expect(names()).toEqual(['listening_started', 'listening_capture_stats', 'listening_stopped']);
  const [start, statistics, stop] = told;
  expect(start).toMatchObject({ trigger_source: 'sidebar', system_output_volume_percent: 46, is_system_output_muted: false });
  expect(statistics).toMatchObject({ run_id: start?.run_id, elapsed_ms: 300_000 });
  expect(stop).toMatchObject({
    run_id: start?.run_id,
    end_reason: 'user_stop',
    sdk_stop_outcome: 'finalize_timed_out',
    duration_ms: 600_000,
    sleep_ms: 300_000,
    pending_segment_count: 3,
  });
});

it.each<[string, CaptureStatus, string[], object]>([
  [
    'while it records',
    recording(),
    ['listening_started', 'ListeningCaptureError: listening capture failure', 'listening_stopped'],
    { end_reason: 'capture_error', sdk_stop_outcome: 'failed' },
  ],
  [
    'before it records',
    { phase: 'starting' },
    ['ListeningCaptureError: listening capture failure', 'listening_start_failed'],
    { reason: 'start_error' },
  ],
])('reports a helper that ends %s', (_, status, expected, last) => {
  const { reports, told, follow, names } = begin();
  reports.startRequested('sidebar');
  follow(status, failed('capture_source_runtime_failed'));
  expect(names()).toEqual(expected);
  expect(told.at(-2)).toMatchObject({
    exit_reason: 'runtime_failed',
    native_exit_code: 88,
    capture_type: 'apm',
    previous_phase: status.phase,
  });
  expect(told.at(-1)).toMatchObject(last);
});

it('says when the service has ended a run, without a word about the helper', () => {
  const { told, follow } = begin();
  follow(recording(), failed('session_closed'));
  expect(told[1]).toEqual({
    name: 'ListeningCaptureError: listening capture terminal upload failure',
    error_origin: 'listening',
    reason: 'listening-failed',
    previous_phase: 'recording',
    code: 'session_closed',
  });
});

it('reports an interruption and its end, but no recovery of a run that is over', () => {
  const { told, follow } = begin();
  follow(recording(), recording('unstable'));
  vi.setSystemTime(11_000);
  follow(recording('offline'), recording(), recording('offline'), { phase: 'idle' });
  const [start, ...events] = told;
  expect(events).toMatchObject([
    { phase: 'interrupted', chat_id: '7', run_id: start?.run_id },
    { phase: 'recovered', interrupted_ms: 10_000, run_id: start?.run_id },
    { phase: 'interrupted' },
    { outage_ms: 10_000 },
  ]);
});

it('counts a run as paused from its start, and forgets the last one’s missing system audio', () => {
  const { reports, told, follow } = begin();
  const end = () => {
    vi.setSystemTime(Date.now() + 5000);
    follow({ phase: 'idle' });
    return told.at(-1);
  };
  reports.paused(true);
  reports.systemAudioDown(true);
  follow(recording());
  expect(end()).toMatchObject({ paused_ms: 5000, active_ms: 0, system_audio_downtime_ms: 5000 });
  reports.paused(false);
  follow({ ...recording(), startedAt: Date.now() } as CaptureStatus);
  expect(end()).toMatchObject({ paused_ms: 0, active_ms: 5000, system_audio_downtime_ms: 0 });
});

it('reports each other default device once, and only while it records', () => {
  const { reports, told, follow } = begin();
  const plug = (uid: string) => {
    devices.mockReturnValue({ ...LOUDSPEAKERS, uid, name: uid });
    reports.defaultDeviceChanged('output');
    reports.defaultDeviceChanged('output');
  };
  plug('headset');
  follow(recording());
  plug('headset');
  plug('television');
  devices.mockReturnValue(null);
  reports.defaultDeviceChanged('output');
  expect(told.slice(1)).toEqual([
    { name: 'default_audio_device_changed', run_id: told[0]?.run_id, direction: 'output', device_name: 'television' },
    { name: 'default_audio_device_changed', run_id: told[0]?.run_id, direction: 'output' },
  ]);
  follow({ phase: 'idle' });
  expect(told.at(-1)).not.toHaveProperty('is_system_output_muted');
});

it('says of a run that began by itself how long ago the user had stopped one', () => {
  const { reports, told, follow } = begin();
  reports.ending('user_stop');
  vi.setSystemTime(91_000);
  reports.startRequested('meeting_auto');
  follow(recording());
  expect(told.at(-1)).toMatchObject({ since_manual_stop_ms: 90_000, meeting_app: 'other' });
  follow({ phase: 'idle' }, recording());
  expect(told.at(-1)).not.toHaveProperty('since_manual_stop_ms');
  reports.signedOut();
  reports.startRequested('meeting_auto');
  follow({ phase: 'idle' }, recording());
  expect(told.at(-1)).not.toHaveProperty('since_manual_stop_ms');
});

it('tells of a minute in which nothing is heard of a meeting', () => {
  const { reports, told, follow } = begin();
  follow(recording());
  reports.meetingDetected('Huddle');
  const stage = { rms: 0, peak: 0, active: true };
  const levels = { micIn: stage, systemIn: stage, micOut: stage, mixOut: stage };
  const reading = {
    framesProcessed: 1,
    tapSamples: null,
    micSamples: null,
    farFailed: false,
    systemTapActive: true,
    muteApplied: null,
    levels,
  };
  for (let each = 0; each < 700; each++) {
    vi.setSystemTime(Date.now() + 100);
    reports.observed(reading, true);
  }
  expect(told.slice(1)).toMatchObject([{ name: 'listening_system_audio_silent', chat_id: 7, silent_ms: 60_000, meeting_app: 'other' }]);
  expect(vi.mocked(console.info).mock.calls.join('\n')).toMatch(
    /meeting detected: Huddle output=not_playing.*system silent: meeting_apps=none other_playing=0/s,
  );
});
