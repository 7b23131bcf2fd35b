import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { within } from '../../support/within.ts';

/** A day with meetings: what home shows of them, and what Zelu does for them. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
let device: ZeluClient;

const MEETINGS = [
  { title: 'Budget review', in: 10, people: ['Leah Stern'] },
  { title: 'Design sync', in: 25, people: ['Leah Stern', 'Jonas'] },
];

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await journey.service.control('switch', { answerPace: 1000 });
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
});

const home = () => page.locator('[data-home-feed]');
const row = (title: string) => home().getByRole('article').filter({ hasText: title });
const { button } = within(() => page);
const rail = () => home().getByRole('complementary');
const day = () => rail().getByRole('region').first();
const block = (title: string) => day().getByRole('button', { name: title });
const placeOf = async (title: string) => (await block(title).first().boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };

const hours = () => day().locator('[class*=_hours_]');
async function isInView(): Promise<boolean> {
  const [{ y }, area] = [await placeOf('Budget review'), await hours().boundingBox()];
  return area !== null && y > area.y && y < area.y + area.height;
}

it('asks for a calendar, and shows the meetings of the day once there is one', async () => {
  await button('Dismiss iOS download card').click();
  await shoot(page, 'calendar-none');
  await button('Connect calendar').click();
  await page.getByRole('dialog').getByText('Google Calendar').waitFor();
  await page.keyboard.press('Escape');
  expect(await connectCalendar(journey.service, device, calendarFile(MEETINGS))).toBe(200);
  await block('Budget review').waitFor();
  const [first, second] = [await placeOf('Budget review'), await placeOf('Design sync')];
  expect(second.x).toBeGreaterThanOrEqual(first.x + first.width);
  expect(second.y).toBeLessThan(first.y + first.height);

  await button('Next day').click();
  await block('Budget review').waitFor({ state: 'detached' });
  await button('Today').click();
  await block('Budget review').waitFor();
  expect(await isInView()).toBe(true);
});

it('leaves the hours their room on a day with many holidays', async () => {
  const DAY = 24 * 60;
  const holidays = Array.from({ length: 14 }, (_, index) => {
    return { title: `Holiday ${index + 1}`, in: -2 * DAY, length: 4 * DAY, isAllDay: true };
  });
  await page.setViewportSize({ width: 1280, height: 600 });
  await connectCalendar(journey.service, device, calendarFile([...MEETINGS, ...holidays]));
  await block('Holiday 14').waitFor();
  await shoot(page, 'calendar-holidays');
  const [card, recaps] = await Promise.all([day().boundingBox(), day().getByRole('button', { name: 'All listening recap' }).boundingBox()]);
  expect(recaps?.y).toBeLessThan((card?.y ?? 0) + (card?.height ?? 0) - 20);
  expect((await hours().boundingBox())?.height).toBeGreaterThan(150);
  await expect.poll(isInView).toBe(true);
  await connectCalendar(journey.service, device, calendarFile(MEETINGS));
  await block('Holiday 14').waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('counts down to a meeting, and shows on its card what came of it', async () => {
  if (await button('New content').isVisible()) await button('New content').click();
  await row('Budget review')
    .getByText(/Starts in \d+m/)
    .waitFor();
  const control = rail().getByRole('region', { name: 'Budget review' });
  await control.getByText(/Starts in \d+m/).waitFor();
  await shoot(page, 'calendar-soon');
  await control.getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  await row('Budget review').getByRole('button', { name: 'Listening', exact: true }).click();
  await leaveListeningPage(page);
  await sound.server.say('microphone', 'We will send the report on Tuesday. Who calls the bank?');
  await rail().getByRole('button', { name: 'Stop listening' }).click();
  await row('Budget review').getByText('View listening recap').waitFor();
  // The list stays as it was read.
  const titles = () => home().getByRole('article').getByRole('heading').allTextContents();
  expect(await titles()).toEqual(['Budget review', 'Design sync']);
  await button('New content').click();
  await expect.poll(titles).toEqual(['Design sync', 'Budget review']);
  await expect.poll(() => day().locator('[data-column="1"]').count()).toBe(1);
  await shoot(page, 'calendar-recap');
});

it('prepares a meeting in a new chat, and keeps the page with the meeting', async () => {
  await row('Design sync').getByRole('button', { name: 'Prep with Zelu' }).click();
  await page.getByText('I’ve written').waitFor();
  await shoot(page, 'calendar-prepared');
  await sendMessage(page, 'When is my next meeting?');
  await page.getByText(/Your next meeting is “.+”, today/).waitFor();
  await button('For you').click();
  await row('Design sync').getByText('View meeting prep').click();
  await page.getByText('What was said before').first().waitFor();
  await shoot(page, 'calendar-prep');
  await button('For you').click();
});

it('says when the day can’t be read, while the list goes on', async () => {
  const refuse = { route: 'POST /agent/for-you-home-calendar', code: 50000, times: 1000 };
  await journey.service.control('switch', { refuse });
  await button('Previous day').click();
  await day().getByText("Couldn't load meetings.").waitFor();
  await shoot(page, 'calendar-failed');
  expect(await row('Design sync').count()).toBe(1);
  await journey.service.control('switch', { refuse: null });
  await day().getByRole('button', { name: 'Retry' }).click();
  await day().getByText("Couldn't load meetings.").waitFor({ state: 'detached' });
});
