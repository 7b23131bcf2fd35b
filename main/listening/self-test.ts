import type { CaptureSelfTestResult } from '../../common/capture-self-test.ts';
import { architecture, platform } from '../../platform/desktop/system.ts';
import { startDiagnosticCapture } from '../native/capture.ts';
import { nativeCaptureAvailable, resolveCaptureHelperPath } from './capture-helper.ts';

const MEASURE_WINDOW_MS = 2000;
const FIRST_BYTE_BUDGET_MS = 10_500;
const EXPECTED_BYTES_PER_SECOND = 32_000;
const PCM_RATE_TOLERANCE = 0.1;
const MIN_METER_LINES = 10;

interface Measurement {
  readonly firstByteMs: number | null;
  readonly bytes: number;
  readonly streamedMs: number;
  readonly meterLines: number;
  readonly hasTap: boolean;
  /** The latest one. */
  readonly errorCode: string | null;
  readonly log: readonly string[];
}

export interface CaptureSelfTestOptions {
  readonly helperPath?: string | null;
  readonly startCapture?: typeof startDiagnosticCapture;
}

/** Records for two seconds, and tells what of that works. */
export async function runCaptureSelfTest({
  helperPath = nativeCaptureAvailable() ? resolveCaptureHelperPath() : null,
  startCapture = startDiagnosticCapture,
}: CaptureSelfTestOptions = {}): Promise<CaptureSelfTestResult> {
  const ranAt = Date.now();
  const about = { ranAt, platformArch: `${platform()}-${architecture()}`, binaryPath: helperPath };
  if (helperPath === null) {
    const gate = { id: 'helper-resolved', label: 'native helper binary resolved', pass: false } as const;
    const gates = [{ ...gate, detail: 'capture-helper is not next to native-backend' }];
    return { ...about, durationMs: 0, mode: 'none', passed: false, gates, helperLog: [] };
  }
  const measured = await measureSession(helperPath, startCapture);
  const gates = grade(helperPath, measured);
  return {
    ...about,
    durationMs: Date.now() - ranAt,
    mode: 'apm',
    passed: gates.every(({ pass }) => pass),
    gates,
    helperLog: measured.log,
  };
}

/** Ends two seconds after the first samples, or when none have come for too long. */
function measureSession(helperPath: string, startCapture: typeof startDiagnosticCapture): Promise<Measurement> {
  return new Promise((resolve) => {
    const begunAt = Date.now();
    const log: string[] = [];
    let firstByteMs: number | null = null;
    let bytes = 0;
    let meterLines = 0;
    let hasTap = false;
    let errorCode: string | null = null;
    const finish = () => {
      capture.stop();
      const streamedMs = firstByteMs === null ? 0 : Date.now() - begunAt - firstByteMs;
      resolve({ firstByteMs, bytes, streamedMs, meterLines, hasTap, errorCode, log });
    };
    let end = setTimeout(finish, FIRST_BYTE_BUDGET_MS);
    const capture = startCapture(helperPath, { microphone: true, systemAudio: true }, (event) => {
      if (event.kind === 'pcm') {
        if (firstByteMs === null) {
          firstByteMs = Date.now() - begunAt;
          clearTimeout(end);
          end = setTimeout(finish, MEASURE_WINDOW_MS);
        }
        bytes += event.pcm.length;
      } else if (event.kind === 'meter') {
        meterLines++;
        hasTap ||= tellsTap(event.meterJson);
      } else if (event.kind === 'error') {
        errorCode = event.code;
        log.push(event.code);
      } else if (event.kind === 'state') log.push(event.state);
    });
  });
}

/** Also of a line that lacks everything else. */
function tellsTap(meterJson: string): boolean {
  try {
    return JSON.parse(meterJson)?.tap === 1;
  } catch {
    return false;
  }
}

function grade(helperPath: string, measured: Measurement): CaptureSelfTestResult['gates'] {
  const { firstByteMs, bytes, streamedMs, meterLines, hasTap, errorCode } = measured;
  const bytesPerSecond = streamedMs > 0 ? Math.round((bytes / streamedMs) * 1000) : 0;
  const hasPcm = firstByteMs !== null;
  return [
    { id: 'helper-resolved', label: 'native helper binary resolved', pass: true, detail: helperPath },
    {
      id: 'helper-streams',
      label: 'PCM within startup budget',
      pass: hasPcm,
      detail: hasPcm ? `${firstByteMs} ms` : (errorCode ?? `no PCM within ${FIRST_BYTE_BUDGET_MS} ms`),
    },
    {
      id: 'pcm-rate',
      label: `≈ ${EXPECTED_BYTES_PER_SECOND} B/s (16 kHz mono s16le)`,
      pass: hasPcm && Math.abs(bytesPerSecond - EXPECTED_BYTES_PER_SECOND) <= EXPECTED_BYTES_PER_SECOND * PCM_RATE_TOLERANCE,
      detail: `${bytesPerSecond} B/s over ${streamedMs} ms`,
    },
    {
      id: 'meter-cadence',
      label: 'METER diagnostics at ~10 Hz',
      pass: meterLines >= MIN_METER_LINES,
      detail: `${meterLines} METER line(s) in ${MEASURE_WINDOW_MS} ms`,
    },
    {
      id: 'loopback-active',
      label: 'system-audio tap/loopback live',
      pass: hasTap,
      detail: hasTap ? 'tap=1' : 'system audio did not report active',
    },
    { id: 'clean-exit', label: 'session stop settles', pass: errorCode === null, detail: errorCode ?? 'stopped' },
  ];
}
