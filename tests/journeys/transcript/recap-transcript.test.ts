/*
 * Opens recaps by link and checks their transcript, captures and messages against a service the
 * tests control. Page and stored meeting are shared, and the tests build on one another: the first
 * loads 200 paragraphs, which the next two work with, and the last stops the service, so it has to
 * stay last. Control calls store sessions, add speech to a running one or make the service refuse
 * requests.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { leaveListeningPage, listeningOverlay, startButton } from '../../support/listening-page.ts';
import { placeAtRest } from '../../support/rest.ts';
import { prepareSound } from '../../support/sound.ts';

/** What a finished listening has left, read on the page of its recap. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let chat: number;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await startButton(page).waitFor();
  chat = await storeMeeting(1200);
});

async function storeMeeting(paragraphs: number): Promise<number> {
  // One utterance begins every four seconds and lasts three. The second, for example, is number 2,
  // runs from 4000 to 7000 ms and comes from the system audio, as do those at odd indexes. 1,200
  // of them span 80 minutes.
  const utterances = Array.from({ length: paragraphs }, (_, each) => ({
    words: `the budget of workshop number ${each + 1} needs another room before summer begins`,
    startMs: each * 4000,
    endMs: each * 4000 + 3000,
    source: each % 2 ? 'systemAudio' : 'microphone',
  }));
  const { chatId } = await journey.service.control<{ chatId: number }>('finished-session', { account: 1, title: 'Planning', utterances });
  return chatId;
}

/**
 * Names the account but no session. The words turn up in the session that is running.
 */
const say = (words: string) =>
  journey.service.control('utterances', { account: 1, utterances: [{ words, startMs: 1000, endMs: 2000, source: 'microphone' }] });
const openRecap = (id: number) => openLink(page, `zelu://listening/recap?listening_chat_id=${id}`);
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const paragraphs = () => page.locator('[data-transcript-row]');
const notice = (text: string) => page.locator('[data-zelu-toast]').getByText(text);

it('reads a long transcript from its beginning, and more of it where the reader is', async () => {
  await openRecap(chat);
  await tab('Transcript').click();
  await expect.poll(() => paragraphs().count()).toBe(100);
  // The word after the number matters: "number 1" alone would also fit 10 or 100.
  expect(await paragraphs().first().textContent()).toContain('workshop number 1 needs');
  // Counted from zero, so this is the hundredth paragraph, the last of the first batch.
  const last = paragraphs().nth(99);
  await last.scrollIntoViewIfNeeded();
  // What comes into view for the first time gets its height only now.
  const place = await placeAtRest(last);
  await page.getByRole('button', { name: 'Load more' }).click();
  await notice('Loaded 100 more transcript segments').waitFor();
  // Count and place are compared together: the new paragraphs must go below, without moving the
  // one being read.
  expect([await paragraphs().count(), await placeAtRest(last)]).toEqual([200, place]);
});

it('shows one hint where the focus is at one name and the pointer at another', async () => {
  const names = paragraphs().locator('button:has(> .zelu-tooltip-content)');
  const hints = paragraphs().locator('.zelu-tooltip-content:visible');
  // After a key press, the browser treats focus set by script as keyboard focus, so
  // `:focus-visible` applies to it.
  await page.keyboard.press('Tab');
  await names.nth(1).focus();
  await expect.poll(() => hints.count()).toBe(1);
  await names.nth(2).hover();
  // The second hint has to be there before counting, or the one found could still be the first.
  await names.nth(2).locator('.zelu-tooltip-content').waitFor();
  expect(await hints.count()).toBe(1);
});

it('says so when no more can be read, and keeps what is there', async () => {
  // The refusal is arranged before the click and is limited to two requests on this route, so it
  // doesn't last for the tests that follow.
  await journey.service.control('switch', { refuse: { route: 'POST /agent/chat-listening-artifact', code: 50000, times: 2 } });
  await page.getByRole('button', { name: 'Load more' }).click();
  await notice('Couldn’t load the transcript.').waitFor();
  expect(await paragraphs().count()).toBe(200);
});

it('follows a session that runs, and has what was captured in it', async () => {
  await startButton(page).click();
  const listening = listeningOverlay(page);
  await listening.getByRole('button', { name: 'Capture', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add notes' }).click();
  // Two lines, because they are looked for in different places: the first names the capture in the
  // lists, the second shows in its details.
  await page.getByRole('dialog').getByRole('textbox').fill('The projector needs an adapter.\nBring two.');
  await page.getByRole('button', { name: 'Save' }).click();
  await listening.getByText('The projector needs an adapter.').waitFor();
  // Until it has gone, Escape is the dialog's.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await leaveListeningPage(page);

  // Not every status has a `chatId`. Without one this gives false, which `Number` would turn into
  // 0, an id the recap below wouldn't be found under.
  const running = await page.evaluate(() =>
    window.zelu?.listening.getCaptureStatus().then((status) => 'chatId' in status && status.chatId),
  );
  await openRecap(Number(running));
  await page.getByText('Generating summary…').waitFor();
  await tab('Transcript').click();
  // Said only once the tab is open, so the words have to reach a transcript that is already shown.
  // The page writes the first letter as a capital.
  await say('i will send the numbers to ana tomorrow');
  await page.getByText('I will send the numbers to ana tomorrow').waitFor();

  await tab('Captures').click();
  await page.getByRole('button', { name: /^The projector needs an adapter/ }).click();
  await page.locator('[data-detail-section]:visible').getByText('Bring two.').waitFor();
});

it('shows without the service what it has shown before, and nothing else', async () => {
  // Stored while the service runs but never opened before it stops, so there is nothing of it to
  // show later.
  const unseen = await storeMeeting(20);
  await openRecap(chat);
  // Until it is read, every session is called that.
  const heading = page.getByRole('heading', { level: 1 }).filter({ visible: true, hasNotText: 'Listening session' });
  // Waits for a heading other than the general one, which means that the recap's own title has
  // arrived before the service goes.
  const title = await heading.textContent();
  await journey.service.stop();
  // Discards what the page held in memory, so a title that still appears must have been kept
  // elsewhere.
  await page.reload();
  await page.getByRole('button', { name: 'Open Listening' }).waitFor();
  await openRecap(chat);
  // The title is still known, while the transcript below has to be asked for again and fails.
  await page.getByRole('heading', { level: 1, name: `${title}` }).waitFor();
  await tab('Transcript').click();
  await page.getByText('Couldn’t load the transcript.').waitFor();
  await openRecap(unseen);
  await page.getByText('Couldn’t load this recap.').waitFor();
});
