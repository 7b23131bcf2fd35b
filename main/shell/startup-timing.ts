import type { DesktopWindow } from '../../platform/desktop/api.ts';

/** How long the start takes, as the log shows it. Time runs from the loading of the main process's code. */

const mainEntryStartedAt = performance.now();

const elapsedMilliseconds = (from: number, to: number): string => (to - from).toFixed(1);

/** Writes how long it took to get here. */
export function markStartupPhase(phase: string): void {
  console.info(`[startup-timing] main entry -> ${phase}: ${elapsedMilliseconds(mainEntryStartedAt, performance.now())} ms`);
}

/** Follows the first main window until it shows. */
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
}
