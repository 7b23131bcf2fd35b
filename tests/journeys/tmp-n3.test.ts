import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { prepareSound } from '../support/sound.ts';
import { storeConversations } from '../support/stored-chats.ts';
import { openLink } from '../support/links.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
process.env.JOURNEY_SWITCHES = '';
let page: Page;
const MESSAGES = Array.from({ length: 60 }, (_, index) => ({
  role: index % 2 ? 'assistant' : 'user',
  text: 'It is **as long** as most are, so that its lines fill the width of the composer, and then some more of it, because text must run below.',
}));
const DIR = '/tmp/n3x/app';
async function shoot(name: string) {
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme });
    await page.waitForTimeout(700);
    await page.screenshot({ path: `${DIR}/${name}-${colorScheme}.png` });
  }
}
beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Long: MESSAGES });
  page = await journey.start({ ZELU_DEV_PLATFORM: 'darwin' }).page();
  page.on('console', (m) => ['error', 'warning'].includes(m.type()) && !m.text().includes('GL Driver') && console.log(m.text().slice(0, 200)));
});
it('shows', async () => {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.waitForTimeout(2000);
  await shoot('home');
  await page.locator('[data-chat-session-id]', { hasText: 'Long' }).click();
  await page.waitForTimeout(2000);
  await page.locator('[data-chat-feed]').first().hover();
  await page.mouse.wheel(0, -600);
  await page.waitForTimeout(800);
  await shoot('chat');
  await page.getByRole('textbox', { name: 'Ask Zelu' }).focus();
  for (let i = 0; i < 5; i++) { await page.keyboard.type(`Line ${i}`); await page.keyboard.press('Shift+Enter'); }
  await page.waitForTimeout(500);
  await shoot('chat-typed');
  await page.locator('[data-shell-part=sidebar-listening-control]').getByRole('button', { name: 'Start listening' }).click();
  const speech = sound.server.say('microphone', 'The meeting is on Friday morning');
  await page.getByRole('region', { name: 'Listening workspace' }).waitFor();
  await speech;
  await page.waitForTimeout(1500);
  await shoot('listening');
  await page.keyboard.press('Escape');
  await page.waitForTimeout(1000);
  await shoot('after');
  await openLink(page, 'zelu://settings');
  await page.waitForTimeout(1500);
  await shoot('settings');
});
