import type { Page } from 'playwright-core';
import { beforeAll, describe, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations } from '../tests/support/stored-chats.ts';
import { longestTaskWhile, median, processTree, report, showWholeChat, ticksOf, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/** What each form of the glass needs to be shown on this computer. */
const FORMS = [
  ['style-sheet', {}],
  ['drawn', { ZELU_DEV_PLATFORM: 'darwin', ZELU_DEV_GRAPHICS_CARD: '1' }],
] as const;

const MESSAGES = Array.from({ length: 1000 }, (_, index) => ({
  role: index % 2 ? 'assistant' : 'user',
  text: index === 0 ? 'Message 1.' : 'It is **as long** as most are, so that its lines fill the width of the composer.',
}));

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Long: MESSAGES });
  page = await journey.start().page();
  await openChat();
  await showWholeChat(page);
});

const openChat = () => page.locator('[data-chat-session-id]', { hasText: 'Long' }).click();

/** Scrolls the chat a little in each of so many pictures. */
async function scroll(pictures: number): Promise<void> {
  const feed = [...document.querySelectorAll('[data-chat-feed]')].find((element) => element.clientHeight > 0);
  if (!feed) throw new Error('There is no chat.');
  feed.scrollTop = feed.scrollHeight / 2;
  for (let picture = 0; picture < pictures; picture++) {
    await new Promise(requestAnimationFrame);
    feed.scrollTop += 12;
  }
}

const FLAT = `:root {
  --zelu-glass-fill: var(--zelu-surface) !important; --zelu-glass-filter: none !important;
  --zelu-glass-light-sharp: transparent !important; --zelu-glass-light-soft: transparent !important;
}`;

it('scrolls a chat beneath glass for what it costs beneath a plain surface', async () => {
  const pids = processTree(journey.application.launcher.pid as number);
  const measure = async () => {
    await page.evaluate(scroll, 20);
    const before = ticksOf(pids);
    await page.evaluate(scroll, 300);
    return ticksOf(pids) - before;
  };
  const [glass, flat]: [number[], number[]] = [[], []];
  for (let round = 0; round < 7; round++) {
    glass.push(await measure());
    const style = await page.addStyleTag({ content: FLAT });
    flat.push(await measure());
    await style.evaluate((element) => (element as Element).remove());
  }
  const value = median(glass) / median(flat);
  report({ name: 'scrolling 1,000 messages beneath glass, against a plain surface', value, unit: 'times', most: 1.1 });
});

describe.each(FORMS)('of %s glass', (form, env) => {
  beforeAll(async () => {
    page = await (await journey.restart(env)).page();
    await openChat();
  });

  it('a composer grows to ten lines in short tasks', async () => {
    const field = page.getByRole('textbox', { name: 'Ask Zelu' });
    const write = async () => {
      await field.focus();
      for (let line = 0; line < 10; line++) {
        await page.keyboard.type(`Line ${line}`, { delay: 20 });
        await page.keyboard.press('Shift+Enter');
      }
    };
    const tasks: number[] = [];
    for (let round = 0; round < 3; round++) {
      tasks.push(await longestTaskWhile(page, write, 'tdur'));
      await field.fill('');
    }
    const fixedWork = await timeOfFixedWork(page);
    report({ name: `a composer of ${form} glass grows to ten lines, longest task`, value: median(tasks), unit: 'ms', most: 50, fixedWork });
  });
});
