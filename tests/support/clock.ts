import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';

/**
 * Lets the time of a page jump: answers what makes that many milliseconds pass at once.
 * Timers that the page has set before keep to the real time, as does everything between two jumps.
 */
export async function takeClock(page: Page): Promise<(milliseconds: number) => Promise<void>> {
  await page.evaluate(() => {
    const { setTimeout, clearTimeout } = window;
    const now = performance.now.bind(performance);
    const waiting = new Map<number, { at: number; run: () => void }>();
    let ahead = 0;
    performance.now = () => now() + ahead;
    const start = (callback: (...values: unknown[]) => void, delay = 0, ...values: unknown[]) => {
      const run = () => {
        stop(timer);
        callback(...values);
      };
      const timer = setTimeout(run, delay);
      waiting.set(timer, { at: performance.now() + delay, run });
      return timer;
    };
    const stop = (timer: number) => {
      waiting.delete(timer);
      clearTimeout(timer);
    };
    const jump = (milliseconds: number) => {
      ahead += milliseconds;
      const due = [...waiting.values()].filter(({ at }) => at <= performance.now());
      for (const { run } of due.sort((a, b) => a.at - b.at)) run();
    };
    Object.assign(window, { setTimeout: start, clearTimeout: stop, jump });
  });
  return (milliseconds) => page.evaluate((time) => (window as unknown as { jump(time: number): void }).jump(time), milliseconds);
}

/** Lets a page whose service is away fail so often that it tries again by itself only every few seconds. */
export async function tireRetries(pass: (milliseconds: number) => Promise<void>): Promise<void> {
  for (const seconds of [1, 2, 4, 8]) {
    await pass(seconds * 1000);
    // The attempt that this causes takes its moment.
    await sleep(200);
  }
}
