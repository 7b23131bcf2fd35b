import type { ChildProcess } from 'node:child_process';

export interface RunningService {
  readonly process: ChildProcess;
  readonly secret: string;
  /** Resolves with how the process has ended: a signal or a code. */
  readonly ended: Promise<string>;
  readonly api: string;
  readonly agent: string;
  stop(): Promise<void>;
}

export function startService(
  buildDirectory: string,
  directory: string,
  secret?: string,
  sockets?: { close(): void }[],
  signal?: AbortSignal,
): Promise<RunningService>;
