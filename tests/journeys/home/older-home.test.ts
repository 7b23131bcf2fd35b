import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shootAll } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** Home of an account without the feed. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let device: ZeluClient;

const DAY = 24 * 3600;
const older = () => page.locator('[data-older-home]');
const { button } = within(() => page);
const day = () => older().getByRole('region').filter({ hasText: 'Today' });
const meeting = (title: string) => older().locator('[data-calendar-event-id]').filter({ hasText: title });
const control = (body: object) => journey.service.control('switch', body);

async function meet(title: string, days: number, ...texts: string[]): Promise<void> {
  const utterances = texts.map((words, place) => ({ words, startMs: place * 5000, endMs: place * 5000 + 4000 }));
  await journey.service.control('finished-session', {
    ...{ account: 1, title, utterances },
    startedAt: Math.floor(Date.now() / 1000) - days * DAY,
  });
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await control({ withoutHomeFeed: [1], answerPace: 1000, taskPace: 100 });
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('says of each part that it is still empty', async () => {
  for (const text of ['No tasks to show yet.', 'No routine updates yet.', 'No insights to show yet.'])
    await older().getByText(text).waitFor();
  await shootAll(page, 'older-new');
});

it('has the tasks, results, insights and meetings that the feed would have', async () => {
  await meet('Logo', 4, 'the new logo is too small');
  await meet('Flyers', 3, 'let us talk about the flyers', 'the lisbon team needs the final text this week', 'anna writes the text');
  await meet('Offer', 2, 'good morning everybody', 'the lisbon team has sent an offer for the flyers', 'the offer is fine');
  await meet('Fair', 1, 'the stand at the fair needs a poster', 'i will ask the lisbon team about the poster');
  await device.routine.enableRoutineTemplate({ templateId: 'decisions', enableRequestId: 'once' });
  const results = [
    'Two things are due today:\n\nThe budget draft, and the figures for Ana.',
    'Nothing is due tomorrow.',
    'It rains in Lisbon.',
  ];
  await addResults(
    journey.service,
    await idOfRoutine(page, 'Decisions'),
    results.map((text) => ({ text })),
  );
  const meetings = [
    { title: 'Stand-up', in: -90 },
    { title: 'Design sync', in: 20, people: ['Leah Stern'] },
    { title: 'Travel desk', in: 70 },
    { title: 'Design sync', in: -4 * 24 * 60 - 10 },
  ];
  expect(await connectCalendar(journey.service, device, calendarFile(meetings))).toBe(200);
  await page.reload();

  await older().getByRole('heading', { name: '“Lisbon team” came up in three meetings' }).waitFor();
  await button(/It rains in Lisbon/).waitFor();
  await meeting('Design sync')
    .getByText(/In \d+ min/i)
    .waitFor();
  await shootAll(page, 'older-full');
});

it('leads to what each of them tells of, and back', async () => {
  await older().getByRole('article').filter({ hasText: 'Lisbon team' }).click();
  await page.getByRole('heading', { level: 1, name: '“Lisbon team” came up in three meetings' }).waitFor();
  await button('Back').click();
  await older().getByText('Insight', { exact: true }).waitFor();
  await button('View more').click();
  await page.locator('[data-chat-feed]').getByText('It rains in Lisbon.').waitFor();
  await button('For you').click();
});

it('has a meeting prepared, and keeps the document at its row', async () => {
  await meeting('Design sync')
    .getByRole('button', { name: /Prepare/ })
    .click();
  await page.getByText('I’ve written').waitFor();
  await button('For you').click();
  const document = meeting('Design sync').getByRole('button').last();
  await expect
    .poll(() =>
      meeting('Design sync')
        .getByRole('button', { name: /Prepare/ })
        .count(),
    )
    .toBe(0);
  await document.click();
  await page
    .getByRole('heading', { name: /Design sync/ })
    .first()
    .waitFor();
  await button('Back').click();
});

it('turns the pages of the days', async () => {
  await meeting('Travel desk').waitFor();
  await button('Next day').click();
  await meeting('Travel desk').waitFor({ state: 'detached' });
  await day().getByRole('button', { name: 'Today' }).click();
  await meeting('Travel desk').waitFor();
});

it('tells of the application for phones until that is put aside', async () => {
  const card = () => older().getByRole('complementary', { name: 'Get Zelu' });
  await card().getByText('Capture conversations').click();
  const dialog = page.getByRole('dialog', { name: 'Zelu, wherever you are' });
  await dialog.getByText('Coming soon').first().click();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await dialog.waitFor({ state: 'detached' });
  await card().getByRole('button', { name: 'Dismiss iOS download card' }).click();
  await card().waitFor({ state: 'detached' });
  page = await (await journey.restart()).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await meeting('Travel desk').waitFor();
  expect(await card().count()).toBe(0);
});

it('says what could not be read, and reads it when asked', async () => {
  await control({ unreadableCalendar: 'googlecalendar' });
  await page.reload();
  await older().getByText('Couldn’t sync all calendars.').waitFor();
  await control({ unreadableCalendar: null });
  await button('Retry').click();
  await meeting('Travel desk').waitFor();

  const route = 'POST /agent/for-you-home-desktop';
  await control({ refuse: { route, code: 50000, status: 500, message: 'The disk is full', times: 100 } });
  await page.evaluate(() => {
    localStorage.removeItem('zelu-query-cache.v1');
    // The page keeps its answers once more when it goes.
    Storage.prototype.setItem = () => {};
  });
  await page.reload();
  for (const text of ["Couldn't load your tasks.", 'Routine updates are unavailable.', "Couldn't load your insights."]) {
    await older().getByText(text).waitFor();
  }
  await shootAll(page, 'older-failed');
  await control({ refuse: null });
  await older().getByText("Couldn't load your tasks.").getByRole('button', { name: 'Retry' }).click();
  await button(/It rains in Lisbon/).waitFor();
});

it('gives way to the feed as soon as the account has it', async () => {
  await control({ withoutHomeFeed: [] });
  await page.reload();
  await page.locator('[data-home-feed]').getByRole('article').first().waitFor();
  expect(await older().count()).toBe(0);
});
