import type { ChildProcess } from 'node:child_process';

export interface RunningService {
  readonly process: ChildProcess;
  readonly secret: string;
  readonly api: string;
  readonly agent: string;
  stop(): Promise<void>;
}

export function startService(buildDirectory: string, directory: string, secret?: string): Promise<RunningService>;
