import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { HomeObservation } from '../../../common/home-feed.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { selectText } from '../../support/selected-text.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { storeText } from '../../support/stored-files.ts';

/** From home to where each thing belongs. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let routine: string;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  const device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  await device.routine.enableRoutineTemplate({ templateId: 'decisions', enableRequestId: 'once' });
  routine = await idOfRoutine(page, 'Decisions');
  await journey.service.control('switch', { answerPace: 1000 });
});

const home = () => page.locator('[data-home-feed]');
const row = (title: string) => home().getByRole('article').filter({ hasText: title });
const message = (text: string) => page.locator('[data-chat-feed]').getByText(text);
const goHome = () => page.getByRole('navigation').getByText('For you').click();
const isInView = (shown: Locator) =>
  shown.evaluate((element) => {
    const { top, bottom } = element.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight;
  });

it('opens a result’s chat at its message, and has it read afterwards', async () => {
  const results = Array.from({ length: 40 }, (_, each) => ({ text: `Result ${each}\n\n${'It goes on. '.repeat(60)}` }));
  await addResults(journey.service, routine, results);
  await row('Result 39').waitFor();
  await row('Result 35').getByRole('heading').click();
  await expect.poll(() => isInView(message('Result 35'))).toBe(true);
  await shoot(page, 'home-result-in-chat');
  await goHome();
  await row('Result 35').getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: 'Remove from home' }).waitFor();
  expect(await page.getByRole('menuitem', { name: 'Mark all read' }).count()).toBe(0);
  await page.keyboard.press('Escape');
});

it('names a result in the composer of its chat', async () => {
  await row('Result 38').getByRole('button', { name: 'Chat' }).click();
  await page.locator('[data-chat-composer-shell]').getByText('Result 38').waitFor();
  await shoot(page, 'home-result-quoted');
  await goHome();
});

const panel = (name: string) => page.getByRole('complementary', { name });
const PLAN = '# Plan\n\nWe leave on 3 May. We come back on 9 May.\n';

it('lists all files of a routine, and shows one beside the chat, where a passage of it can be changed', async () => {
  const files = await Promise.all([storeText(page, 'Plan.md', PLAN), storeText(page, 'Costs.md', '# Costs\n\nNothing yet.')]);
  const results = files.map((file, each) => ({ text: `I’ve written file ${each}.`, file }));
  await addResults(journey.service, routine, results);
  await home().getByRole('button', { name: 'New content' }).click();
  await row('I’ve written file 1.').getByRole('button', { name: 'View all' }).click();
  const list = page.getByRole('dialog', { name: 'Artifacts' });
  await list.getByText('Costs.md').waitFor();
  await shoot(page, 'home-all-files');
  await journey.service.control('switch', { refuse: { route: 'POST /agent/for-you-home-delivery', code: 50000 } });
  await list.getByText('Plan.md').click();
  await page.getByText('Couldn’t load your home').waitFor();
  await shoot(page, 'home-file-refused');
  await page.getByRole('button', { name: 'Retry' }).click();
  await panel('Plan.md').getByText('We leave on 3 May').waitFor();
  await shoot(page, 'home-file-in-chat');

  await selectText(page, panel('Plan.md').locator('[data-correction-field]'), '9 May');
  await page.getByRole('menuitem', { name: 'Add to chat' }).click();
  await page.getByRole('button', { name: 'Annotation 1' }).waitFor();
  const field = page.locator('[data-chat-composer-shell]').getByRole('textbox');
  await field.fill('replace with "12 May"');
  await pressSend(field);
  await panel('Plan.md').getByText('We leave on 3 May. We come back on 12 May.').waitFor();
  await panel('Plan.md').getByRole('button', { name: 'Close' }).click();
  await list.waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Outputs' }).locator(':scope:focus').waitFor();
  await goHome();
  // Keys scroll the page, although the button that had the focus has gone.
  await page.locator('[data-screen-key]:focus').filter({ has: home() }).waitFor();
});

it('tells the service of each item that was in view for a second, once, and of none of the others', async () => {
  const told = async () => {
    const rows = await journey.service.control<HomeObservation[]>('home-observations');
    const visit = rows.at(-1)?.feed_session_id;
    return rows.flatMap((row) => (row.feed_session_id === visit && row.impression_at ? row.candidate_id : []));
  };
  const inView = () =>
    home()
      .locator('[data-home-item-id^=result]')
      .evaluateAll((rows) =>
        rows.flatMap((row) => {
          const { top, bottom, height } = row.getBoundingClientRect();
          const isInView = Math.min(bottom, innerHeight) - Math.max(top, 0) > height / 2;
          return isInView ? (row.getAttribute('data-home-item-id') ?? []) : [];
        }),
      );
  const rest = () => page.waitForTimeout(1200);
  const before = await told();
  await rest();
  const first = await inView();
  // The end of the list is there only for a moment.
  await home().getByRole('article').last().scrollIntoViewIfNeeded();
  const last = await inView();
  await row('Result 38').scrollIntoViewIfNeeded();
  const middle = await inView();
  await rest();
  await page.getByRole('navigation').getByText('Routines').click();
  await expect.poll(told).not.toEqual(before);
  const all = await told();
  expect(all.toSorted()).toEqual([...new Set([...first, ...middle])].toSorted());
  expect(all).not.toContain(last.at(-1));
});

it('opens the timeline of a session where a routine has found something', async () => {
  await goHome();
  await journey.service.control('switch', { questionPatience: 500 });
  await home().getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  const utterances = ['i will send the report by friday', 'what time does the train leave'].map((words, place) => {
    const startMs = 1000 + place * 10_000;
    return { words, startMs, endMs: startMs + 1500, source: 'microphone' };
  });
  await journey.service.control('utterances', { account: 1, utterances });
  await home().getByRole('button', { name: 'Stop listening' }).click();
  await home().getByRole('button', { name: 'New content' }).click();
  const found = home().getByRole('button', { name: 'Question keeper: What time does the train leave?' });
  await found.waitFor();
  await shoot(page, 'home-found-in-session');
  await found.click();
  const rows = page.getByRole('region', { name: 'Timeline' }).locator('[data-timeline-seq]');
  await expect.poll(() => isInView(rows.filter({ hasText: 'What time does the train leave?' }))).toBe(true);
  await shoot(page, 'home-found-in-timeline');
});
