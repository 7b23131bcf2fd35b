import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';

/** What Zelu knows about the user, who reads and corrects it. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const seen = { visible: true } as const;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter(seen);
const tile = () => page.locator('[data-memory-hue=about]').filter(seen);
const fact = (text: string) => page.locator('[data-document-section] li').filter({ hasText: text, ...seen });

const repeated = (text: string) => Array.from({ length: 12 }, (_, index) => `- ${text} ${index + 1}`).join('\n');
const LONG = `# Ada

## Basics

- E-mail: ada@example.com
- I live in Porto.

## Work

${repeated('I work on plan')}

## Preferences

${repeated('I prefer tea to coffee')}

## Notes

${repeated('I fly without luggage')}
`;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
  page.setDefaultTimeout(10_000);
});

const heading = (name: string) => page.getByRole('heading', { name, exact: true }).filter(seen);
const section = (key: string) => page.locator(`[data-document-section=${key}]`).filter(seen);
const editor = () => page.locator('[data-markdown-editor]').filter(seen);
const answer = () => page.locator('[data-chat-turn=answer]').filter(seen).last();
const topOf = (locator: Locator) => locator.evaluate((element) => element.getBoundingClientRect().top);

async function tell(text: string, expected: string): Promise<void> {
  await button('New chat').click();
  await sendMessage(page, text);
  await answer().getByText(expected).waitFor();
}
const openAboutYou = () => openLink(page, 'zelu://memory/about-you');

it('shows what chats have told about the user, and what of it is new', async () => {
  await button('Memory').click();
  await tile().click();
  await section('basics').getByText('ada@example.com').waitFor();
  await shoot(page, 'about-new-account');
  await tell('I live in Porto.', 'Noted');
  await tell('Remember that I fly without luggage.', 'Noted');
  await openLink(page, 'zelu://memory');
  await tile().getByText('Updated').waitFor();
  await shoot(page, 'overview');
  await tile().click();
  await page.locator('[data-new-facts-drawn] [data-new-fact]').filter({ hasText: 'luggage' }).waitFor();
  await shoot(page, 'about-new-facts');
  await openLink(page, 'zelu://memory');
  await tile().waitFor();
  expect(await tile().getByText('Updated').count()).toBe(0);
  await tile().click();
  await fact('luggage').waitFor();
  expect(await page.locator('[data-new-fact]').filter(seen).count()).toBe(0);
  await tell('Where do I live?', 'I live in Porto');
});

it('begins to write in the section that is being read, and returns there', async () => {
  await journey.service.control('about-you', { account: 1, text: LONG });
  await openAboutYou();
  await fact('I prefer tea to coffee 1').waitFor();
  await section('preferences').evaluate((element) => element.scrollIntoView({ block: 'start' }));
  await shoot(page, 'about-scrolled');
  await button('Edit').click();
  await editor().waitFor();
  await expect.poll(() => page.evaluate(() => getSelection()?.anchorNode?.textContent)).toBe('I prefer tea to coffee 12');
  await page.keyboard.press('Enter');
  await page.keyboard.type('I sleep late.');
  await shoot(page, 'about-editing');
  await button('Save').click();
  await page.getByText('About you saved').waitFor();
  await fact('I sleep late.').getByText('Written by you').waitFor();
  expect(await topOf(section('preferences'))).toBeLessThan(100);
  expect(await page.locator('[data-new-fact]').filter(seen).count()).toBe(0);
  page = await (await journey.restart()).page();
  page.setDefaultTimeout(10_000);
  await button('Memory').waitFor();
  await openAboutYou();
  await fact('I sleep late.').getByText('Written by you').waitFor();
});
