import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import type { Speech } from '../service/listening/transcripts.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestSound } from '../tests/support/sound.ts';
import { longestTaskWhile, report } from './support.ts';

/** The listening page after three hours of talk. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const PARAGRAPHS = 3000;
const CAPTURES = 500;
let sound: TestSound;
let page: Page;

const WORDS = 'we looked at the budget again and most people think that the workshop needs another room before summer begins'.split(' ');
const sentence = (length: number) => Array.from({ length }, (_, word) => WORDS[word % WORDS.length]).join(' ');
const speech = (index: number): Speech => ({
  words: sentence(4 + ((index * 37) % 60)),
  startMs: index * 3600,
  endMs: index * 3600 + 3000,
  source: index % 2 ? 'microphone' : 'systemAudio',
});
const say = (utterances: readonly Speech[]) => journey.service.control('utterances', { account: 1, utterances });

beforeAll(async () => {
  sound = await TestSound.start();
  await storeSession(journey.service, journey.home);
  page = await journey.start(sound.env).page();
  await page.getByRole('button', { name: 'Start listening' }).click();
  await page.getByRole('region', { name: 'Listening workspace' }).waitFor();
  await page.evaluate(async (count) => {
    const chatId = String((await window.zelu?.listening.getState())?.session?.chat_id);
    for (let each = 0; each < count; each++)
      await window.zelu?.timeline.createCapture({ chatId, captureType: 'note', text: `Note ${each}` });
  }, CAPTURES);
  await say(Array.from({ length: PARAGRAPHS }, (_, index) => speech(index)));
  await page.locator('[data-listening-action=transcript]').click();
  await page.locator(`[data-rows="${PARAGRAPHS}"]`).waitFor();
});
afterAll(() => sound.close());

it('shows words as they are spoken beside a long transcript that grows', async () => {
  const talk = async () => {
    for (let paragraph = 0; paragraph < 4; paragraph++) {
      for (let length = 1; length <= 30; length++) {
        await journey.service.control('draft', { account: 1, words: sentence(length) });
        await sleep(100);
      }
      await say([speech(PARAGRAPHS + paragraph)]);
    }
  };
  const longest = await longestTaskWhile(page, talk);
  report({ name: 'longest task while ten drafts a second come beside 3,000 paragraphs', value: longest, unit: 'ms', most: 50 });
});
