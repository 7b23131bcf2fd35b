import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeLongChat } from '../tests/support/stored-chats.ts';
import { letAnswerArrive, longestTaskWhile, report, showWholeChat } from './support.ts';

const journey = prepareJourneys({ withService: true });

it('lets an answer of 20 KB grow in a chat of 1,000 messages', async () => {
  await storeSession(journey.service, journey.home);
  await storeLongChat(journey, 'Long', 1000);
  const page = await journey.start().page();
  await page.locator('[data-chat-session-id]').first().click();
  await showWholeChat(page);

  const buffer = Buffer.from('A paragraph as people write them, with some thirty words or so in it. '.repeat(5).concat('\n\n').repeat(57));
  await page.locator('input[type=file]').setInputFiles({ name: 'long.md', mimeType: 'text/markdown', buffer });
  await page.getByRole('textbox', { name: 'Ask Zelu' }).fill('Show me this file');
  await page.locator('[aria-label="Send"]:enabled').waitFor();
  const value = await longestTaskWhile(page, () => page.evaluate(letAnswerArrive));
  report({ name: 'an answer of 20 KB grows in a chat of 1,000 messages, longest task', value, unit: 'ms', most: 50 });
});
