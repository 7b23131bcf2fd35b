import { readdirSync, readFileSync } from 'node:fs';
import type { ProcessMetric } from './api.ts';

const TICKS_PER_SECOND = 100;

interface Reading {
  readonly time: number;
  /** How often each process has woken up so far. */
  readonly wakeups: ReadonlyMap<string, number>;
}

/** What some processes and all that they have started use, as the system's process files tell it. Without such files, nothing is known. */
export class ProcessMetrics {
  #last: Reading = { time: 0, wakeups: new Map() };

  /** Wake-ups are counted since the last reading; the first one knows none. */
  read(roots: readonly number[]): readonly ProcessMetric[] {
    const time = performance.now();
    const { time: lastTime, wakeups: before } = this.#last;
    const seconds = lastTime === 0 ? Infinity : (time - lastTime) / 1000;
    const wakeups = new Map<string, number>();
    const metrics = withDescendants(roots).flatMap((pid) => {
      const stat = readStat(pid);
      const status = read(`/proc/${pid}/status`);
      if (!stat || !status) return [];
      const creationTime = Number(stat[19]);
      const key = `${pid}:${creationTime}`;
      const count = wakeupsOf(pid);
      wakeups.set(key, count);
      return {
        pid,
        creationTime,
        cumulativeCpuSeconds: (Number(stat[11]) + Number(stat[12])) / TICKS_PER_SECOND,
        idleWakeupsPerSecond: Math.max(0, count - (before.get(key) ?? 0)) / seconds,
        workingSetKib: numberIn(status, 'VmRSS'),
        peakWorkingSetKib: numberIn(status, 'VmHWM'),
      };
    });
    this.#last = { time, wakeups };
    return metrics;
  }
}

function read(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined; // The process has just ended.
  }
}

function list(path: string): readonly string[] {
  try {
    return readdirSync(path);
  } catch {
    return [];
  }
}

/** The process's state and what follows it. Before that stands the name of the program, which may have any letters. */
const readStat = (pid: number) =>
  read(`/proc/${pid}/stat`)
    ?.replace(/^.*\) /s, '')
    .split(' ');

const numberIn = (status: string, name: string) => Number(new RegExp(`^${name}:\\s+(\\d+)`, 'm').exec(status)?.[1] ?? 0);

/** Each thread wakes up for itself. */
const wakeupsOf = (pid: number) =>
  list(`/proc/${pid}/task`).reduce(
    (sum, thread) => sum + numberIn(read(`/proc/${pid}/task/${thread}/status`) ?? '', 'voluntary_ctxt_switches'),
    0,
  );

function withDescendants(roots: readonly number[]): readonly number[] {
  const children = new Map<number, number[]>();
  for (const pid of list('/proc').map(Number)) {
    const parent = pid > 0 ? Number(readStat(pid)?.[1]) : 0;
    if (parent) children.set(parent, [...(children.get(parent) ?? []), pid]);
  }
  const found = new Set<number>();
  const add = (pid: number) => {
    if (found.has(pid)) return;
    found.add(pid);
    children.get(pid)?.forEach(add);
  };
  roots.forEach(add);
  return [...found];
}
