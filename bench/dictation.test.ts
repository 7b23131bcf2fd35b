import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { buildDirectory } from '../scripts/build.mjs';
import { Recogniser } from '../service/recogniser/recogniser.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestSound } from '../tests/support/sound.ts';
import { SENTENCES, silence, speak } from '../tests/support/speech.ts';
import { storeLongChat } from '../tests/support/stored-chats.ts';
import { until } from '../tests/support/wait.ts';
import { median, report, showWholeChat } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let sound: TestSound;
let page: Page;

beforeAll(async () => {
  sound = await TestSound.start();
  await storeSession(journey.service, journey.home);
  await storeLongChat(journey, 'Long', 1000);
  page = await journey.start(sound.env).page();
  await page.locator('[data-chat-session-id]').first().click();
  await showWholeChat(page);
  await page.evaluate(followDraft);
  // The recogniser loads with the first dictation.
  await start();
  await sound.say('microphone', SENTENCES[0][0]);
  await until(async () => (await drafts()).length > 0, 'the first words');
  await finish();
});
afterAll(() => sound.close());

interface Draft {
  readonly text: string;
  readonly time: number;
}

/** The level is told for so many milliseconds at once. */
const LEVEL_MS = 120;

/** Notes in the page when each draft was drawn, and when the microphone last heard somebody. */
function followDraft(): void {
  const drafts: Draft[] = [];
  Object.assign(window, { drafts, heardAt: 0 });
  window.zelu?.dictation.onLevel((peak) => peak > 0.02 && Object.assign(window, { heardAt: Date.now() }));
  const look = () => {
    const text = document.querySelector('textarea')?.value ?? '';
    if (text !== (drafts.at(-1)?.text ?? '')) drafts.push({ text, time: Date.now() });
    requestAnimationFrame(look);
  };
  look();
}

const drafts = () => page.evaluate<Draft[]>('drafts');

async function start(): Promise<void> {
  await page.getByRole('textbox', { name: /Zelu/ }).fill('');
  await page.getByRole('button', { name: 'Dictate' }).click();
  await page.locator('[aria-label="Finish dictation"]:enabled').waitFor();
}

async function finish(): Promise<void> {
  await page.getByRole('button', { name: 'Finish dictation' }).click();
  await page.getByRole('button', { name: 'Dictate' }).waitFor();
}

it('writes a word soon after it was spoken', async () => {
  const delays: number[] = [];
  await start();
  for (const [words, last] of [...SENTENCES, ...SENTENCES]) {
    const since = Date.now();
    await sound.say('microphone', words);
    const spoken = (await page.evaluate<number>('heardAt')) - LEVEL_MS;
    const holds = ({ text, time }: Draft) => time > since && text.toLowerCase().endsWith(last);
    // Some are misheard.
    await until(async () => (await drafts()).some(holds), 'the word', 3000).catch(() => {});
    const written = (await drafts()).find(holds);
    if (written) delays.push(written.time - spoken);
  }
  await finish();
  report({ name: 'from the end of a spoken word to the dictated draft', value: median(delays), unit: 'ms', most: 1000 });
});

it('has the final text soon after ten seconds of speech', async () => {
  const times: number[] = [];
  const speech = `${SENTENCES.map(([words]) => words).join('. ')}.`;
  for (let each = 0; each < 3; each++) {
    await start();
    await sound.say('microphone', speech);
    const pressed = Date.now();
    await finish();
    times.push(Date.now() - pressed);
  }
  report({ name: 'from the check mark to the final text', value: median(times), unit: 'ms', most: 1500 });
});

/** How many elements of messages were drawn anew meanwhile: each then has other properties. */
async function countDrawnMessages(run: () => Promise<void>): Promise<number> {
  await page.evaluate(() => {
    const properties = () =>
      [...document.querySelectorAll('[data-chat-turn]')].map((turn) => {
        const key = Object.keys(turn).find((name) => name.startsWith('__reactProps'));
        return (turn as unknown as Record<string, unknown>)[key ?? ''];
      });
    const before = properties();
    if (before.length === 0 || before.includes(undefined)) throw new Error('There are no messages to follow');
    Object.assign(window, { countDrawn: () => properties().filter((now, index) => now !== before[index]).length });
  });
  await run();
  return page.evaluate('countDrawn()');
}

/** Presses a button, and waits for the next one in the page itself: a search for it from outside would be among the tasks. */
async function press([button, next]: readonly string[]): Promise<void> {
  const find = (name = '') => document.querySelector<HTMLElement>(`[aria-label="${name}"]:enabled`);
  find(button)?.click();
  while (!find(next)) await new Promise((resolve) => setTimeout(resolve, 50));
}

it('lets a long chat rest while the user dictates into it', async () => {
  // The browser notes tasks of 50 ms and more by itself. To watch all tasks for so long would itself cost some.
  await page.evaluate(() => {
    const tasks: number[] = [];
    Object.assign(window, { tasks });
    new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe({ type: 'longtask' });
  });
  const drawn = await countDrawnMessages(async () => {
    await page.evaluate(press, ['Dictate', 'Finish dictation']);
    await sound.say('microphone', SENTENCES[0][0]);
    await page.evaluate(press, ['Finish dictation', 'Dictate']);
  });
  const longest = Math.max(0, ...(await page.evaluate<number[]>('tasks')));
  report({ name: 'dictating into a chat of 1,000 messages, longest task over 50 ms', value: longest, unit: 'ms', most: 50 });
  report({ name: 'messages that are drawn again while dictating', value: drawn, unit: '', most: 0 });
});

it('hears with a large dictionary in little more time than with none', async () => {
  const syllables = ['ba', 'do', 'fi', 'gu', 'ke', 'la', 'mo', 'ni', 'ru', 'te'];
  const terms = Array.from({ length: 5000 }, (_, number) => {
    const [first = '', ...others] = [...String(10_000 + number)].map((digit) => syllables[Number(digit)]);
    return [first.toUpperCase(), ...others].join('');
  });
  const speech = Buffer.concat(SENTENCES.flatMap(([words]) => [speak(words), silence(700)]));
  const program = join(buildDirectory, 'recogniser.js');
  const timeWith = async (known: string[]) => {
    const hearing = new Recogniser({ program, dictionary: { terms: () => known, onChange: () => () => {} } }).open(1);
    await hearing.hear(silence(1000));
    const begun = performance.now();
    await hearing.hear(speech);
    hearing.close();
    return performance.now() - begun;
  };
  const ratios: number[] = [];
  for (let each = 0; each < 5; each++) ratios.push((await timeWith(terms)) / (await timeWith([])));
  report({ name: 'hearing with 5,000 terms, against none', value: median(ratios), unit: 'times', most: 2 });
});
