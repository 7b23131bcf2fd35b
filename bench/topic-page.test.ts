import type { Page } from 'playwright-core';
import { beforeAll, it, vi } from 'vitest';
import { ServiceContext } from '../service/context.ts';
import { memory } from '../service/memory/api.ts';
import { storeSession, waitForUser } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, report } from './support.ts';

const MOMENTS = 500;
const DAYS = 25;

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/** Writes of one thing for many days, as if it had been so for long. */
async function storeTopic(): Promise<void> {
  await journey.service.kill();
  const context = new ServiceContext({ directory: journey.home.serviceData, secret: journey.service.secret, origin: '' });
  memory(context);
  const { chats, broker } = context;
  const chat = chats.create(1, { type: 'main_chat', title: 'Notes' });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - DAYS * 24 * 3600_000 });
  for (let day = 0; day < DAYS; day++) {
    broker.commit(() => {
      for (let each = 0; each < MOMENTS / DAYS; each++)
        chats.messages.add(chat, { role: 'user', text: `The caterer in Lisbon has sent offer ${day}-${each}.` }, true);
    });
    vi.setSystemTime(Date.now() + 24 * 3600_000);
  }
  vi.useRealTimers();
  context.close();
  await journey.restartService();
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeTopic();
  page = await journey.start().page();
  await waitForUser(page);
});

/** Presses the button until it has gone. Runs in the page. */
async function loadAll(): Promise<void> {
  const find = (text: string) => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text);
  for (;;) {
    const more = find('Load more');
    if (!more && !find('Loading...')) return;
    more?.click();
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

it('shows a topic of which much was said without a pause', async () => {
  await openLink(page, 'zelu://memory/topics');
  await page.getByRole('article').getByRole('button').first().click();
  await page.getByRole('button', { name: 'Load more' }).waitFor();
  const loading = await longestTaskWhile(page, () => page.evaluate(loadAll));
  report({ name: `loading ${MOMENTS} moments of a topic, longest task`, value: loading, unit: 'ms', most: 50 });

  const tasks: number[] = [];
  for (let round = 0; round < 3; round++) {
    await openLink(page, 'zelu://memory/skills');
    await page.getByRole('heading', { name: 'Active' }).waitFor();
    const goBack = async () => {
      document.querySelector<HTMLElement>('[data-shell-action=back]')?.click();
      await new Promise((resolve) => setTimeout(resolve, 500));
    };
    tasks.push(await longestTaskWhile(page, () => page.evaluate(goBack)));
  }
  report({ name: `opening a topic with ${MOMENTS} moments, longest task`, value: Math.min(...tasks), unit: 'ms', most: 50 });
});
