import type { DesktopWindow } from '../../platform/desktop/api.ts';

/** How long the start takes, as the log shows it. */

/** Moments of the start, in milliseconds since 1970. The first is the launcher's own beginning. */
export type StartTimes = Readonly<Record<string, number>>;

const mainEntryStartedAt = performance.now();
let times: Record<string, number> = {};

const elapsedMilliseconds = (from: number, to: number): string => (to - from).toFixed(1);

/** Takes over what the launcher has noted. */
export function noteLaunch(launcherTimes: StartTimes): void {
  times = { ...launcherTimes, ...times };
}

/** Notes a moment on the way to the first painted page. */
export function markStart(moment: string, time = Date.now()): void {
  times[moment] ??= time;
}

/** Writes how long it took to get here. */
export function markStartupPhase(phase: string): void {
  console.info(`[startup-timing] main entry -> ${phase}: ${elapsedMilliseconds(mainEntryStartedAt, performance.now())} ms`);
}

/** Follows the first main window until it shows its page. */
export function markFirstMainWindowCreated(window: Pick<DesktopWindow, 'once'>): void {
  const createdAt = performance.now();
  markStartupPhase('first main window created');
  window.once('show', () => {
    const shownAt = performance.now();
    const sinceCreation = elapsedMilliseconds(createdAt, shownAt);
    console.info(
      `[startup-timing] main entry -> first main window shown: ${elapsedMilliseconds(mainEntryStartedAt, shownAt)} ms; after its creation: ${sinceCreation} ms`,
    );
  });
  window.once('first-paint', () => {
    markStart('first painted page');
    console.info(`[startup-timing] ${describeStart(times)}`);
  });
}

/** All moments in one line, each by its distance from the first. */
export function describeStart(times: StartTimes): string {
  const moments = Object.entries(times).sort(([, one], [, other]) => one - other);
  const [first, begin] = moments.shift() ?? ['', 0];
  return `${first} -> ${moments.map(([moment, time]) => `${moment} ${Math.round(time - begin)}`).join(', ')} ms`;
}
