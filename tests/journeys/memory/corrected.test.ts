import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shootAll } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** What users correct in passing, and whom they tell of. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const seen = { visible: true } as const;
const { button, answer } = within(() => page);
const section = (key: string) => page.locator(`[data-document-section=${key}]`).filter(seen);

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
  await button('Memory').waitFor();
});

it('tells what the user has said of the same thing since, however they said it', async () => {
  await button('New chat').click();
  await sendMessage(page, 'Remember that I have choir on Tuesdays');
  await answer().getByText('Noted').waitFor();
  await button('New chat').click();
  await sendMessage(page, 'Choir has moved, it’s Mondays from now on');
  await answer()
    .getByText(/^(?:Noted|All right)/)
    .waitFor();
  await openLink(page, 'zelu://memory/about-you');
  await section('notes').getByText('I have choir on Mondays').waitFor();
  expect(await section('notes').getByText('Tuesdays').count()).toBe(0);
});

it('never tells what was taken back without what holds, and gives family a page', async () => {
  await button('New chat').click();
  await sendMessage(page, 'My sister Ida can’t eat peanuts, save that for me');
  await answer().getByText('Noted').waitFor();
  await sendMessage(page, 'No, it’s sesame she can’t eat.');
  await answer().getByText('Noted').waitFor();
  await button('New chat').click();
  await sendMessage(page, 'What can’t Ida eat?');
  await answer().getByText('My sister Ida can’t eat sesame').first().waitFor();
  await shootAll(page, 'corrected-answer');
  await sendMessage(page, 'Ida is a vet in Porto.');
  await answer()
    .getByText(/^(?:Noted|All right)/)
    .waitFor();
  await openLink(page, 'zelu://memory/about-you');
  await section('people').getByText('My sister Ida can’t eat sesame').waitFor();
  await shootAll(page, 'corrected-about-you');
  await openLink(page, 'zelu://memory/people');
  const person = page.locator('[data-person]').filter({ hasText: 'Ida', ...seen });
  await person.getByText('Sister').waitFor();
  await shootAll(page, 'family-list');
  await person.click();
  await section('about').getByText('Your sister').waitFor();
  await shootAll(page, 'family-page');
});
