import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeLongChat } from '../tests/support/stored-chats.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** Presses Enter, and answers after how many milliseconds the page has the first words of the answer. */
async function firstWords(): Promise<number> {
  const answers = () => [...document.querySelectorAll('[data-chat-turn=answer]')].filter((turn) => turn.textContent?.trim());
  const before = answers().length;
  const start = performance.now();
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  document.activeElement?.dispatchEvent(enter);
  while (answers().length === before) await new Promise(requestAnimationFrame);
  return performance.now() - start;
}

it('finds something among 10,000 messages', async () => {
  await storeSession(journey.service, journey.home);
  await storeLongChat(journey, 'Long', 10_000);
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'New chat' }).click();
  const field = page.getByRole('textbox', { name: /(Ask|Chat with) Zelu/ });
  const times: number[] = [];
  for (const number of [17, 2017, 4017, 6017, 8017, 9017, 9917]) {
    await field.fill(`Where is message ${number}?`);
    await page.locator('[aria-label="Send"]:enabled').waitFor();
    times.push(await page.evaluate(firstWords));
    await page.getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
  }
  report({ name: 'from Enter to the first words of an answer that searches 10,000 messages', value: median(times), unit: 'ms', most: 700 });
});
