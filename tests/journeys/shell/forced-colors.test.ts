import type { Locator } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';

/** A user whose system gives all programs its own few colours. */

const journey = prepareJourneys({ withService: true });

const styleOf = (element: Locator, name: 'outlineStyle' | 'backgroundColor') =>
  element.evaluate((shown, property) => getComputedStyle(shown)[property], name);

it('keeps edges around surfaces, marks the current row, and paints nothing over the page', async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  const page = await journey.start().page();
  await waitForUser(page);
  await page.emulateMedia({ colorScheme: 'light', forcedColors: 'active' });
  await sendMessage(page, 'Remind me to call the bank tomorrow');
  const question = page.locator('[data-chat-turn=user] [data-surface]');
  const card = page.locator('[data-chat-turn=answer] article');
  const composer = page.locator('[data-surface]').filter({ has: page.getByRole('textbox', { name: /Zelu$/ }) });
  await card.waitFor();
  for (const surface of [question, card, composer]) expect(await styleOf(surface, 'outlineStyle')).toBe('solid');

  const [current, other] = [page.locator('[data-chat-session-id][aria-current]'), page.getByRole('button', { name: 'For you' })];
  await current.waitFor();
  expect(await styleOf(current, 'backgroundColor')).not.toBe(await styleOf(other, 'backgroundColor'));

  const top = await page.screenshot({ clip: { x: 600, y: 0, width: 400, height: 4 } });
  const { channels } = await sharp(top).stats();
  expect(Math.min(...channels.map(({ min }) => min))).toBe(255);

  await page.getByRole('button', { name: 'Account menu' }).press('Enter');
  const [here, elsewhere] = [page.locator('[role=menuitem]:focus'), page.getByRole('menuitem', { name: 'Log out' })];
  await here.waitFor();
  expect(await styleOf(here, 'backgroundColor')).not.toBe(await styleOf(elsewhere, 'backgroundColor'));
  await page.keyboard.press('Escape');

  await page.keyboard.press('Control+,');
  expect(await styleOf(page.getByRole('dialog'), 'outlineStyle')).toBe('solid');
});
