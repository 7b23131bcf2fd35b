/*
 * Finds a recap through search and chat, shares it by link with a visitor who has no account, and
 * asks for recaps while a session still runs. The application and the visitor use separate
 * browsers, so the visitor sees just what the link gives. The stored meeting from `beforeAll`
 * serves the first three tests, and the last one starts a session of its own. Since the tests
 * share one page, each has to close the palette or menu that would cover what comes next.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { BUDGET, MEETING, storeSessionOf } from '../../support/meeting.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** How recaps are asked for, found again and given to others. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
/** That of somebody without an account. */
let browser: Browser;
/** The file that names what the user's browser was given to open. */
let addresses: string;

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  addresses = join(journey.home.directory, 'addresses');
  const userBrowser = join(projectRoot, 'tests', 'support', 'browser.sh');
  // The application gets a script in place of the user's browser, and the path of the file where
  // the test later looks for the opened address.
  page = await journey.start({ ZELU_BROWSER: userBrowser, JOURNEY_ADDRESSES: addresses }).page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await page.setViewportSize({ width: 1440, height: 900 });
  await storeSessionOf(journey.service, MEETING);
});
// This browser was launched here and not by the journey, so it has to be closed here too.
afterAll(() => browser.close());

/** Once the recap is written, it is called after what was talked about. */
const recapTitle = () => page.getByRole('main').getByRole('heading', { level: 1, name: /,/ });

it('finds a recap by a word of its text, and opens it', async () => {
  const palette = page.getByRole('dialog', { name: 'Global search' });
  await page.keyboard.press('Control+k');
  // Nothing is clicked before the typing, so the palette must have taken the focus when it opened.
  await page.keyboard.type('invoice');
  await palette.getByRole('option').first().waitFor();
  await shoot(page, 'palette');
  // The first option may still belong to the list before the search, so its text is asked for
  // until it holds the word.
  await expect.poll(() => palette.getByRole('option').first().textContent()).toMatch(/invoice/i);
  await page.keyboard.press('Enter');
  await recapTitle().waitFor();
  await page.getByRole('heading', { level: 2 }).first().waitFor();
  await shoot(page, 'recap');
});

it('answers a question with the recap, and links it', async () => {
  await page.keyboard.press('Control+n');
  await sendMessage(page, 'What did we say about the advertising?');
  // Titles of recaps are told from other links by the comma in them, as in `recapTitle`.
  const link = page.getByRole('link', { name: /,/ }).first();
  await link.waitFor();
  await shoot(page, 'answer');
  await link.click();
  await recapTitle().waitFor();
});

let address: string;

it('gives a link that anybody can open, which shows the recap and nothing else', async () => {
  await page.getByRole('button', { name: 'Share' }).click();
  await shoot(page, 'share-menu');
  await page.getByRole('menuitem', { name: 'Copy share link' }).click();
  await page.getByText('Share link copied. Anyone with it can view for 7 days.').waitFor();
  await page.keyboard.press('Control+k');
  // The test reads the clipboard by pasting it into the search field and taking the value from
  // there. Escape then closes the palette, which would cover the Share button.
  await page.keyboard.press('Control+v');
  address = await page.getByRole('dialog', { name: 'Global search' }).locator('input').inputValue();
  await page.keyboard.press('Escape');

  const visitor = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await visitor.goto(address);
  // The visitor has to see the same title as the user, whose recap is still open in the
  // application.
  expect(await visitor.getByRole('heading', { level: 1 }).textContent()).toBe(await recapTitle().textContent());
  expect(await visitor.getByRole('listitem').count()).toBeGreaterThan(3);
  // The shared page is plain text: it runs no script and leads nowhere else.
  expect(await visitor.locator('script, a, button, img').count()).toBe(0);
  await shoot(visitor, 'shared-light');
  await visitor.emulateMedia({ colorScheme: 'dark' });
  await shoot(visitor, 'shared-dark');
  await visitor.setViewportSize({ width: 560, height: 600 });
  await shoot(visitor, 'shared-small');

  await page.getByRole('button', { name: 'Share' }).click();
  await page.getByRole('menuitem', { name: 'Open share link in browser' }).click();
  // A missing file gives false and an empty one an empty string, so `until` goes on asking until
  // the address is written, and then returns it without the line break.
  const opened = await until(() => existsSync(addresses) && readFileSync(addresses, 'utf8').trim(), 'the browser');
  // Each share has a link of its own.
  expect(opened).not.toBe(address);
  await visitor.goto(opened);
  await visitor.getByRole('listitem').first().waitFor();

  // The service lets the links expire at once instead of after 7 days. The page that is already
  // loaded doesn't know of it, hence the reload.
  await journey.service.control('expire-links', {});
  await visitor.reload();
  await visitor.getByRole('heading', { name: 'This link has expired.' }).waitFor();
  await shoot(visitor, 'expired');
  await visitor.close();
});

it('writes a recap of the session so far, from the outputs and from the capture menu', async () => {
  const listening = listeningOverlay(page).getByRole('region', { name: 'Listening workspace' });
  const timeline = listening.getByRole('region', { name: 'Timeline' });
  const outputs = listening.getByRole('dialog', { name: 'Outputs' });
  const card = timeline.locator('[data-row-kind=recap]');
  await startButton(page).click();
  await listening.waitFor();

  await listening.getByRole('button', { name: 'Outputs', exact: true }).click();
  await outputs.getByRole('button', { name: 'Recap so far' }).click();
  // Nothing has been said in this session yet, so the request is refused, and the timeline must
  // not be left with an empty card.
  await page.getByText("Couldn't create a recap.").waitFor();
  await shoot(page, 'refused');
  await expect.poll(() => card.count()).toBe(0);

  const utterances = BUDGET.map((words, place) => ({ words, startMs: place * 100, endMs: place * 100 + 90, source: 'microphone' }));
  await journey.service.control('utterances', { account: 1, utterances });
  await outputs.getByRole('button', { name: 'Recap so far' }).click();
  // The card appears as soon as the recap is asked for. That it is written shows further down,
  // when the outputs list it under a name with "budget".
  await card.waitFor();
  await shoot(page, 'asked');
  await outputs.getByRole('button', { name: /budget/i }).waitFor();
  await shoot(page, 'written');
  // Closes the outputs, so that the capture menu can be reached.
  await page.keyboard.press('Escape');

  await listening.getByRole('button', { name: 'Capture', exact: true }).click();
  await shoot(page, 'capture-menu');
  await page.getByRole('menuitem', { name: 'Generate recap' }).click();
  // No sentence has been added since the first recap, so a second one is refused and the card of
  // the first is still there to open.
  await page.getByText("Couldn't create a recap.").waitFor();
  await card.getByText('Budget, money and invoice').click();
  // The title "Budget, money and invoice" has a comma, which is what `recapTitle` looks for.
  await recapTitle().waitFor();
  await shoot(page, 'opened');
});
