import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { BUDGET, storePastSession, storeSessionOf } from '../../support/meeting.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** What home tells of the past, and what it no longer does. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let device: ZeluClient;

/** In minutes. */
const DAY = 24 * 60;

const home = () => page.locator('[data-home-feed]');
const row = (title: string | RegExp) => home().getByRole('article').filter({ hasText: title });
const { button } = within(() => page);

/** Answers its chat when its recap is there. */
async function hold(title: string, days: number, text: string): Promise<string> {
  const { chatId } = await storePastSession(journey.service, title, days, text);
  const statusOf = async () => (await device.recap.fetchRecapList({ listeningId: '', chatId: String(chatId) })).items[0]?.status;
  await expect.poll(statusOf).toBe('ready');
  return String(chatId);
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('shows no meeting that the user has declined', async () => {
  const meetings = [
    { title: 'Sales lunch', in: 10, lines: ['ATTENDEE;PARTSTAT=DECLINED:mailto:ada@example.com'] },
    { title: 'Contoso call', in: 19, people: ['Ben', 'Cleo'] },
    { title: 'Travel desk', in: 90, people: ['Dina'] },
    { title: 'Contoso call', in: -3 * DAY - 10, people: ['Ben', 'Cleo'] },
    { title: 'Launch check', in: -DAY - 10, people: ['Ben', 'Emil'] },
  ];
  expect(await connectCalendar(journey.service, device, calendarFile(meetings))).toBe(200);
  await row('Contoso call').waitFor();
  await home().getByRole('complementary').getByRole('region', { name: 'Contoso call' }).first().waitFor();
  await shootAll(page, 'past-declined');
  expect(await page.getByText('Sales lunch').count()).toBe(0);
});

it('shows of a routine that works at set times what it told last, and all of it to whoever asks for that', async () => {
  await device.routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: 'brief' });
  const id = await idOfRoutine(page, 'Morning brief');
  await addResults(journey.service, id, [
    { text: 'This is in your calendar:\n\nOld lunch' },
    { text: 'This was your meeting:\n\nNew lunch' },
  ]);
  await button('New content').click();
  await row('New lunch').waitFor();
  await expect.poll(() => row('Old lunch').count()).toBe(0);
  await shoot(page, 'past-brief');
  await button('Filter home').click();
  await page.getByRole('menuitemradio', { name: 'Morning brief' }).click();
  await row('Old lunch').waitFor();
  await shoot(page, 'past-brief-all');
  await button('Filter home').click();
  await page.getByRole('menuitemradio').first().click();
  await row('Old lunch').waitFor({ state: 'detached' });
});

it('prepares a meeting with what was said in it before, and says so where that is nothing', async () => {
  await row('Travel desk').getByRole('button', { name: 'Prep with Zelu' }).click();
  await page.getByText('I found nothing to prepare you with').waitFor();
  await shoot(page, 'past-nothing');
  await button('For you').click();
  await hold('Launch check', 1, 'the balloons are blue');
  await hold('Contoso call', 3, 'they want the contract in german');
  await row('Contoso call').getByRole('button', { name: 'Prep with Zelu' }).click();
  await page.getByText('I’ve written').waitFor();
  await shoot(page, 'past-prepared');
  await button('For you').click();
  await row('Contoso call').getByText('View meeting prep').click();
  await page.getByText('What was said before').first().waitFor();
  await shoot(page, 'past-page');
  expect(await page.getByText('balloons are blue').count()).toBe(0);
  await button('For you').click();
});

it('keeps nothing of a session that was deleted', async () => {
  await device.routine.enableRoutineTemplate({ templateId: 'decisions', enableRequestId: 'decisions' });
  const { chatId } = await storeSessionOf(journey.service, BUDGET, 'Contoso call');
  const decided = row('This was decided in');
  const hasTold = async () =>
    (await device.routine.listRoutines({ policy: 0 })).routines.some(({ name, unviewed }) => name === 'Decisions' && unviewed);
  await expect.poll(hasTold, { timeout: 30_000 }).toBe(true);
  await page.reload();
  await decided.waitFor();
  await shoot(page, 'past-decided');
  await device.chat.deleteChatSession({ chatId: String(chatId) });
  await decided.waitFor({ state: 'detached' });
  await shoot(page, 'past-deleted');
});

it('takes a deleted session out of a brief that tells of others as well', async () => {
  // What this one tells, the brief leaves out.
  await device.routine.updateRoutineStatus({ id: await idOfRoutine(page, 'Decisions'), status: 'paused' });
  const chatId = await hold('Hiring', 0, 'we offer the job to the first candidate');
  await hold('Fair', 0, 'the stand at the fair costs too much');
  const id = await idOfRoutine(page, 'Morning brief');
  await journey.service.control('routine', { account: 1, id, next_at: Math.floor(Date.now() / 1000) });
  const brief = row('Morning brief');
  const [offer, stand] = [/offer the job to the first candidate/i, /stand at the fair costs too much/i];
  await expect
    .poll(async () => (await device.routine.listRoutines({ policy: 0 })).routines.find((each) => each.id === id)?.lastRunAt)
    .toBeTruthy();
  await page.reload();
  await brief.getByText(offer).waitFor();
  await shoot(page, 'past-meetings');
  await device.chat.deleteChatSession({ chatId });
  await brief.getByText(offer).waitFor({ state: 'detached' });
  await brief.getByText(stand).waitFor();
  await shootAll(page, 'past-meetings-left');
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: 'Morning brief' }).click();
  const chat = page.locator('[data-chat-feed]');
  await chat.getByText(stand).waitFor();
  await shoot(page, 'past-meetings-chat');
  expect(await chat.getByText(offer).count()).toBe(0);
});
