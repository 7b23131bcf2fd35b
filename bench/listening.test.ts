import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { startButton } from '../tests/support/listening-page.ts';
import { TestSound } from '../tests/support/sound.ts';
import { median, report, usedMemory } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let sound: TestSound;
let page: Page;

beforeAll(async () => {
  sound = await TestSound.start();
  await storeSession(journey.service, journey.home);
  const application = journey.start({ ...sound.env, ZELU_DEV_PAGE: '/?floating=1' });
  page = (await application.bothPages()).main;
  await startButton(page).waitFor();
});
afterAll(() => sound.close());

/** How long the sound system takes until somebody who records hears anything. */
async function firstSamples(): Promise<number> {
  const start = performance.now();
  const recorder = spawn('parec', ['--raw', '--latency-msec=40'], { env: { ...process.env, ...sound.env } });
  await once(recorder.stdout, 'data');
  recorder.kill();
  return performance.now() - start;
}

/** The main process's share of the computer's memory, in kilobytes. */
function mainMemory(): number {
  const status = readFileSync(`/proc/${journey.application.processOf('main.js')}/status`, 'utf8');
  return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]);
}

/** The same button starts listening and opens it. Then its text says how it goes, so it has a name of its own. */
const BUTTONS = { start: '[data-action=status]:not([aria-label])', open: '[data-action=status][aria-label]', stop: '[data-action=stop]' };

/** Presses a button of the control, and answers how long it takes until another one can be pressed there. */
const press = (button: keyof typeof BUTTONS, next: keyof typeof BUTTONS) =>
  page.evaluate(
    async ([button, next]) => {
      const find = (selector: string) =>
        document.querySelector<HTMLElement>(`[data-shell-part=sidebar-listening-control] ${selector}:enabled`);
      const start = performance.now();
      find(button)?.click();
      while (!find(next)) await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [BUTTONS[button], BUTTONS[next]] as const,
  );

it('starts as fast as the sound system lets it', async () => {
  const waits: number[] = [];
  for (let round = 0; round < 5; round++) {
    const own = await firstSamples();
    waits.push((await press('start', 'open')) - own);
    await press('stop', 'start');
  }
  report({ name: 'from the press to "Listening…", less the sound system’s own wait', value: median(waits), unit: 'ms', most: 300 });
});

it('answers pages as fast while somebody speaks', async () => {
  await press('start', 'open');
  await page.evaluate(() => window.zelu?.listening.subscribeTranscript({ subscriptionId: 'bench' }));
  const timeOfRequests = () =>
    page.evaluate(async () => {
      const start = performance.now();
      for (let each = 0; each < 100; each++) await window.zelu?.listening.getCaptureStatus();
      return performance.now() - start;
    });
  const [silent, spoken]: [number[], number[]] = [[], []];
  // Short turns, so that a busy moment of the machine slows both.
  for (let round = 0; round < 6; round++) {
    // What was said before has been recognised by then.
    await sleep(2000);
    for (let each = 0; each < 5; each++) silent.push(await timeOfRequests());
    const speech = sound.say('microphone', 'The meeting is on Friday morning');
    await sleep(1000);
    for (let each = 0; each < 5; each++) spoken.push(await timeOfRequests());
    await speech;
  }
  await press('stop', 'start');
  report({
    name: 'requests from a page while somebody speaks, against silence',
    value: median(spoken) / median(silent),
    unit: 'times',
    most: 1.2,
  });
});

it('holds no more memory the longer it listens, and draws the control only when it changes', async () => {
  await press('start', 'open');
  const changes = await page.evaluateHandle(() => {
    const control = document.querySelector('[data-shell-part=sidebar-listening-control]') as Element;
    const seen = { count: 0 };
    new MutationObserver((records) => (seen.count += records.length)).observe(control, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    });
    return seen;
  });
  const memory = async () => [await usedMemory(page), mainMemory()] as const;
  await sleep(60_000);
  const early = await memory();
  await sleep(120_000);
  const late = await memory();
  const growth = (part: 0 | 1) => late[part] / early[part];
  report({ name: 'memory of the page after three minutes of listening, against after one', value: growth(0), unit: 'times', most: 1.1 });
  report({
    name: 'memory of the main process after three minutes of listening, against after one',
    value: growth(1),
    unit: 'times',
    most: 1.1,
  });
  report({ name: 'changes of the listening control meanwhile', value: (await changes.jsonValue()).count, unit: 'times', most: 0 });
});
