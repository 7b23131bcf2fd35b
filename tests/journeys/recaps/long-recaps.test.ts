/*
 * Stores one long talk as a session, opens its recap and checks that bold words are shown as bold
 * in the summary, after a correction and in the editor. `beforeAll` leaves the page on that recap,
 * and both tests work there without opening it again. The second one changes a word inside the
 * bold text that the first has waited for.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { startButton } from '../../support/listening-page.ts';
import { storeSessionOf } from '../../support/meeting.ts';
import { correctWord } from '../../support/selected-text.ts';
import { shootAll } from '../../support/shots.ts';
import { allTalks } from '../../support/talk/noted-talks.ts';

/** The recap of a long talk has lines of several sentences, of which the most important stands out. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const summary = () => page.getByRole('tabpanel', { name: 'Summary' });
/**
 * Bold text counts in either form, as an element that carries the data attribute or as a real
 * `strong`, but just within list items.
 */
const points = () => summary().locator('li [data-streamdown="strong"], li strong');

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await startButton(page).waitFor();
  await page.setViewportSize({ width: 1440, height: 900 });
  // Without a talk of this name the session would be stored with no turns, and the lack would show
  // only later, when no bold words are found.
  const talk = allTalks().find(([name]) => name === 'choir-tour')?.[1];
  const { chatId } = await storeSessionOf(journey.service, talk?.turns.map(({ text }) => text) ?? [], 'Choir tour');
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
});

it('lets the most important words of each line stand out', async () => {
  await points().first().waitFor();
  await shootAll(page, 'long-recap');
  // An asterisk in the visible text would be a mark that was printed instead of turned into bold.
  expect(await summary().innerText()).not.toContain('*');
});

it('goes on doing so when a word in them is corrected, and in the editor', async () => {
  // Takes the first run of at least five letters, in whatever script: "We go to Lisbon" would give
  // "Lisbon". With no such word it falls back to an empty string.
  const [word = ''] = (await points().first().innerText()).match(/\p{L}{5,}/u) ?? [];
  const corrected = `${word}ish`;
  await correctWord(page, word, corrected);
  await points().filter({ hasText: corrected }).first().waitFor();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const text = page.getByRole('textbox', { name: 'Edit text' });
  // The correction has to be inside a `strong` of the editor as well, not merely somewhere in its
  // text.
  await text.locator('li strong').filter({ hasText: corrected }).first().waitFor();
  expect(await text.innerText()).not.toContain('*');
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
});
