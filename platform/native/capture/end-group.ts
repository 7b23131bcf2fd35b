import type { ChildProcess } from 'node:child_process';

/** Ends a program that was started as the first of its own process group, and whatever it has started. */
export function endGroup({ pid }: ChildProcess): void {
  try {
    if (pid !== undefined) process.kill(-pid, 'SIGKILL');
  } catch {
    // They have all ended.
  }
}
