import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations } from '../tests/support/stored-chats.ts';
import { speak } from '../tests/support/text-layout.ts';
import { letAnswerArrive, longestTaskWhile, median, report, timeOfFixedWork, usedMemory } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const conversation = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ role: index % 2 ? 'assistant' : 'user', text: `**Message ${index + 1}** of this chat.` }));
const PARAGRAPH = 'Mara moved the launch to **Thursday**, because `build 7` is signed only then; the [venue](https://example.com) knows.';
const LONG_FILE = Array.from({ length: 20_000 / PARAGRAPH.length }, () => PARAGRAPH).join('\n\n');

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, {
    Long: conversation(1000),
    Endless: conversation(3000),
    One: conversation(30),
    Two: conversation(30),
  });
  page = await journey.start().page();
});

const openChat = async (title: string) => {
  await page.locator('[data-chat-session-id]', { hasText: title }).click();
  await page.locator(`[data-chat-turn=answer]:visible`).first().waitFor();
};

it('holds no memory for chats that were left', async () => {
  const memoryAfter = async (changes: number) => {
    for (let each = 0; each < changes; each++) await openChat(each % 2 ? 'One' : 'Two');
    return usedMemory(page);
  };
  const early = await memoryAfter(20);
  report({
    name: 'memory after 100 changes between chats, against after 20',
    value: (await memoryAfter(80)) / early,
    unit: 'times',
    most: 1.2,
  });
});

/** Scrolls up until so many messages are there. */
async function drawAll(count: number): Promise<void> {
  const feed = [...document.querySelectorAll('[data-chat-feed]')].find((element) => element.clientHeight > 0);
  while (feed && feed.querySelectorAll('[data-chat-turn]').length < count) {
    feed.scrollTop = feed.scrollTop > 0 ? 0 : 1;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

it('draws a message with little memory', async () => {
  await openChat('Endless');
  const memoryWith = async (count: number) => {
    await page.evaluate(drawAll, count);
    return usedMemory(page);
  };
  const early = await memoryWith(1000);
  const value = ((await memoryWith(3000)) - early) / 2000 / 1024;
  report({ name: 'memory for each message drawn, between 1,000 and 3,000', value, unit: 'KB', most: 60 });
});

it.each([
  ['Endless', 3000, 75],
  ['Long', 1000, 50],
])('draws a long answer in the chat "%s"', async (title, count, most) => {
  await openChat(title);
  await page.evaluate(drawAll, count);
  const tasks: number[] = [];
  for (let round = 0; round < 5; round++) {
    const file = { name: 'Plan.md', mimeType: 'text/markdown', buffer: Buffer.from(LONG_FILE) };
    await page.locator('input[type=file]:not(:disabled)').last().setInputFiles(file);
    await page.getByRole('textbox', { name: 'Ask Zelu' }).fill('Show me this file');
    await page.locator('[aria-label="Send"]:enabled').waitFor();
    tasks.push(await longestTaskWhile(page, () => page.evaluate(letAnswerArrive), 'tdur'));
  }
  const name = `a 20 KB answer below ${count.toLocaleString('en')} messages, longest task`;
  report({ name, value: median(tasks), unit: 'ms', most, fixedWork: await timeOfFixedWork(page) });
});

/** React hands an element new properties whenever it draws what the element belongs to. */
function drawnMessages(): unknown[] {
  const turns = [...document.querySelectorAll('[data-chat-feed] [data-chat-turn]')];
  return turns.map(
    (turn) => (turn as unknown as Record<string, unknown>)[Object.keys(turn).find((key) => key.startsWith('__reactProps')) ?? ''],
  );
}

it('takes a key below a thousand messages, with nine files attached', async () => {
  const files = Array.from({ length: 9 }, (_, index) => ({ name: `Note ${index}.txt`, mimeType: 'text/plain', buffer: Buffer.from('x') }));
  await page.locator('input[type=file]:not(:disabled)').last().setInputFiles(files);
  await page.locator('[aria-label="Send"]:enabled').waitFor();
  await page.getByRole('textbox', { name: 'Ask Zelu' }).focus();
  await page.evaluate(`window.lastDrawn = (${drawnMessages})()`);
  const value = await longestTaskWhile(page, () => page.keyboard.type('The budget for the workshop', { delay: 30 }));
  report({ name: 'a key below 1,000 messages and nine files, longest task', value, unit: 'ms', most: 50 });
  const redrawn = await page.evaluate<number>(`(${drawnMessages})().filter((drawn, index) => drawn !== window.lastDrawn[index]).length`);
  report({ name: 'messages drawn again because of keys', value: redrawn, unit: '', most: 0 });
});

it('changes the language of a page with a thousand messages', async () => {
  await openChat('Long');
  await page.evaluate(drawAll, 1000);
  const tasks: number[] = [];
  for (const language of ['ja', 'de', 'zh-Hans', 'en']) {
    const change = async () => {
      await speak(page, language);
      await page.waitForTimeout(500);
    };
    tasks.push(await longestTaskWhile(page, change, 'tdur'));
  }
  const name = 'changing the language with a chat of 1,000 messages open, longest task';
  report({ name, value: Math.max(...tasks), unit: 'ms', most: 200, fixedWork: await timeOfFixedWork(page) });
});
