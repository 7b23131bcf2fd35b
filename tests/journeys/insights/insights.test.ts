import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import { storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { placeAtRest } from '../../support/rest.ts';
import { correctWord } from '../../support/selected-text.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** What Zelu notices across meetings, and what the user does with it. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
/** That of somebody without an account. */
let browser: Browser;

const DAY = 24 * 3600;

/** A meeting that is over. */
function meet(title: string, days: number, ...texts: string[]): Promise<unknown> {
  const utterances = texts.map((words, place) => ({ words, startMs: place * 5000, endMs: place * 5000 + 4000 }));
  const startedAt = Math.floor(Date.now() / 1000) - days * DAY;
  return journey.service.control('finished-session', { account: 1, title, startedAt, utterances });
}

const seen = { visible: true } as const;
const { button, answer } = within(() => page);
const heading = (name: string | RegExp) => page.getByRole('heading', { name, exact: true }).filter(seen);
const home = () => page.locator('[data-home-feed]');
const card = (title: string | RegExp) => page.getByRole('article').filter({ has: heading(title), ...seen });
const LISBON = '“Lisbon team” came up in three meetings';
const LISBONNE = '“Lisbonne team” came up in three meetings';
const LAUNCH = 'Launch of the website: the first of June, or the fifteenth of June?';

const refuse = (route: string | null) =>
  journey.service.control('switch', {
    refuse: route && { route: `POST /agent/${route}`, code: 50000, status: 500, message: 'The disk is full', times: 100 },
  });

async function pressOnHome(title: string): Promise<void> {
  await button('For you').click();
  // The first press comes back to what was open there.
  if (!(await home().isVisible())) await button('For you').click();
  const row = home().getByRole('article').filter({ hasText: title }).getByRole('button', { name: title });
  const news = button('New content');
  // What came first may be something else.
  await until(async () => {
    if (await news.isVisible()) await news.click();
    return row.isVisible();
  }, title);
  await shoot(page, 'insight-on-home');
  await row.click();
}

async function openFromHome(title: string): Promise<void> {
  await pressOnHome(title);
  await heading(title)
    .and(page.getByRole('heading', { level: 1 }))
    .waitFor();
}

/** By what an older message was about. */
async function openList(): Promise<void> {
  await page.locator('[data-chat-session-id]', { hasText: 'Old insights' }).click();
  await button('Open All insights').click();
  await heading('Insight').waitFor();
}

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  await storeSession(journey.service, journey.home);
  const refer = { quotedText: 'All insights', view: { page: 'insight_list', snapshotJson: '{}' } };
  await storeConversations(journey, {
    'Old insights': [{ role: 'user', text: 'What is new?', refer: ChatMessageReference.create(refer) }],
  });
  await journey.service.control('switch', { answerPace: 1000, taskPace: 100 });
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await meet('Flyers', 3, 'let us talk about the flyers', 'the Lisbon team needs the final text this week', 'anna writes the text');
  await meet('Offer', 2, 'good morning everybody', 'the Lisbon team has sent an offer for the flyers', 'the offer is fine');
  await meet('Fair', 1, 'the stand at the fair needs a poster', 'i will ask the Lisbon team about the poster');
});
afterAll(() => browser.close());

it('has on home what came up in three meetings, and quotes each of them', async () => {
  await openFromHome(LISBON);
  await expect.poll(() => page.getByText(/^“.*Lisbon team.*”$/).count()).toBe(3);
  await shootAll(page, 'insight');
  const source = page.locator('a[data-zelu-deeplink]').filter(seen).first();
  const place = await placeAtRest(source);
  await source.hover();
  await expect.poll(() => source.getAttribute('href')).toBe(null);
  expect(await placeAtRest(source)).toEqual(place);
  await button('Based on 3 sources').click();
  const sources = page.getByRole('menu', { name: 'Source' }).getByRole('menuitem');
  await sources.nth(2).waitFor();
  await shoot(page, 'insight-sources');
  await sources.first().click();
  await page.getByRole('tab', { name: 'Transcript' }).filter(seen).waitFor();
  await button('Back').click();
  await heading(LISBON).waitFor();
});

it('carries out a next step in a new chat', async () => {
  await button('Show me what was said about “Lisbon team”').click();
  await answer()
    .getByText(/lisbon team/i)
    .first()
    .waitFor();
  await shoot(page, 'insight-step');
  await button('For you').click();
  await heading(LISBON).waitFor();
});

it('answers a question about this very insight beside it', async () => {
  await button('Be more specific').click();
  const field = page.getByRole('textbox', { name: /Zelu$/ }).filter(seen);
  await field.getByText('In my current situation, what does this look like concretely?').waitFor();
  await pressSend(field);
  await answer()
    .getByText(/lisbon team/i)
    .first()
    .waitFor();
  await shoot(page, 'insight-asked');
  await button('Ask Zelu').click();
  await field.waitFor({ state: 'detached' });
});

it('keeps a corrected name here, on home and in the list', async () => {
  await correctWord(page, 'Lisbon', 'Lisbonne');
  await heading(LISBONNE).waitFor();
  await openFromHome(LISBONNE);
  page = await (await journey.restart()).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await openFromHome(LISBONNE);
  await refuse('insight-list');
  await openList();
  await page.getByText("Couldn't load your insights.").waitFor();
  await shoot(page, 'insight-list-failed');
  await refuse(null);
  await button('Retry').click();
  await card(LISBONNE).waitFor();
  await shootAll(page, 'insight-list');
  expect(await faintTexts(page.locator('[data-insight-directory]'))).toEqual([]);
  await card(LISBONNE).click();
  await heading(LISBONNE).waitFor();
});

it('gives a link under which a browser shows the same text', async () => {
  await button('Share').click();
  await page.getByRole('menuitem', { name: 'Copy share link' }).click();
  await page.getByText(/^Share link copied/).waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.press('Control+v');
  const palette = page.getByRole('dialog', { name: 'Global search' });
  const address = await palette.locator('input').inputValue();
  await page.keyboard.press('Escape');
  const visitor = await browser.newPage();
  await visitor.goto(address);
  await visitor.getByRole('heading', { name: LISBONNE }).waitFor();
  await shoot(visitor, 'insight-shared');
});

it('asks which of two days holds', async () => {
  await meet('Plan', 2, 'the launch of the website is on the first of june', 'we have a lot to do until then');
  await meet('Review', 1, 'okay let us begin', 'the launch of the website moves to the fifteenth of june');
  await refuse('insight-detail');
  await pressOnHome(LAUNCH);
  await page.getByText('Unable to load insight').waitFor();
  await shoot(page, 'insight-failed');
  await refuse(null);
  await button('Retry').click();
  await heading(LAUNCH).waitFor();
  await shootAll(page, 'insight-change');
});

it('puts aside what isn’t relevant', async () => {
  await openFromHome(LISBONNE);
  await button('Not relevant').click();
  await shoot(page, 'insight-undo');
  await page.getByText('Feedback sent: Not relevant').waitFor();
  await shoot(page, 'insight-feedback');
  await openList();
  const history = page.locator('section').filter({ has: heading('History') });
  await history.getByRole('article').filter({ hasText: LISBONNE }).waitFor();
  await shoot(page, 'insight-history');
});
