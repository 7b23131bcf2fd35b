import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { storePastSession } from '../../support/meeting.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { within } from '../../support/within.ts';

/** What home begins with after some days of meetings. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let device: ZeluClient;

/** Where it is ten in the morning now, and all that is told belongs to one day. */
function morningZone(): string {
  const later = ((10 - new Date().getUTCHours() + 35) % 24) - 11;
  return `Etc/GMT${later > 0 ? '-' : '+'}${Math.abs(later)}`;
}

const WORDS = ['We will move the launch to the second of May.', 'I will send the new prices to Jonas.', 'Who calls the printer?'];
const plannedAt = Date.now();
const HOUR = 60;
const DAY = 24 * HOUR;

beforeAll(async () => {
  const { service, home } = journey;
  await storeSession(service, home);
  page = await journey.start({ TZ: morningZone() }).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  device = await startSignedInClient(journey, join(home.directory, 'other-device'));
  const meetings = [
    ...[1, 2, 3].map((days) => ({ title: `Planning ${days}`, in: -days * DAY, people: ['Leah Stern'] })),
    { title: 'On call', in: -3 * DAY, length: 5 * DAY },
    { title: 'Focus time', in: -2 * HOUR, length: 5 * HOUR },
    { title: 'Marketing sync', in: -HOUR, people: ['Leah Stern'] },
    { title: 'Pricing call', in: 12, people: ['Jonas Beck'] },
    { title: 'Lunch with Mara', in: 3 * HOUR, people: ['Mara Voss'] },
    { title: 'Brunch', in: DAY - 5, people: ['Mara Voss'] },
  ];
  expect(await connectCalendar(service, device, calendarFile(meetings, plannedAt))).toBe(200);
  for (const days of [3, 2, 1, 1 / 24]) await storePastSession(service, 'What was said', days, ...WORDS);
  await addResults(service, await idOfRoutine(page, 'To-dos'), [{ text: 'Two mails wait for an answer' }]);
});

const home = () => page.locator('[data-home-feed]');
const { button } = within(() => page);
const titles = () => home().getByRole('article').getByRole('heading').allTextContents();

it('begins with the next meeting, then tells what is new today, and then what else comes', async () => {
  await button('Dismiss iOS download card').click();
  const expected = [
    ...['Pricing call', 'Two mails wait for an answer', 'Marketing sync'],
    ...['Focus time', 'Lunch with Mara', 'Brunch', 'Planning 1', 'Planning 2', 'Planning 3'],
  ];
  await expect
    .poll(async () => {
      if (await button('New content').isVisible()) await button('New content').click();
      return titles();
    })
    .toEqual(expected);
  await shootAll(page, 'home-morning');
});

it('tells the time as the clock of this device does, wherever another one of the user is', async () => {
  await device.routine.listRoutines({ policy: 0 });
  await page.reload();
  const start = new Date(plannedAt + 12 * 60_000);
  const clock = new Intl.DateTimeFormat('en', { timeZone: morningZone(), hour: 'numeric', minute: '2-digit' }).format(start);
  await home()
    .getByRole('article')
    .getByText(`Today, ${clock.split(' ')[0]}`)
    .waitFor();
});

it('shows on the first screen of a small window what comes next and what is new', async () => {
  await page.setViewportSize({ width: 960, height: 600 });
  for (const title of ['Pricing call', 'Two mails wait for an answer']) {
    const heading = home().getByRole('article').getByRole('heading', { name: title });
    await expect.poll(async () => ((await heading.boundingBox())?.y ?? Infinity) + 20).toBeLessThan(600);
  }
  await shoot(page, 'home-small');
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('leaves the list as it is when a meeting ends, and then shows its recap below the next one', async () => {
  const control = home().getByRole('complementary').getByRole('region', { name: 'Pricing call' });
  await control.getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  const utterances = WORDS.map((words, place) => {
    return { words, startMs: place * 1000, endMs: place * 1000 + 900, source: 'microphone' };
  });
  await journey.service.control('utterances', { account: 1, utterances });
  await home().getByRole('complementary').getByRole('button', { name: 'Stop listening' }).click();
  const row = home().getByRole('article').filter({ hasText: 'Pricing call' });
  await row.getByText('View listening recap').waitFor();
  expect((await titles())[0]).toBe('Pricing call');
  await button('New content').click();
  await expect.poll(async () => (await titles()).slice(0, 3)).toEqual(['Focus time', 'Pricing call', 'Two mails wait for an answer']);
  await shootAll(page, 'home-after-meeting');
  await page.getByRole('navigation').locator('[data-chat-session-type=listening_chat]').filter({ hasText: 'Pricing call' }).waitFor();
});
