import { appendFileSync, readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { environment } from '../platform/environment.mjs';

export interface Row {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  /** The value must not be above `most`, or not be below `least`. */
  readonly most?: number;
  readonly least?: number;
}

/** Notes one measurement for the table that `npm run bench` prints. */
export function report(row: Row): void {
  const file = environment.ZELU_BENCH_ROWS;
  if (file) appendFileSync(file, `${JSON.stringify(row)}\n`);
  else console.log(row);
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] as number;
}

/** The processor time of some processes so far, in ticks. */
export const ticksOf = (pids: readonly number[]) =>
  pids.reduce((sum, pid) => {
    const [, , , , , , , , , , , user, system] = readFileSync(`/proc/${pid}/stat`, 'utf8')
      .replace(/^.*\) /, '')
      .split(' ');
    return sum + Number(user) + Number(system);
  }, 0);

/** A process with all that it has started, and so on. */
export function processTree(root: number): number[] {
  const parents = readdirSync('/proc').flatMap((name) => {
    try {
      const [, parent] = readFileSync(`/proc/${Number(name)}/stat`, 'utf8')
        .replace(/^.*\) /, '')
        .split(' ');
      return [[Number(name), Number(parent)] as const];
    } catch {
      return []; // Something else, or a process that has just ended.
    }
  });
  const withChildren = (pid: number): number[] => [
    pid,
    ...parents.flatMap(([child, parent]) => (parent === pid ? withChildren(child) : [])),
  ];
  return withChildren(root);
}

/** How often per second the operation runs, over about `duration` milliseconds after a short warm-up. */
export async function perSecond(operation: () => unknown, duration = 1000): Promise<number> {
  const run = async (length: number) => {
    const start = performance.now();
    let count = 0;
    while (performance.now() - start < length) {
      for (let each = 0; each < 20; each++) await operation();
      count += 20;
    }
    return (count * 1000) / (performance.now() - start);
  };
  await run(duration / 5);
  return run(duration);
}

/** The length of the page's longest task while something runs in it, in milliseconds. */
export async function longestTaskWhile(page: Page, run: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const channel = new MessageChannel();
    let longest = 0;
    let last = performance.now();
    // Each message waits for the task before it, so the gaps between them are the tasks.
    channel.port1.onmessage = () => {
      longest = Math.max(longest, performance.now() - last);
      last = performance.now();
      channel.port2.postMessage(0);
    };
    channel.port2.postMessage(0);
    const end = () => {
      channel.port1.close();
      return longest;
    };
    Object.assign(window, { endTaskWatch: end });
  });
  await run();
  return page.evaluate(() => (window as unknown as { endTaskWatch(): number }).endTaskWatch());
}

/** Sends what is written, and waits for the answer in the page itself: a search for elements from outside would be among the tasks. */
export async function letAnswerArrive(): Promise<void> {
  document.querySelector<HTMLElement>('[aria-label="Send"]')?.click();
  const isRunning = () => document.querySelector('[aria-label="Stop replying"]') !== null;
  for (const expected of [true, false]) while (isRunning() !== expected) await new Promise((resolve) => setTimeout(resolve, 50));
}

/** Scrolls through a chat from `storeLongChat` until the page has all its messages. */
export async function showWholeChat(page: Page): Promise<void> {
  const feed = page.locator('[data-chat-feed]');
  const first = page.getByText('Message 1.', { exact: true });
  while ((await first.count()) === 0) {
    // Up, and a little down again, as only a movement asks for more.
    await feed.evaluate((element) => element.scrollBy(0, element.scrollTop > 0 ? -element.scrollHeight : 50));
    await page.waitForTimeout(20);
  }
}

/** Clicks an element and answers the length of the page's longest task in the next half second, in milliseconds. */
export function longestTask(page: Page, selector: string): Promise<number> {
  const clickAndWait = async (selector: string) => {
    document.querySelector<HTMLElement>(selector)?.click();
    await new Promise((resolve) => setTimeout(resolve, 500));
  };
  return longestTaskWhile(page, () => page.evaluate(clickAndWait, selector));
}

/** The memory that the page's scripts and elements hold, in bytes. */
export async function usedMemory(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize, embedderHeapUsedSize = 0 } = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  await session.detach();
  return (usedSize ?? 0) + embedderHeapUsedSize;
}
