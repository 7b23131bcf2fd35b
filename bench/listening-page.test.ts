import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import type { NewSpeech } from '../service/listening/transcripts.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { leaveListeningPage, listeningOverlay, startButton } from '../tests/support/listening-page.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { until } from '../tests/support/wait.ts';
import { longestTaskWhile, report, timeOfFixedWork, usedMemory } from './support.ts';

/** The page of a session that has run for three hours. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

const TIMELINE_ROWS = 500;
const PARAGRAPHS = 3000;
const PAUSE_MS = 3500;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await startButton(page).click();
  await overlay().waitFor();
  await say(Array.from({ length: PARAGRAPHS }, (_, index) => paragraph(index)));
  await page.evaluate(async (count) => {
    const chatId = String((await window.zelu?.listening.getState())?.session?.chat_id);
    const text = 'What a note says, which is often longer than a line. '.repeat(3);
    for (let each = 0; each < count; each++) await window.zelu?.timeline.createCapture({ chatId, captureType: 'note', text });
  }, TIMELINE_ROWS);
  await until(async () => (await overlay().getByRole('article').count()) >= TIMELINE_ROWS, 'the timeline');
});

const paragraph = (index: number): NewSpeech => ({
  words: `paragraph ${index} ${'and what else was said about it '.repeat(index % 6)}`,
  startMs: index * PAUSE_MS,
  endMs: index * PAUSE_MS + 500,
  source: index % 3 ? 'microphone' : 'systemAudio',
});
const say = (utterances: readonly NewSpeech[]) => journey.service.control('utterances', { account: 1, utterances });

const overlay = () => listeningOverlay(page);

it('shows words as they are spoken, and the paragraphs that they become', async () => {
  await overlay().getByRole('button', { name: 'Transcript' }).click();
  await overlay().locator(`[data-rows="${PARAGRAPHS}"]`).waitFor();
  const value = await longestTaskWhile(page, async () => {
    for (let next = 0; next < 4; next++) {
      for (let words = 1; words <= 30; words++) {
        await journey.service.control('draft', { account: 1, words: 'and so on '.repeat(words) });
        await sleep(100);
      }
      await say([paragraph(PARAGRAPHS + next)]);
    }
  });
  await page.keyboard.press('Escape');
  report({
    name: 'ten drafts a second beside a long timeline and transcript, longest task',
    value,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
});

it('gives the ask panel another width', async () => {
  const edge = await overlay().getByRole('separator').boundingBox();
  const [x, y] = [(edge?.x ?? 0) + 2, 300];
  await page.mouse.move(x, y);
  await page.mouse.down();
  const value = await longestTaskWhile(page, async () => {
    // So far that the rows beside the panel break anew.
    for (let step = 0; step <= 60; step++) await page.mouse.move(x - 5 * Math.abs(30 - step), y);
  });
  await page.mouse.up();
  report({
    name: "dragging the edge of a listening page's ask panel, longest task",
    value,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
});

it('holds no memory for pages that were closed', async () => {
  const memoryAfter = async (openings: number) => {
    for (let each = 0; each < openings; each++) {
      await leaveListeningPage(page);
      await page.getByRole('button', { name: 'Open Listening' }).click();
      await overlay().getByRole('article').first().waitFor();
    }
    return usedMemory(page);
  };
  const early = await memoryAfter(10);
  const value = (await memoryAfter(40)) / early;
  report({ name: 'memory after opening the listening page 50 times, against after 10', value, unit: 'times', most: 1.2 });
});
