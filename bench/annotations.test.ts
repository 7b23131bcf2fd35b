import { it } from 'vitest';
import { ChatMessageReference } from '../common/services/chat/chat.ts';
import { storeSession, waitForUser } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations } from '../tests/support/stored-chats.ts';
import { storeText } from '../tests/support/stored-files.ts';
import { longestTaskWhile, median, report, scrollThrough, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true, page: 'workspace' });

it('scrolls through a document with many marked passages', async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Travel: [{ role: 'user', text: 'Hello' }] });
  const page = await journey.start().page();
  await waitForUser(page);
  // Longer ones are shown as they are written, and have no passages to mark.
  const parts = Array.from({ length: 900 }, (_, part) => `## Part${part}\n\n${`Words of part number ${part}. `.repeat(8)}`);
  const file = await storeText(page, 'Long.md', parts.join('\n\n').slice(0, 199_000));
  await page.getByRole('button', { name: 'Travel', exact: true }).click();
  const refer = ChatMessageReference.create({ resourceIds: [file] });
  await page.evaluate((refer) => window.zelu?.chat.sendMessage({ chatId: '2', text: 'My plan', refer }), refer);
  await page
    .getByRole('button', { name: /Long\.md$/ })
    .first()
    .click();
  const panel = page.getByRole('complementary', { name: 'Long.md' });
  for (let passage = 0; passage < 20; passage++) {
    const heading = panel.getByText(`Part${passage * 3}`, { exact: true });
    await heading.dblclick({ position: { x: 15, y: 10 } });
    await panel.getByRole('menuitem', { name: 'Add to chat' }).click();
  }
  const scroll = () => page.evaluate(scrollThrough, '[data-file-preview-document]');
  const tasks: number[] = [];
  for (let round = 0; round < 3; round++) tasks.push(await longestTaskWhile(page, scroll, 'tdur'));
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'scrolling a document with 20 annotations, longest task', value: median(tasks), unit: 'ms', most: 50, fixedWork });
});
