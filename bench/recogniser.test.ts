import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { buildDirectory } from '../scripts/build.mjs';
import { Recogniser } from '../service/recogniser/recogniser.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestSound } from '../tests/support/sound.ts';
import { recognisersOf, SENTENCES, silence, silentEnd, speak } from '../tests/support/speech.ts';
import { until } from '../tests/support/wait.ts';
import { median, report } from './support.ts';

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
    const shown = (await drafts()).find(({ draft, time }) => time > since && draft.endsWith(last));
    if (shown) delays.push(shown.time - spoken);
  }
  await page.evaluate(() => window.zelu?.listening.stop());
  report({ name: 'from the end of a spoken word to the draft that holds it', value: median(delays.slice(1)), unit: 'ms', most: 1000 });
});

it('needs little of the processor, and no more memory the longer it listens', async () => {
  const minute = Buffer.concat(SENTENCES.flatMap(([words]) => [speak(words), silence(700)]));
  const hearing = new Recogniser({ program: join(buildDirectory, 'recogniser.js') }).open(1);
  await hearing.hear(silence(1000));
  const [recogniser] = recognisersOf();
  const processorSeconds = () => {
    const [, user, system] = /\) (?:\S+ ){11}(\d+) (\d+)/.exec(readFileSync(`/proc/${recogniser}/stat`, 'utf8')) ?? [];
    return (Number(user) + Number(system)) / TICKS_PER_SECOND;
  };
  const memory = () => Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${recogniser}/status`, 'utf8'))?.[1]);
  const hearMinute = async () => {
    for (let heard = 0; heard < 60_000 * BYTES_PER_MS; heard += minute.length) {
      for (let at = 0; at < minute.length; at += 240 * BYTES_PER_MS) await hearing.hear(minute.subarray(at, at + 240 * BYTES_PER_MS));
    }
  };
  const loaded = processorSeconds();
  await hearMinute();
  const [used, early] = [processorSeconds() - loaded, memory()];
  for (let each = 1; each < 5; each++) await hearMinute();
  const growth = memory() / early;
  hearing.close();
  report({ name: 'processor time for a minute of speech', value: used, unit: 's', most: 36 });
  report({ name: 'memory of the recogniser after five minutes of speech, against one', value: growth, unit: 'times', most: 1.1 });
});
