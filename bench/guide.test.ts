import { rmSync } from 'node:fs';
import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { letAnswerArrive, longestTaskWhile, report } from './support.ts';

const journey = prepareJourneys({ withService: true });
const PARAGRAPH = 'Mara moved the launch to **Thursday**, because `build 7` is signed only then.';

it('lets an answer arrive while the guide to listening waits for its page', async () => {
  rmSync(journey.home.preferences);
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await page.getByRole('dialog', { name: 'Let Zelu take notes for you' }).waitFor();
  await page.getByRole('button', { name: 'New chat' }).click();
  const text = Array.from({ length: 20_000 / PARAGRAPH.length }, () => PARAGRAPH).join('\n\n');
  const file = { name: 'Plan.md', mimeType: 'text/markdown', buffer: Buffer.from(text) };
  await page.locator('input[type=file]:not(:disabled)').last().setInputFiles(file);
  await page.getByRole('textbox', { name: 'Chat with Zelu' }).fill('Show me this file');
  await page.locator('[aria-label="Send"]:enabled').waitFor();
  const value = await longestTaskWhile(page, () => page.evaluate(letAnswerArrive));
  report({ name: 'a 20 KB answer while the guide waits, longest task', value, unit: 'ms', most: 50 });
});
