import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { storePastSession } from '../../support/meeting.ts';
import { placeAtRest } from '../../support/rest.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** The memory, from its overview to the sources of a topic. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
let page: Page;

const refuse = (route: string, times?: number) =>
  journey.service.control('switch', {
    refuse: { route: `POST /agent/${route}`, code: 50000, status: 500, message: 'The disk is full', times },
  });
/** News of the meetings before may have a page ask again at any time, and would take its failure away. */
const ALWAYS = 100;
const accept = () => journey.service.control('switch', { refuse: null });

const seen = { visible: true } as const;
const { button, answer } = within(() => page);
const heading = (name: string) => page.getByRole('heading', { name, exact: true }).filter(seen);
const card = (name: string) => page.getByRole('article').filter({ has: page.getByText(name, { exact: true }), ...seen });
const tab = (name: string) => page.getByRole('tab', { name }).filter(seen);
const panel = () => page.getByRole('tabpanel').filter(seen);
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
const more = () => page.locator('[data-detail-page-action=more]:visible');
const dialog = () => page.getByRole('alertdialog');

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000, taskPace: 100 });
  page = await journey.start().page();
  await storePastSession(
    journey.service,
    'Planning',
    3,
    'we begin with the launch in lisbon',
    'the launch is on the first of march',
    'somebody has to find a caterer',
  );
  await storePastSession(journey.service, 'Review', 1, 'the launch in lisbon is in four weeks', 'we have to invite the newspapers');
  await sendMessage(page, 'The caterer in Lisbon is booked.');
  await answer().getByText('you can find this again').waitFor();
});

it('leads from the overview to a topic, and from each of its moments to the source', async () => {
  await refuse('memory-home', ALWAYS);
  await button('Memory').click();
  await page.getByText('memory is offline').waitFor();
  // A 0 would say that all is lost.
  await button('Topics').waitFor();
  await shoot(page, 'overview-failed');
  await accept();
  await button('Retry').click();
  await button('1 Topics').waitFor();
  await button('Retry').waitFor({ state: 'detached' });
  await refuse('topic-list', ALWAYS);
  await button('1 Topics').click();
  await page.getByText("Couldn't load topics.").waitFor();
  await shoot(page, 'topics-failed');
  await accept();
  await button('Retry').click();
  await card('Lisbon').getByText('New', { exact: true }).waitFor();
  await shoot(page, 'topics');

  // It rises under the pointer, also at the edge that it leaves by that.
  const shift = () => card('Lisbon').evaluate((element) => new DOMMatrix(getComputedStyle(element).transform).f);
  await card('Lisbon').hover();
  await expect.poll(shift).toBe(-2);
  await heading('Topics').hover();
  await expect.poll(shift).toBe(0);
  const { x, y, height } = await placeAtRest(card('Lisbon'));
  const pointAtEdge = (place: number) => page.mouse.move(x + 50 + place, y + height - 1);
  await pointAtEdge(0);
  await expect.poll(shift).toBe(-2);
  for (let place = 1; place < 9; place++) {
    await pointAtEdge(place);
    expect(await shift()).toBe(-2);
  }

  await card('Lisbon')
    .getByRole('button', { name: /^Lisbon/ })
    .click();
  await heading('Lisbon').waitFor();
  await expect.poll(() => page.locator('[data-workspace-panel-titlebar]').getByText('Lisbon').count()).toBe(0);
  const newest = panel()
    .getByText(/Lisbon|lisbon/)
    .first();
  await expect.poll(() => newest.textContent()).toBe('The caterer in Lisbon is booked.');
  await shoot(page, 'topic');
  await panel().getByRole('link', { name: 'Recap' }).first().click();
  await page.getByRole('tab', { name: 'Transcript' }).filter(seen).waitFor();
});

it('has the task about a topic, and the file that came of it', async () => {
  await button('New chat').click();
  await sendMessage(page, 'Collect everything about Lisbon');
  await button('Accept').click();
  await page.getByRole('article').filter({ hasText: 'Done' }).last().waitFor();
  await openLink(page, 'zelu://memory/topics');
  await card('Lisbon').getByText('1 task', { exact: true }).waitFor();
  await card('Lisbon')
    .getByRole('button', { name: /^Lisbon/ })
    .click();
  await tab('Tasks').click();
  await panel()
    .getByRole('button', { name: /Collect/ })
    .waitFor();
  await shoot(page, 'topic-tasks');
  await tab('Files').click();
  await panel().getByRole('button').first().waitFor();
  await shoot(page, 'topic-files');
});

it('answers a question about the topic beside its page', async () => {
  await button('Ask Zelu').click();
  const field = page.getByRole('textbox', { name: /Zelu$/ }).filter(seen);
  await field.click();
  await page.keyboard.type('What is still open?');
  await pressSend(field);
  await answer()
    .getByText(/lisbon/i)
    .first()
    .waitFor();
  await shoot(page, 'topic-asked');
});

it('finds the topic by its name', async () => {
  await button('Memory').click();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('lisb');
  await page
    // There is a file "Lisbon.md", too.
    .getByRole('option', { name: /^Lisbon(?!\.)/ })
    .first()
    .click();
  await heading('Lisbon').waitFor();
});

it('says why a topic keeps its old name, and takes a new one for good', async () => {
  const rename = async () => {
    await more().click();
    await item('Rename').click();
    await dialog().getByRole('textbox').fill('Launch');
    await dialog().getByRole('button', { name: 'Save' }).click();
  };
  await refuse('topic-rename');
  await rename();
  await page.getByText("Couldn't rename this topic.").waitFor();
  await heading('Lisbon').waitFor();

  await rename();
  await heading('Launch').waitFor();
  await tab('Tasks').click();
  await panel()
    .getByRole('button', { name: /Collect/ })
    .click();
  // The task has the topic's new name as well.
  await button(/^Launch ?Topic/).waitFor();
  await button('Back').click();
  await button('Back').click();
  await card('Launch').waitFor();
});

it('joins later meetings to a topic whatever it is called', async () => {
  page = await (await journey.restart()).page();
  await storePastSession(journey.service, 'Venue', 0, 'the hall in lisbon has room for ninety people');
  await button('Memory').waitFor();
  await openLink(page, 'zelu://memory/topics');
  await card('Launch')
    .getByRole('button', { name: /^Launch/ })
    .click();
  await panel()
    .getByText(/ninety people/)
    .first()
    .waitFor();
});

it('forgets a topic for good', async () => {
  await more().click();
  await item('Forget this topic').click();
  await dialog().getByRole('button', { name: 'Forget this topic' }).click();
  await page.getByText('No topics in memory yet.').waitFor();
  await storePastSession(journey.service, 'Weather', 0, 'it rains in lisbon');
  await page.locator('[data-chat-session-id]', { hasText: 'Lisbon' }).first().waitFor();
  await button('Memory').click();
  await button('0 Topics').waitFor();
});
