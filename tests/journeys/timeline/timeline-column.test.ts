import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { placeAtRest } from '../../support/rest.ts';
import { prepareSound } from '../../support/sound.ts';

/** What routines make of a meeting, as the column of the listening page shows it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await startButton(page).click();
  await listening().waitFor();
  // What routines find needn't wait.
  await journey.service.control('switch', { contributionPace: 0 });
});

const listening = () => listeningOverlay(page).getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const marks = () => timeline().getByRole('group', { name: 'Routines' });
const rowWith = (text: string | RegExp) => timeline().locator('[data-timeline-seq]').filter({ hasText: text });

let spokenMs = 0;
/** Puts words into the session, as if somebody had just said them. */
async function say(words: string, source: Speech['source'] = 'microphone'): Promise<void> {
  spokenMs += 3000;
  await journey.service.control('utterances', { account: 1, utterances: [{ words, startMs: spokenMs, endMs: spokenMs + 1500, source }] });
}

it('makes a suggested to-do of a promise, and the marks of the routines move up', async () => {
  await timeline().getByRole('heading', { name: '2 routines are listening' }).waitFor();
  const before = await marks().boundingBox();
  await say('i will send the report by friday');
  const todo = rowWith('Send the report');
  await todo.getByRole('button', { name: 'Add' }).waitFor();
  await timeline().getByRole('heading').waitFor({ state: 'detached' });
  expect((await placeAtRest(marks())).y).toBeLessThan(before?.y ?? 0);
  await todo.getByRole('button', { name: 'Add' }).click();
  await todo.getByRole('checkbox').waitFor();
});

it('says that a question was answered, and keeps one that wasn’t', async () => {
  await say('what time does the workshop begin');
  await timeline().getByText('Listening…').waitFor();
  await say('at nine in the morning', 'systemAudio');
  const quiet = timeline().getByText('Nothing from me here');
  await quiet.waitFor();
  await quiet.waitFor({ state: 'detached' });
  expect(await rowWith(/workshop begin/i).count()).toBe(0);

  await journey.service.control('switch', { questionPatience: 500 });
  await say('when does the new office open');
  await rowWith(QUESTION).waitFor();
});

const QUESTION = /when does the new office open/i;

it('offers a question for each routine, which is answered from what that one has found', async () => {
  const ask = listening().getByRole('complementary');
  await ask.getByRole('button', { name: 'Which questions are still open?' }).click();
  await ask.getByText(QUESTION).waitFor();
});

it('keeps a rating, and replies with the words that are selected', async () => {
  const question = rowWith(QUESTION);
  const rated = question.locator('[aria-label="Bad answer"][aria-pressed=true]');
  await question.getByRole('button', { name: 'Bad answer' }).click();
  await rated.waitFor();
  await page.reload();
  await page.getByRole('button', { name: 'Open Listening' }).click();
  await rated.waitFor();

  await question.getByText(QUESTION).evaluate((element) => {
    const range = document.createRange();
    const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode() as Text;
    const start = text.data.toLowerCase().indexOf('new office');
    range.setStart(text, start);
    range.setEnd(text, start + 10);
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(range);
  });
  await question.getByRole('button', { name: 'Reply' }).click();
  const ask = listening().getByRole('complementary');
  await ask.getByText('new office', { exact: true }).waitFor();
  await ask.getByRole('textbox').fill('Who knows this?');
  await pressSend(ask.getByRole('textbox'));
  await ask.getByText('Who knows this?').waitFor();
});

it('opens a routine’s chat below the marks, and takes its unread mark', async () => {
  await marks().getByRole('button', { name: 'All routines' }).click();
  const list = timeline().getByRole('region', { name: 'Routines' });
  const unread = list.locator('[data-unread]');
  await expect.poll(() => unread.count()).toBe(2);
  await marks().getByRole('button', { name: 'Question keeper' }).click();
  const chat = timeline().getByRole('region', { name: 'Question keeper' });
  await chat.getByText(QUESTION).waitFor();
  // A press with the pointer would close the chat by itself.
  await listening().getByRole('button', { name: 'Outputs' }).press('Enter');
  await chat.waitFor({ state: 'detached' });
  await marks().getByRole('button', { name: 'Question keeper' }).press('Enter');
  await chat.waitFor();
  await listening().getByRole('dialog', { name: 'Outputs' }).waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await chat.waitFor({ state: 'detached' });
  await marks().getByRole('button', { name: 'All routines' }).click();
  await expect.poll(() => unread.count()).toBe(1);
});

it('pauses a routine, which then writes nothing more, and says so when that fails', async () => {
  const list = timeline().getByRole('region', { name: 'Routines' });
  const row = list.getByRole('listitem').filter({ hasText: 'Question keeper' });
  await journey.service.control('switch', { refuse: { route: 'Routine.updateRoutineStatus', code: 0, status: 14 } });
  await row.getByRole('button', { name: 'Pause routine' }).click();
  await page.getByText("Couldn't update this Routine.").waitFor();
  await row.getByRole('button', { name: 'Pause routine' }).click();
  await row.getByRole('button', { name: 'Resume routine' }).waitFor();
  await marks().getByRole('button', { name: 'Question keeper' }).waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  // It would be there before the to-do.
  await journey.service.control('switch', { questionPatience: 0 });
  await say('what about the budget');
  await say('i will print the flyers for the fair tomorrow');
  await rowWith('Print the flyers').waitFor();
  expect(await rowWith(/what about the budget/i).count()).toBe(0);
});
