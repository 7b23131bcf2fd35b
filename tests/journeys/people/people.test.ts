import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { storeSessionOf } from '../../support/meeting.ts';
import { shootAll } from '../../support/shots.ts';

/** Whom the user meets, from the first meeting on. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;

const seen = { visible: true } as const;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter(seen);
const row = (name: string) => page.locator('[data-person]').filter({ hasText: name, ...seen });
const card = (name: string) => page.locator('[data-person-card]').filter({ hasText: name, ...seen });
const section = (key: string) => page.locator(`[data-document-section=${key}]`).filter(seen);
const notice = (text: string) => page.locator('[data-zelu-toast]').getByText(text).last();
const openPeople = () => openLink(page, 'zelu://memory/people');
const openOverview = () => openLink(page, 'zelu://memory');

/** Stores a meeting with somebody, whose voice the user has named. */
async function meet(title: string, name: string, said: string): Promise<number> {
  const { chatId } = await storeSessionOf(journey.service, ['good morning', said], title);
  const target = { target_kind: 'new_manual_label', display_name: name };
  const write = { chat_id: chatId, asr_label: 'speaker_2', idempotency_key: `${chatId}` };
  const named = await askHome<{ display_name: string }>(journey.service, client, 'people-card-assign', { ...write, target });
  expect(named).toMatchObject({ display_name: name });
  return chatId;
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  page = await journey.start().page();
  page.setDefaultTimeout(15_000);
  await page.setViewportSize({ width: 1440, height: 900 });
  await button('Memory').waitFor();
});

it('invites to connect apps while nobody is known', async () => {
  await openOverview();
  await page.getByText('Connect your work apps').filter(seen).waitFor();
  await shootAll(page, 'people-overview-connect');
  await openPeople();
  await page.getByText('No one yet.').filter(seen).waitFor();
  await shootAll(page, 'people-nobody');
  await openOverview();
  await button('Connect work apps').click();
  await page.getByRole('dialog', { name: 'Settings' }).getByRole('heading', { name: 'Connectors' }).waitFor();
  await page.keyboard.press('Escape');
});

it('lists somebody after the second meeting, with all meetings and what was promised', async () => {
  await meet('Budget', 'Anna', 'i will send you the budget on friday');
  await meet('Launch', 'Anna', 'it was nice to see you');
  console.log(JSON.stringify(await askHome(journey.service, client, 'memory-people-list', {})));await new Promise(r=>setTimeout(r,2500));  console.log(JSON.stringify(await askHome(journey.service, client, 'memory-people-list', {})));
  await openPeople();
  await row('Anna').click();
  await section('meetings').getByText('Launch').waitFor();
  await section('meetings').getByText('Budget').waitFor();
  await section('promises').getByText('I will send you the budget on Friday.').waitFor();
  await shootAll(page, 'person');
});
