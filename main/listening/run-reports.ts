import type { CaptureMuteState, CaptureStatus, SystemAudioUnavailableReason } from '../../common/capture.ts';
import type { MeterReading } from './meter.ts';

/**
 * Where listening tells what health accounting, statistics and reports need of it.
 * None of them has been built yet, so nothing is kept; each will take its functions over.
 */
export const runReports = {
  // Reports of a run
  startRequested(_trigger: string, _meetingOccurrenceId: string | undefined): void {},
  startFailed(_reason: 'mic_permission_denied' | 'start_error'): void {},
  ending(_reason: string): void {},
  /** The service's own numbers. On the way to idle, the status comes first. */
  issueChanged(_previous: number, _next: number): void {},
  statusChanged(_previous: CaptureStatus, _next: CaptureStatus): void {},
  defaultDeviceChanged(_direction: 'input' | 'output'): void {},

  // Statistics of a run
  paused(_paused: boolean): void {},
  systemAudioDown(_down: boolean): void {},
  suspended(_suspended: boolean): void {},
  producerRestarted(): void {},
  sampled(_reading: MeterReading, _expected: CaptureMuteState, _at: number): void {},

  // Health of the capture
  /** Null when it is over. */
  meetingDetected(_appName: string | null): void {},
  inputDevice(_uid: string): void {},
  systemAudioUnavailable(_reason: SystemAudioUnavailableReason): void {},
  systemAudioReady(): void {},
  systemAudioRebuilt(_reason: string): void {},
  observed(_reading: MeterReading, _systemTapActive: boolean): void {},
};
