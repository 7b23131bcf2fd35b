import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { componentCards } from '../tests/support/card-components.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations, storeTodos } from '../tests/support/stored-chats.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const MESSAGES = 10;
const todoCard = (id: number) => ({ cardId: `todo-${id}`, type: 'TodoCard', dataSource: { todo_id_strs: [String(id)] } });
const form = (id: number) => ({
  cardId: `form-${id}`,
  type: 'GenericCard',
  form: { fields: [{ id: 'note', label: 'Note', mode: 'text' }] },
  cta: { buttons: [{ label: 'Send', action: 'send' }] },
});
/** A tenth of 100 cards that fetch their content, and of 50 forms. */
const message = (index: number) => {
  const cards = Array.from({ length: 15 }, (_, each) => (each % 3 === 2 ? form(index * 15 + each) : todoCard(index * 10 + each + 1)));
  return { text: `Message ${index}`, cardsJson: cards.map((card) => JSON.stringify(card)) };
};

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeTodos(journey, 120);
  const hello = { role: 'user', text: 'Hello' };
  await storeConversations(journey, { Cards: [hello, ...Array.from({ length: MESSAGES }, (_, index) => message(index))], Empty: [hello] });
  page = await (await journey.restart()).page();
});

const openChat = async (title: string) => {
  await page.locator('[data-chat-session-id]', { hasText: title }).click();
  await page.locator('[data-chat-turn=user]:visible').first().waitFor({ state: 'attached' });
};
const countRequests = async (route: string) => {
  const requests = await journey.service.control<{ route: string }[]>('requests');
  return requests.filter((request) => request.route === route).length;
};

it('asks once for all forms, and once for each card that stays in view', async () => {
  await openChat('Cards');
  await page.waitForTimeout(1500);
  const seen = await page.locator('[data-visible=true]').count();
  const cards = await countRequests('POST /agent/todo-card-data');
  report({ name: 'requests for each card in view, of 100', value: cards / seen, unit: 'times', least: 1, most: 1 });
  report({ name: 'requests for 50 forms', value: await countRequests('POST /agent/card-form-state'), unit: 'requests', least: 1, most: 1 });
});

/** Up to the first message, a screen at a time. */
async function scrollThrough(): Promise<void> {
  const feed = [...document.querySelectorAll('[data-chat-feed]')].find((element) => element.clientHeight > 0);
  for (let top = feed?.scrollTop ?? 0; feed && top > 0; top -= feed.clientHeight / 2) {
    feed.scrollTop = top;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

it('stays smooth while cards are scrolled and drawn', async () => {
  const scrolling = await longestTaskWhile(page, () => page.evaluate(scrollThrough));
  report({
    name: 'scrolling through 100 cards and 50 forms, longest task',
    value: scrolling,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
  await openChat('Empty');
  await page.waitForTimeout(500);
  const drawing = await longestTaskWhile(page, async () => {
    await journey.service.control('message', { account: 1, chat_id: 3, cards: componentCards('all') });
    await page.waitForTimeout(1500);
  });
  report({ name: 'drawing all 33 components, longest task', value: drawing, unit: 'ms', most: 50, fixedWork: await timeOfFixedWork(page) });
});
