import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  activeInputDevice,
  type CaptureDiagnostics,
  type CaptureMuteState,
  type CaptureStatus,
  captureMuteSnapshot,
  idleCaptureDiagnostics,
  unmutedCaptureState,
} from '../../common/capture.ts';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { followLostSound } from './notices.ts';

const recording: CaptureStatus = { phase: 'recording', chatId: 1, startedAt: 0, pendingUploads: 0, linkHealth: 'live' };
const failed = (code: 'capture_source_runtime_failed' | 'unknown'): CaptureStatus => ({ phase: 'error', reason: '', error: '', code });

let status: CaptureStatus;
let change: (status: CaptureStatus) => void;
let diagnose: (diagnostics: CaptureDiagnostics) => void;
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  setupI18n([], { language: 'en' });
  told = [];
  status = recording;
  const supervisor = {
    getCaptureStatus: () => status,
    onCaptureStatusChanged(listener: typeof change) {
      change = (next) => {
        status = next;
        listener(next);
      };
      return () => {};
    },
    onCaptureDiagnosticsChanged(listener: typeof diagnose) {
      diagnose = listener;
      return () => {};
    },
  };
  followLostSound(supervisor, ({ body }) => told.push(body));
});
afterEach(() => vi.useRealTimers());

it('says why a recording broke off, and is silent about a start that failed', () => {
  change(failed('capture_source_runtime_failed'));
  change({ phase: 'starting' });
  change(failed('capture_source_runtime_failed'));
  change(recording);
  change(failed('unknown'));
  expect(told).toEqual([expect.stringContaining('no longer gets any sound'), expect.stringContaining('can’t be saved')]);
});

function hear(uid: string, mute: Partial<CaptureMuteState> = {}, microphone = true): void {
  const state = { ...unmutedCaptureState, ...mute };
  const diagnostics = {
    activeInputDevice: activeInputDevice(uid, uid, null),
    mute: captureMuteSnapshot(state, { microphone, systemAudio: true }),
  };
  diagnose({ ...idleCaptureDiagnostics, ...diagnostics });
}

it('tells once that the microphone is gone, unless it is back at once or nobody wants it', () => {
  const after = (ms: number) => vi.advanceTimersByTime(ms);
  hear('');
  after(1900);
  hear('headset');
  after(5000);
  hear('', { microphone: true });
  hear('', {}, false);
  after(5000);
  expect(told).toEqual([]);
  hear('');
  after(1000);
  hear('');
  after(5000);
  hear('');
  after(5000);
  expect(told).toHaveLength(1);
  hear('headset');
  change({ phase: 'starting' });
  hear('');
  after(5000);
  expect(told).toHaveLength(1);
  change(recording);
  hear('');
  after(5000);
  expect(told).toHaveLength(2);
});
