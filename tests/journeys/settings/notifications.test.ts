import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { BUDGET, storeSessionOf, TRAVEL } from '../../support/meeting.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { startIsOver } from '../../support/pill.ts';
import { shoot } from '../../support/shots.ts';
import { systemSettings } from '../../support/system-settings.ts';
import { remind } from '../../support/todos.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** A user who doesn't want to be told everything. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const { settings } = within(() => page);
const toggle = (name: string) => settings().getByRole('switch', { name });
const isOn = (name: string) => toggle(name).getAttribute('aria-checked');
const PUSH = 'Push notifications';
const RECAPS = 'Listening recap notifications';

async function start(env: NodeJS.ProcessEnv = {}): Promise<void> {
  page = await (await journey.restart(env)).page();
  await waitForUser(page);
  await startIsOver(page);
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await toggle(PUSH).waitFor();
}

async function flip(name: string, on: boolean): Promise<void> {
  await toggle(name).click();
  await expect.poll(() => isOn(name)).toBe(String(on));
  await until(() => toggle(name).isEnabled(), 'the end of saving');
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await start();
});

it('shows no banner that the user has switched off', async () => {
  const other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
  const told = () => journey.desktop.bus.notifications.map(({ title, body }) => (title === 'Reminder' ? body : title));
  await flip(RECAPS, false);
  await other.activate();
  await storeSessionOf(journey.service, BUDGET);
  // Once the recap is written, it gives the session its name.
  await page
    .getByText(/^Budget/)
    .first()
    .waitFor({ state: 'attached' });
  await remind(page, 'Stretch');
  await expect.poll(told).toEqual(['Stretch']);

  await flip(PUSH, false);
  const due = Date.now() + 2000;
  await remind(page, 'Nobody wants to know');
  await flip(RECAPS, true);
  await until(() => Date.now() > due + 1000, 'the time of the to-do');
  await flip(PUSH, true);
  await other.activate();
  await storeSessionOf(journey.service, TRAVEL);
  await expect.poll(told).toEqual(['Stretch', 'Recap ready']);
});

it("follows the system's own switch on macOS, and leads to it", async () => {
  await start({ ZELU_DEV_PLATFORM: 'darwin' });
  expect([await isOn(PUSH), await toggle(RECAPS).isDisabled()]).toEqual(['false', true]);
  page.once('dialog', (dialog) => dialog.accept());
  await flip(PUSH, true);
  await toggle(RECAPS).scrollIntoViewIfNeeded();
  await shoot(page, 'settings-notifications');
  await expect.poll(() => toggle(RECAPS).isEnabled()).toBe(true);
  await toggle(PUSH).click();
  const system = await systemSettings(page);
  expect(await isOn(PUSH)).toBe('true');
  await system.getByRole('switch', { name: 'Notifications' }).uncheck();
  await expect.poll(() => isOn(PUSH)).toBe('false');
});
