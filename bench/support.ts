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
  /** How long `timeOfFixedWork` took beside it. `most` is then for a computer that needs `REFERENCE_MS` for it. */
  readonly fixedWork?: number;
}

const REFERENCE_MS = 40;

/** Notes one measurement for the table that `npm run bench` prints. */
export function report({ most, ...rest }: Row): void {
  const row = { ...rest, most: most && rest.fixedWork ? (most * rest.fixedWork) / REFERENCE_MS : most };
  const file = environment.ZELU_BENCH_ROWS;
  if (file) appendFileSync(file, `${JSON.stringify(row)}\n`);
  else console.log(row);
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] as number;
}

/**
 * The longest time in which a request to this process could not have been answered, in milliseconds. Of that, only its own
 * work counts, and no wait for a busy machine.
 */
export async function longestWaitWhile(run: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = { time: performance.now(), work: process.cpuUsage() };
  let hasEnded = false;
  const look = () => {
    const { user, system } = process.cpuUsage(last.work);
    longest = Math.max(longest, Math.min(performance.now() - last.time, (user + system) / 1000));
    last = { time: performance.now(), work: process.cpuUsage() };
    if (!hasEnded) setImmediate(look);
  };
  setImmediate(look);
  await run();
  hasEnded = true;
  return longest;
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

/** Draws two thousand lines in a document of their own, where nothing of Zelu counts. */
function drawLines(): void {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const { body } = frame.contentDocument as Document;
  for (let each = 0; each < 2000; each++) {
    const line = body.appendChild(body.ownerDocument.createElement('p'));
    line.innerHTML = `Line <b>${each}</b> of a list that nobody reads`;
  }
  body.getBoundingClientRect();
  frame.remove();
}

/** How long this computer needs for a fixed piece of work in the page, in milliseconds of processor time. */
export async function timeOfFixedWork(page: Page): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 7; round++) times.push(await longestTaskWhile(page, () => page.evaluate(drawLines), 'tdur'));
  return median(times);
}

/** What Chromium records of one kind in the page's thread while something runs in it. */
async function eventsWhile(page: Page, { name, category }: TraceKind, run: () => Promise<unknown>): Promise<TraceEvent[]> {
  // What the measurement's own set-up has left is no part of it.
  await usedMemory(page);
  const session = await page.context().browser()?.newBrowserCDPSession();
  if (!session) throw new Error('Only a page of a browser has tasks.');
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) => {
    for (const event of value as unknown as TraceEvent[]) if (event.name === name || event.name === MARK) events.push(event);
  });
  const traceConfig = { includedCategories: [category, 'blink.user_timing'], excludedCategories: ['*'] };
  await session.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
  // Tells the thread of this page from those of others.
  await page.evaluate((mark) => performance.mark(mark), MARK);
  await run();
  const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.end');
  await complete;
  await session.detach();
  const mark = events.find((event) => event.name === MARK);
  const found = events.filter((event) => event.name === name && event.pid === mark?.pid && event.tid === mark.tid);
  if (found.length === 0) throw new Error(`Chromium recorded no ${name} of the page.`);
  return found;
}

/**
 * The length of the page's longest task while something runs in it, in milliseconds, as Chromium itself records it:
 * with "dur" by the clock, with "tdur" without the time in which other programs had the processor.
 */
export async function longestTaskWhile(page: Page, run: () => Promise<unknown>, time: 'dur' | 'tdur' = 'dur'): Promise<number> {
  const tasks = await eventsWhile(page, TASK, run);
  return tasks.reduce((longest, { [time]: length = 0 }) => Math.max(longest, length / 1000), 0);
}

/** How many elements get their styles anew while something runs in the page, each as often as it does. */
export async function styledElementsWhile(page: Page, run: () => Promise<unknown>): Promise<number> {
  const updates = await eventsWhile(page, STYLES, run);
  return updates.reduce((sum, { args }) => sum + (args.elementCount ?? 0), 0);
}

interface TraceKind {
  readonly name: string;
  readonly category: string;
}

const TASK: TraceKind = { name: 'ThreadControllerImpl::RunTask', category: 'toplevel' };
const STYLES: TraceKind = { name: 'UpdateLayoutTree', category: 'devtools.timeline' };
const MARK = 'zelu-measured-page';

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  /** In microseconds; a task that the end of the recording cut off has none. */
  readonly dur?: number;
  readonly tdur?: number;
  readonly args: { readonly elementCount?: number };
}

/** The processor time that the page's thread uses meanwhile, in seconds. */
export async function workWhile(page: Page, run: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0;
  const before = await read();
  await run();
  const after = await read();
  await session.detach();
  return after - before;
}

/** Sends what is written, and waits for the answer in the page itself: a search for elements from outside would be among the tasks. */
export async function letAnswerArrive(): Promise<void> {
  document.querySelector<HTMLElement>('[aria-label="Send"]')?.click();
  const isRunning = () => document.querySelector('[aria-label="Stop replying"]') !== null;
  for (const expected of [true, false]) while (isRunning() !== expected) await new Promise((resolve) => setTimeout(resolve, 50));
}

/** Scrolls from above to the end of whatever holds the element that is in sight, a picture at a time. Runs in the page. */
export async function scrollThrough(selector: string): Promise<void> {
  let scroller = [...document.querySelectorAll(selector)].find((element) => element.checkVisibility());
  while (scroller && getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement ?? undefined;
  if (!scroller) throw new Error('Nothing scrolls');
  for (let top = 0; top < scroller.scrollHeight; top += 1000) {
    scroller.scrollTop = top;
    await new Promise(requestAnimationFrame);
  }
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

/** Frees what the page no longer needs, and answers the memory that its scripts and elements hold, in bytes. */
export async function usedMemory(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize, embedderHeapUsedSize = 0 } = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  await session.detach();
  return (usedSize ?? 0) + embedderHeapUsedSize;
}
