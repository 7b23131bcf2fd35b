import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';

const journey = prepareJourneys({ withService: true });

/** The user's other device. */
const signInElsewhere = () => startSignedInClient(journey, `${journey.home.userData}-other`);

const dialog = (page: Page) => page.getByRole('dialog', { name: 'Settings' });

it('shows the routines that work for the user, and does without them while the service refuses', async () => {
  await storeSession(journey.service, journey.home);
  const { routine } = await signInElsewhere();
  const enable = (templateId: string) => routine.enableRoutineTemplate({ templateId, enableRequestId: templateId });
  await enable('morning-brief');
  await journey.service.control('switch', { refuse: { route: 'Routine.listRoutines', code: 1, times: 100 } });

  const page = await journey.start().page();
  const places = page.getByRole('navigation', { name: 'Main navigation' });
  const avatars = places.locator('[data-route-id=sidekick] [data-routine-avatar]');
  await places.getByRole('button', { name: 'Routines' }).click();
  await page.getByRole('button', { name: 'Memory', exact: true }).click();
  expect(await avatars.count()).toBe(0);

  await journey.service.control('switch', { refuse: null });
  for (const template of ['meeting-follow-up', 'weekly-review', 'question-keeper']) await enable(template);
  await expect.poll(() => avatars.count()).toBe(3);
});

it('leaves the keys to the page that the pointer opens, and the focus in sight when it hides', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const place = page.getByRole('navigation', { name: 'Main navigation' }).getByRole('button', { name: 'Routines' });
  const focused = (selector: string) => page.evaluate((selector) => document.activeElement?.matches(selector), selector);
  await place.click();
  await expect.poll(() => focused('[data-screen-key]:not([aria-hidden])')).toBe(true);
  await place.focus();
  await page.keyboard.press('Control+B');
  await expect.poll(() => focused('[data-shell-part=sidebar-toggle]')).toBe(true);
});

it('opens the settings from the tray and the account menu, and keeps a chosen theme', async () => {
  await storeSession(journey.service, journey.home);
  let page = await journey.start().page();
  const accountMenu = () => page.getByRole('button', { name: 'Account menu' });
  await accountMenu().waitFor();
  await journey.desktop.bus.clickTray('Settings');
  await dialog(page).getByRole('textbox', { name: 'Name' }).waitFor();
  await page.keyboard.press('Escape');
  await dialog(page).waitFor({ state: 'detached' });

  await accountMenu().click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await dialog(page).getByRole('radio', { name: 'Dark' }).click();
  const colors = () => page.evaluate(() => getComputedStyle(document.documentElement).colorScheme);
  await expect.poll(colors).toBe('dark');
  page = await (await journey.restart()).page();
  await accountMenu().waitFor();
  expect(await colors()).toBe('dark');
});
