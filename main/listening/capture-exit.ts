import type { CaptureFailureCode } from '../../common/capture.ts';

/** What ended the capture helper, in the words of reports. */
export interface CaptureExitContext {
  readonly exitReason: string;
  readonly exitOrigin: string;
  readonly exitActor: string;
  /** Null when the helper didn't end by itself. */
  readonly nativeExitCode: number | null;
}

type Exit = readonly [nativeExitCode: number | null, exitReason: string, exitOrigin: string, exitActor: string];

const EXITS: { readonly [Code in CaptureFailureCode]?: Exit } = {
  capture_source_stdin_closed: [0, 'stdin_closed', 'stdin_pipe', 'zelu_parent_process'],
  capture_source_start_failed: [1, 'start_failed', 'audio_backend', 'native_audio_backend'],
  capture_source_parent_gone: [81, 'parent_gone', 'parent_guard', 'zelu_parent_process'],
  capture_source_executable_changed: [82, 'executable_changed', 'executable_watch', 'unknown_external_process'],
  capture_source_interrupted: [83, 'interrupted', 'signal_handler', 'unknown_signal_sender'],
  capture_source_terminated: [84, 'terminated', 'signal_handler', 'unknown_signal_sender'],
  capture_source_output_closed: [85, 'output_closed', 'stdout_pipe', 'zelu_parent_process'],
  capture_source_guard_failed: [86, 'guard_failed', 'lifecycle_guard', 'operating_system'],
  capture_source_stdin_failed: [87, 'stdin_failed', 'stdin_pipe', 'operating_system'],
  capture_source_runtime_failed: [88, 'runtime_failed', 'audio_backend', 'native_audio_backend'],
  capture_source_system_audio_changed: [89, 'system_audio_changed', 'system_audio_graph', 'operating_system'],
  capture_source_system_audio_unavailable: [90, 'system_audio_unavailable', 'system_audio_graph', 'operating_system'],
  capture_source_permission_denied: [null, 'permission_denied', 'audio_permission', 'operating_system'],
  capture_source_spawn_failed: [null, 'spawn_failed', 'process_spawn', 'operating_system'],
  capture_source_system_audio_stalled: [null, 'system_audio_stalled', 'system_audio_tap', 'operating_system'],
  capture_source_signaled: [null, 'signaled', 'signal_handler', 'unknown_signal_sender'],
  capture_source_failed: [null, 'unknown', 'unknown', 'unknown'],
};

/** Answers null for a failure that has nothing to do with the helper. */
export function captureSourceExitContext(code: CaptureFailureCode): CaptureExitContext | null {
  const exit = EXITS[code];
  if (!exit) return null;
  const [nativeExitCode, exitReason, exitOrigin, exitActor] = exit;
  return { exitReason, exitOrigin, exitActor, nativeExitCode };
}
