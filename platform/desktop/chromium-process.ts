import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { APPLICATION_HOST, DRAWING_HOST, PDF_HOST, PREVIEW_HOST } from '../../common/addresses.ts';
import { commonSwitches, graphicsSwitches, logSwitches } from './chromium-switches.ts';
import { programEnvironment } from './program-environment.ts';

/** What Chromium must know when it starts. */
export interface ChromiumStart {
  readonly executable: string;
  /** The user-data directory of the application; Chromium keeps its profile below it. */
  readonly directory: string;
  readonly pagePort: number;
  /** Physical pixels for each of the pages' own; Chromium's own guess without it. */
  readonly scale: number | undefined;
  readonly switches: readonly string[];
  /** Where Chromium writes its own log; nowhere without it. */
  readonly logFile: string | undefined;
}

export interface ProcessEnd {
  readonly code: number | null;
  readonly signal: NodeJS.Signals | null;
}

/** A running Chromium, whichever process has started it. */
export interface ChromiumProcess {
  readonly pid: number | undefined;
  /** The two pipes of DevTools. */
  readonly output: Writable;
  readonly input: Readable;
  readonly errors: Readable;
  /** Fails when it could not be started. */
  readonly ended: Promise<ProcessEnd>;
}

export const profileOf = (directory: string) => join(directory, 'Chromium');
export const crashDumpsOf = (directory: string) => join(directory, 'Crashes');

export function chromiumSwitches({ directory, pagePort, scale, switches }: ChromiumStart): string[] {
  const hostRules = [APPLICATION_HOST, PREVIEW_HOST, DRAWING_HOST, PDF_HOST].map((host) => `MAP ${host}:80 127.0.0.1:${pagePort}`);
  return [
    ...commonSwitches(profileOf(directory), hostRules),
    '--class=Zelu',
    ...graphicsSwitches(),
    ...(process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    ...(scale ? [`--force-device-scale-factor=${scale}`] : []),
    ...switches,
  ];
}

/** Starts a Chromium that shows nothing until it is asked for a window. Its standard error and the two pipes of DevTools are open. */
export function spawnChromium(start: ChromiumStart): ChildProcess {
  // Only this one has the log: a Chromium that hands an address over to it would begin the file anew.
  const words = ['--remote-debugging-pipe', ...logSwitches(start.logFile), ...chromiumSwitches(start), '--no-startup-window'];
  // A process group of its own: a Ctrl+C in the terminal is for the main process, which then closes the windows in order.
  return spawn(start.executable, words, {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    detached: true,
    env: { ...programEnvironment(), BREAKPAD_DUMP_LOCATION: crashDumpsOf(start.directory) },
  });
}

/** The end of a program that this process has started. */
export const endOf = (child: ChildProcess): Promise<ProcessEnd> =>
  new Promise((resolve, reject) => {
    child.once('error', reject);
    child.once('exit', (code, signal) => resolve({ code, signal }));
  });

/** Ends a Chromium that has nothing to save. Its whole group: its other processes would go on writing into the profile for a moment. */
export function killChromium(pid: number | undefined): void {
  try {
    if (pid !== undefined) process.kill(-pid, 'SIGKILL');
  } catch {} // It has ended, or this system knows no groups.
}
