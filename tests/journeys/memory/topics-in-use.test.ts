import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { storePastSession } from '../../support/meeting.ts';

/** Where a topic shows up beside its own page. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000, taskPace: 100 });
  page = await journey.start().page();
  await storePastSession(
    journey.service,
    'Launch planning',
    3,
    'we begin with the launch in lisbon',
    'the launch is on the first of march',
    'somebody has to find a caterer',
  );
  await storePastSession(journey.service, 'Launch review', 1, 'the launch in lisbon is in four weeks', 'we have to invite the newspapers');
  // Their recaps name them.
  await page
    .locator('[data-chat-session-id]', { hasText: /^Launch$/ })
    .nth(1)
    .waitFor();
});

it('shows the card of a topic with the answer to a question about it', async () => {
  await sendMessage(page, 'The caterer in Lisbon is booked.');
  await page.getByText('you can find this again').waitFor();
  await sendMessage(page, 'What do you know about Lisbon?');
  const card = page.getByRole('article').filter({ hasText: 'Topic' }).last();
  await card.getByText('Lisbon', { exact: true }).waitFor();
  await card.getByText('The caterer in Lisbon is booked.').waitFor();
});

it('names the topic on its task, and in the recap of its meeting', async () => {
  await sendMessage(page, 'Collect everything about Lisbon');
  await page.getByRole('article').filter({ hasText: 'Collect everything' }).last().getByText('Lisbon', { exact: true }).waitFor();
  await page.locator('[data-chat-session-id]', { hasText: 'Launch' }).first().click();
  await page.locator('main article:visible').last().click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Lisbon' }).waitFor();
});
