import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { HomeCalendarDay } from '../../../common/calendar/home-calendar.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { answerInBrowser, startSignedInClient, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { calendarFile } from '../../support/calendar.ts';
import { faintTexts } from '../../support/colors.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { startIsOver } from '../../support/pill.ts';
import { shoot } from '../../support/shots.ts';
import { systemSettings } from '../../support/system-settings.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** A user who connects calendars in the settings, on a computer that has one of its own. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;

const addresses = () => join(journey.home.directory, 'addresses');
const folder = () => join(journey.home.directory, 'calendars');
const { settings } = within(() => page);
const row = (name: string) => page.locator(`[data-connector=${name}]`);
const press = (name: string) => settings().getByRole('button', { name }).click();
const answerSystem = (isAllowed: boolean) => page.once('dialog', (dialog) => (isAllowed ? dialog.accept() : dialog.dismiss()));

/** The meetings that home shows for the next two days, as they are now. */
async function meetings(): Promise<string[]> {
  const read = (later: number) =>
    askHome<HomeCalendarDay>(journey.service, client, 'for-you-home-calendar', {
      ...{ scope: 'day', timezone: 'UTC' },
      date: new Date(Date.now() + later * 24 * 60 * 60 * 1000).toISOString().slice(0, 10),
    });
  const days = await Promise.all([read(0), read(1)]);
  return [...new Set(days.flatMap(({ meetings }) => meetings.map(({ title }) => title)))].sort();
}

beforeAll(async () => {
  mkdirSync(folder());
  writeFileSync(join(folder(), 'home.ics'), calendarFile([{ title: 'Dentist', in: 60 }]));
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  const application = journey.start({
    ZELU_DEV_PLATFORM: 'darwin',
    ZELU_CALENDARS: folder(),
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: addresses(),
  });
  page = await application.page();
  await waitForUser(page);
  await startIsOver(page);
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await page.getByRole('navigation', { name: 'Settings sections' }).getByRole('button', { name: 'Connectors' }).click();
});

it('takes the calendar file that the user has chosen in the browser, and no other one', async () => {
  await row('apple_calendar').waitFor();
  await shoot(page, 'connectors');
  await page.emulateMedia({ colorScheme: 'dark' });
  await page.setViewportSize({ width: 680, height: 600 });
  await shoot(page, 'connectors-narrow');
  await page.setViewportSize({ width: 1280, height: 840 });
  await page.emulateMedia({ colorScheme: null });
  await press('Connect — Google Calendar');
  const address = await until(() => existsSync(addresses()) && readFileSync(addresses(), 'utf8').trim(), 'the page in the browser');
  const choose = (browser: Page, text: string) => {
    const path = join(journey.home.directory, 'calendar.ics');
    writeFileSync(path, text);
    return browser.getByLabel('Calendar file').setInputFiles(path);
  };
  await answerInBrowser(journey.service, address, 'Allow', async (browser) => {
    await shoot(browser, 'connectors-consent');
    const refusals = [
      [' '.repeat(21 * 1024 * 1024), 'This file is larger than 20 MB.'],
      ['', 'This is no calendar file.'],
      ['Dear diary', 'This is no calendar file.'],
    ] as const;
    for (const [text, refusal] of refusals) {
      await choose(browser, text);
      const answered = browser.waitForResponse(/calendar\?attempt/);
      await browser.getByRole('button', { name: 'Allow' }).click();
      await answered;
      await browser.getByText(refusal).waitFor();
    }
    await shoot(browser, 'connectors-no-calendar');
    await browser.emulateMedia({ colorScheme: 'dark' });
    await shoot(browser, 'connectors-no-calendar-dark');
    expect(await settings().getByText('Connected').count()).toBe(0);
    await choose(browser, calendarFile([{ title: 'Review', in: 10, people: ['Ana Lima'] }]));
  });
  await row('googlecalendar').getByText('Connected').waitFor();
  expect(await meetings()).toEqual(['Review']);
  expect(await faintTexts(settings())).toEqual([]);
});

it('asks the system for the calendar of this computer, and leads to its settings after a refusal', async () => {
  answerSystem(false);
  await press('Connect — Apple Calendar');
  await row('apple_calendar').getByText('Allow calendar access in System Settings').waitFor();
  await press('Connect — Apple Calendar');
  const system = await systemSettings(page);
  await system.getByRole('switch', { name: 'Calendars' }).click();
  await system.keyboard.press('Escape').catch(() => {});
  expect(await meetings()).toEqual(['Review']);
});

it('follows that calendar until the user disconnects it', async () => {
  await press('Connect — Apple Calendar');
  await row('apple_calendar').getByText('Connected', { exact: true }).waitFor();
  await expect.poll(meetings).toEqual(['Dentist', 'Review']);
  const names = await settings()
    .locator('[data-connector]')
    .evaluateAll((rows) => rows.map((row) => row.getAttribute('data-connector')));
  expect(names).toEqual(['googlecalendar', 'apple_calendar', 'outlook', 'gmail', 'slack']);
  await shoot(page, 'connectors-connected');
  const events = [
    { title: 'Dentist', in: 60 },
    { title: 'Swimming', in: 120 },
  ];
  writeFileSync(join(folder(), 'home.ics'), calendarFile(events));
  await expect.poll(meetings).toEqual(['Dentist', 'Review', 'Swimming']);

  await press('Connected — Apple Calendar');
  await shoot(page, 'connectors-own-calendar');
  await page.getByRole('dialog', { name: 'Apple Calendar' }).getByRole('button', { name: 'Disconnect' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' }).click();
  await page.getByRole('dialog', { name: 'Apple Calendar' }).getByRole('button', { name: 'Connect' }).waitFor();
  expect(await meetings()).toEqual(['Review']);
});
