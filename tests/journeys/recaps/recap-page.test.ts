/*
 * Follows a meeting from its end to the recap and on to the to-do list, the side chat and the tabs
 * of the page. No sound is played: `meet` starts a session, hands the service finished sentences
 * and stops it again. The first test leaves its recap open, and the next three work on that page,
 * while the last two hold meetings of their own. `other` is a second window that shows whether a
 * change in the first has reached the shared list.
 */
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { MEETING } from '../../support/meeting.ts';
import { prepareSound } from '../../support/sound.ts';

/** From the end of a meeting to its recap, and what the user takes from there. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
/** It ends with a question that nobody answers. */
const SAID = [...MEETING, 'who books the table for the dinner in lisbon'];
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  // The window is small, so the recap is higher than it and the tests can scroll.
  await page.setViewportSize({ width: 1000, height: 700 });
});

/** Lets people say this in a session, and ends it. */
async function meet(texts: readonly string[]): Promise<void> {
  await startButton(page).click();
  const overlay = listeningOverlay(page);
  await overlay.waitFor();
  // The place in the list becomes the time: the third sentence has place 2 and runs from 200 to
  // 290 ms, so the sentences keep their order and don't overlap.
  const utterances = texts.map((words, place) => ({ words, startMs: place * 100, endMs: place * 100 + 90, source: 'microphone' }));
  await journey.service.control('utterances', { account: 1, utterances });
  await overlay.getByRole('button', { name: 'Stop' }).click();
  await overlay.waitFor({ state: 'detached' });
}

/**
 * The session that was held last is expected at the top of the list.
 */
const openChat = () => page.locator('[data-chat-session-type=listening_chat]').first().click();
const card = () => page.locator('[data-chat-feed]').getByRole('article').last();
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const panel = () => page.getByRole('tabpanel');
/**
 * Takes the window as an argument, unlike the helpers above, because the same to-do is looked for
 * in both.
 */
const todo = (window: Page, title: string) => window.getByRole('listitem').filter({ hasText: title });

it('leads from the end of a meeting over the home page to the recap', async () => {
  await meet(SAID);
  await page.locator('[data-home-feed]').getByRole('article').filter({ hasText: 'View listening recap' }).getByRole('heading').click();
  await page.getByRole('heading', { level: 1 }).waitFor();
  await panel().getByRole('heading', { name: 'Listening Summary' }).waitFor();
  // Each sentence of the text was said.
  const text = panel().locator('[data-correction-field] li');
  // Lowers the letters and cuts each line at full stops and question marks: "We stay. Who pays?"
  // gives "we stay" and "who pays". The empty piece after the last sign is dropped.
  const quoted = (await text.allInnerTexts()).flatMap((line) => line.toLowerCase().split(/[.?]\s*/)).filter(Boolean);
  // Without this an empty summary would pass, as the loop below would have nothing to check.
  expect(quoted.length).toBeGreaterThan(5);
  // The sentences that were said have neither capitals nor signs, so a quoted one must occur in
  // them word for word.
  for (const sentence of quoted) expect(SAID.join(' ')).toContain(sentence);
  expect(await faintTexts(page.locator('body'))).toEqual([]);

  // Keys scroll the page without a press on it.
  const scrolled = () => page.locator('[data-tab]').evaluate(({ scrollTop }) => scrollTop > 0);
  await page.keyboard.press('End');
  // Asked repeatedly, because the page may still be on its way when the key press returns.
  await expect.poll(scrolled).toBe(true);
  await page.keyboard.press('Home');
  await expect.poll(scrolled).toBe(false);
});

it('takes a suggested to-do over into the list, with another date', async () => {
  const title = 'Send the numbers to the bank';
  await todo(page, title).getByRole('button', { name: 'Add' }).click();
  // The checkbox is the sign that the suggestion has become a to-do, which has the menu for
  // editing.
  await todo(page, title).getByRole('checkbox').waitFor();
  await todo(page, title).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('button', { name: 'Deadline' }).click();
  await page.getByLabel('Time').fill('18:30');
  await page.getByRole('button', { name: 'Set' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  // The time was entered as 18:30 and is shown on the twelve-hour clock.
  await todo(page, title).getByText('6:30 pm').waitFor();

  await other.getByRole('button', { name: 'New chat' }).click();
  // The second window asks in a new chat and must get the to-do with the changed time, not the one
  // that was suggested.
  await sendMessage(other, 'What are my to-dos?');
  await todo(other, title).getByText('6:30 pm').waitFor();
});

it('takes a next step over into the chat beside the page', async () => {
  const ask = page.getByRole('complementary', { name: 'Ask Zelu' });
  await page.getByRole('button', { name: 'Ask Zelu', exact: true }).click();
  await ask.getByText('Listening recap').waitFor();
  // The question is the last line of `SAID`, now with a capital and a question mark.
  await page.getByRole('button', { name: 'Ask Zelu: Who books the table for the dinner in lisbon?' }).click();
  // The words are in the text box and not yet sent, so the user can still change them.
  await expect.poll(() => ask.getByRole('textbox').inputValue()).toBe('Who books the table for the dinner in lisbon?');
  await ask.getByRole('button', { name: 'Close', exact: true }).click();
  await ask.waitFor({ state: 'detached' });
});

it('shows where the listening ended, and begins each tab at its beginning', async () => {
  // Scrolls to the very end first. A tab that kept this position would not begin at its beginning.
  await page.locator('[data-tab]').evaluate((page) => page.scrollTo(0, page.scrollHeight));
  await tab('Timeline').click();
  await panel().getByText('Listening ended').waitFor();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  await tab('Transcript').click();
  const first = panel().getByText('So let us begin');
  await first.waitFor();
  const topOf = async (place: Locator) => (await place.boundingBox())?.y ?? 0;
  // Compares the top edges: with the tab at 100 pixels, the first line must be lower than 126, so
  // that it is not hidden behind the tabs. A missing box counts as 0.
  await expect.poll(async () => (await topOf(first)) - (await topOf(tab('Transcript')))).toBeGreaterThan(26);
});

it('says that a recap has failed, and writes it when asked again', async () => {
  await journey.service.control('switch', { failRecap: true });
  await meet(MEETING);
  await openChat();
  // The switch is not turned back here, so the retry can succeed only because one failure uses it
  // up.
  await page.getByRole('button', { name: 'Retry' }).click();
  await card().click();
  await panel().getByRole('heading', { name: 'Listening Summary' }).waitFor();
});

it('says that too little was said', async () => {
  const notice = 'Not enough was captured to summarize this session.';
  // A single sentence is below what a recap needs. The notice must be on the card in the chat and
  // again on the page behind it.
  await meet(['the budget is final and we meet again next week']);
  await openChat();
  await card().getByText(notice).waitFor();
  await card().click();
  await panel().getByText(notice).waitFor();
});
