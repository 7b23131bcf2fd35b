import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { ChatMessageReference } from '../common/services/chat/chat.ts';
import { storeSession, waitForUser } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations } from '../tests/support/stored-chats.ts';
import { storeText } from '../tests/support/stored-files.ts';
import { longestTaskWhile, median, report, scrollThrough, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Travel: [{ role: 'user', text: 'Hello' }] });
  page = await journey.start().page();
  await waitForUser(page);
  await page.setViewportSize({ width: 1440, height: 900 });
});

/** Three bytes for each letter: no other text of this size is short enough to be drawn as Markdown. */
const LINE = '誰も読まなくてよい文章の一行で、幅よりも長いので次の行に続きます。';
const PARAGRAPHS = 950;
const PASSAGES = 20;

async function openBesideChat(): Promise<void> {
  const text = Array.from({ length: PARAGRAPHS }, (_, index) => `第${index}段落。${LINE.repeat(5)}`).join('\n\n');
  const refer = ChatMessageReference.create({ resourceIds: [await storeText(page, 'Long.md', text)] });
  await page.getByRole('button', { name: 'Travel', exact: true }).click();
  await page.evaluate((refer) => window.zelu?.chat.sendMessage({ chatId: '1', text: 'My text', refer }), refer);
  await page
    .getByRole('button', { name: /Long\.md$/ })
    .first()
    .click();
  await page.getByText(`第${PARAGRAPHS - 1}段落。`).waitFor();
}

async function mark(passage: string, number: number): Promise<void> {
  await page.evaluate((passage) => {
    const nodes = document.createTreeWalker(document.querySelector('[data-correction-field]') as Element, NodeFilter.SHOW_TEXT);
    while (nodes.nextNode() && !nodes.currentNode.textContent?.startsWith(passage)) {}
    const { currentNode } = nodes;
    currentNode.parentElement?.scrollIntoView({ block: 'center' });
    getSelection()?.setBaseAndExtent(currentNode, 0, currentNode, passage.length);
    currentNode.parentElement?.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  }, passage);
  await page.getByRole('menuitem', { name: 'Add to chat' }).click();
  await page.getByRole('button', { name: `Annotation ${number}`, exact: true }).waitFor();
}

it('scrolls through a long text with many marked passages', async () => {
  await openBesideChat();
  for (let each = 0; each < PASSAGES; each++) await mark(`第${Math.floor((each * PARAGRAPHS) / PASSAGES)}段落。`, each + 1);
  const scroll = () => page.evaluate(scrollThrough, '[data-correction-field]');
  const tasks: number[] = [];
  for (let round = 0; round < 3; round++) tasks.push(await longestTaskWhile(page, scroll, 'tdur'));
  const fixedWork = await timeOfFixedWork(page);
  const name = `scrolling through a text of 500 KB with ${PASSAGES} annotations, longest task`;
  report({ name, value: median(tasks), unit: 'ms', most: 50, fixedWork });
});
