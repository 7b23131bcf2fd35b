import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await (await journey.restart()).page();
  await page.getByRole('button', { name: 'New chat' }).waitFor();
});
const button = (name: string) => page.getByRole('button', { name, exact: true });
it('hangs', async () => {
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Debugger.enable');
  await button('New chat').click();
  const field = page.getByRole('textbox', { name: /(Ask|Chat with) Zelu/ });
  await field.fill('Hello');
  await field.press('Enter');
  await page.locator('[data-chat-turn=answer]').waitFor();
  await button('Stop replying').waitFor({ state: 'detached' });
  const text = Array.from({ length: 400 }, (_, index) => `Paragraph ${index} of a long story that nobody has to read.`).join('\n\n');
  await page.locator('input[type=file]').last().setInputFiles({ name: 'Story.md', mimeType: 'text/markdown', buffer: Buffer.from(text) });
  await button('Remove attachment: Story.md').waitFor();
  await journey.service.control('switch', { answerPace: 16 });
  await field.fill('Show me this file');
  await page.waitForTimeout(500);
  await field.press('Enter');
  await cdp.send('Debugger.disable');
  await cdp.send('Performance.enable');
  const metrics = async () => Object.fromEntries((await cdp.send('Performance.getMetrics')).metrics.map(({ name, value }) => [name, value]));
  const measure = async (label: string) => {
    const before = await metrics();
    await new Promise((r) => setTimeout(r, 2500));
    const after = await metrics();
    const d = (k: string) => Math.round((after[k]! - before[k]!) * (k.endsWith('Count') ? 1 : 1000));
    console.log(label, ['LayoutDuration', 'RecalcStyleDuration', 'ScriptDuration', 'TaskDuration', 'LayoutCount', 'RecalcStyleCount'].map((k) => `${k} ${d(k)}`).join(', '), 'nodes', after.Nodes, await page.evaluate(() => `${document.getAnimations().length} animations, ${document.querySelectorAll('[data-chat-turn=answer]:last-child span').length} spans`));
  };
  await page.waitForTimeout(5000);
  await measure('base');
  await page.addStyleTag({ content: '[data-chat-feed] [data-chat-turn=answer] * { animation: none !important; }' });
  await page.waitForTimeout(300);
  await measure('no animation');
  await measure('no animation');
}, 60_000);
