import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { plainWords } from '../common/plain-words.ts';
import { buildDirectory } from '../scripts/build.mjs';
import { Recogniser } from '../service/recogniser/recogniser.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestSound } from '../tests/support/sound.ts';
import { recognisersOf, SENTENCES, silence, silentEnd, speak } from '../tests/support/speech.ts';
import { until } from '../tests/support/wait.ts';
import { median, report, ticksOf, timeOfFixedWork } from './support.ts';

const BYTES_PER_MS = 32;
/** What the system counts processor time in. */
const TICKS_PER_SECOND = 100;

const journey = prepareJourneys({ withService: true, isContinued: true });
let sound: TestSound;
let page: Page;

beforeAll(async () => {
  sound = await TestSound.start();
  await storeSession(journey.service, journey.home);
  page = await journey.start(sound.env).page();
});
afterAll(() => sound.close());

it('shows a word soon after it was spoken', async () => {
  await page.evaluate(async () => {
    const drafts: { draft: string; time: number }[] = [];
    Object.assign(window, { drafts });
    window.zelu?.listening.onTranscriptEvent(
      (event) => event.type === 'partial' && drafts.push({ draft: event.drafts.primary, time: Date.now() }),
    );
    await window.zelu?.listening.subscribeTranscript({ subscriptionId: 'words' });
    await window.zelu?.listening.start();
  });
  const delays: number[] = [];
  // The first sentence waits until the recogniser is loaded.
  for (const [words, last] of [SENTENCES[0], ...SENTENCES, ...SENTENCES]) {
    const since = Date.now();
    await sound.say('microphone', words);
    const spoken = Date.now() - silentEnd(speak(words));
    const drafts = () => page.evaluate<{ draft: string; time: number }[]>('drafts');
    const isOver = async () => (await drafts()).some(({ draft, time }) => time > spoken && draft === '');
    await until(isOver, 'the end of the sentence');
    const shown = (await drafts()).find(({ draft, time }) => time > since && plainWords(draft).endsWith(last));
    if (shown) delays.push(shown.time - spoken);
  }
  await page.evaluate(() => window.zelu?.listening.stop());
  report({ name: 'from the end of a spoken word to the draft that holds it', value: median(delays.slice(1)), unit: 'ms', most: 700 });
});

it.each([
  ['what is said now', 'now', 10.4],
  ['an old recording', 'later', 4.5],
] as const)('needs little of the processor for %s, and no more memory the longer it lasts', async (name, urgency, most) => {
  const minute = Buffer.concat(SENTENCES.flatMap(([words]) => [speak(words), silence(700)]));
  const hearing = new Recogniser({ program: join(buildDirectory, 'recogniser.js') }).open(1, { urgency });
  await hearing.hear(silence(1000));
  const recogniser = recognisersOf().at(-1) as number;
  const memory = () => Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${recogniser}/status`, 'utf8'))?.[1]);
  const hearMinute = async () => {
    for (let heard = 0; heard < 60_000 * BYTES_PER_MS; heard += minute.length) {
      for (let at = 0; at < minute.length; at += 240 * BYTES_PER_MS) await hearing.hear(minute.subarray(at, at + 240 * BYTES_PER_MS));
    }
  };
  await hearMinute();
  const [loaded, early, fixedWork] = [ticksOf([recogniser]), memory(), await timeOfFixedWork(page)];
  const minutes = 5;
  for (let each = 0; each < minutes; each++) await hearMinute();
  const used = (ticksOf([recogniser]) - loaded) / TICKS_PER_SECOND / minutes;
  const growth = memory() / early;
  hearing.close();
  report({ name: `processor time for a minute of ${name}`, value: used, unit: 's', most, fixedWork });
  report({ name: `memory of the recogniser after six minutes of ${name}, against one`, value: growth, unit: 'times', most: 1.1 });
});
