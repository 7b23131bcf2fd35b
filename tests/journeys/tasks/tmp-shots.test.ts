import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
beforeAll(async () => {
  [page] = await openTwoWindows(journey);
  await page.getByRole('button', { name: 'New chat' }).click();
});
const titled = (subject: string) => `Collect everything about ${subject}`;
const card = (window: Page, subject: string) => window.getByRole('article').filter({ hasText: titled(subject) }).last();
const shots = async (name: string) => {
  for (const scheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme: scheme });
    for (const [width, height] of [[680, 600], [1440, 900]] as const) {
      await page.setViewportSize({ width, height });
      await page.waitForTimeout(400);
      await shoot(page, `${name}-${scheme}-${width}`);
    }
  }
  await page.emulateMedia({ colorScheme: 'light' });
};
it('shoots', async () => {
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
  await sendMessage(page, titled('Lisbon'));
  await card(page, 'Lisbon').getByText(titled('Lisbon')).click();
  await page.getByRole('button', { name: 'Accept' }).waitFor();
  await shots('suggested');
  await journey.service.control('switch', { taskPace: 4000 });
  await page.getByRole('button', { name: 'Accept' }).click();
  await page.getByText('Searched your messages').waitFor();
  await shots('active');
  await journey.service.control('switch', { taskPace: 100 });
  await page.getByText('Found one thing').first().waitFor();
  await shots('done');
  await page.getByRole('button', { name: 'Back' }).click();
  await sendMessage(page, titled('Atlantis'));
  await journey.service.control('switch', { refuse: { route: 'POST /agent/task-detail', code: 50000, times: 100 } });
  await card(page, 'Atlantis').getByText(titled('Atlantis')).click();
  await page.waitForTimeout(2000);
  await shots('failed');
  await page.getByRole('button', { name: 'Back' }).click();
  await journey.service.control('switch', { refuse: null, delay: { route: 'POST /agent/task-detail', ms: 8000 } });
  await sendMessage(page, titled('Porto'));
  await card(page, 'Porto').getByText(titled('Porto')).click();
  await page.waitForTimeout(500);
  await shots('loading');
});
