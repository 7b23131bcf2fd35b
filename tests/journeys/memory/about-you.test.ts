import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** What Zelu knows about the user, who reads and corrects it. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const seen = { visible: true } as const;
const { button, answer } = within(() => page);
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
});

const section = (key: string) => page.locator(`[data-document-section=${key}]`).filter(seen);
const editor = () => page.locator('[data-markdown-editor]').filter(seen);
const second = () => Math.floor(Date.now() / 1000);
const topOf = (locator: Locator) => locator.evaluate((element) => element.getBoundingClientRect().top);

async function tell(text: string, expected: string): Promise<void> {
  await button('New chat').click();
  await sendMessage(page, text);
  await answer().getByText(expected).waitFor();
}
const openAboutYou = () => openLink(page, 'zelu://memory/about-you');

it('shows what chats have told about the user, and what of it is new', async () => {
  const refuse = { route: 'POST /agent/memory-about-you-md', code: 50000, status: 500, message: 'The disk is full' };
  await journey.service.control('switch', { refuse });
  await button('Memory').waitFor();
  await openAboutYou();
  await page.getByText("Couldn't load About you.").waitFor();
  await shoot(page, 'about-failed');
  await button('Retry').click();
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
  await expect.poll(() => tile().getByText('Updated').count()).toBe(0);
  await tile().click();
  await fact('luggage').waitFor();
  await expect.poll(() => page.locator('[data-new-fact]').filter(seen).count()).toBe(0);
  await tell('Where do I live?', 'I live in Porto');
});

it('begins to write in the section that is being read, and returns there', async () => {
  await journey.service.control('about-you', { account: 1, text: LONG });
  const storedAt = second();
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
  // The newest lines come first, and lines of the same second in their order, where this one would be behind "View all".
  await expect.poll(second).toBeGreaterThan(storedAt);
  await button('Save').click();
  await page.getByText('About you saved').waitFor();
  await fact('I sleep late.').getByText('Written by you').waitFor();
  expect(await topOf(section('preferences'))).toBeLessThan(100);
  await expect.poll(() => page.locator('[data-new-fact]').filter(seen).count()).toBe(0);
  await button('Edit').press('Enter');
  await editor().waitFor();
  await button('Cancel').press('Enter');
  await button('Edit').locator(':scope:focus').waitFor();
  page = await (await journey.restart()).page();
  await button('Memory').waitFor();
  await openAboutYou();
  await fact('I sleep late.').getByText('Written by you').waitFor();
});

it('asks which of two lines holds', async () => {
  await button('Edit').click();
  await editor().getByText('I live in Porto.').click();
  await page.keyboard.press('End');
  for (let letter = 0; letter < 'Porto.'.length; letter++) await page.keyboard.press('Backspace');
  await page.keyboard.type('Lisbon.');
  await button('Save').click();
  await fact('I live in Lisbon.').getByText('Written by you').waitFor();
  await page.getByText('You live in Lisbon').filter(seen).waitFor();
  await tell('I live in Ghent.', 'Noted');
  await openAboutYou();
  const card = page.getByRole('region', { name: /doesn't match what you wrote/ }).filter(seen);
  await card.getByText('Ghent').waitFor();
  await card.hover();
  await shoot(page, 'about-conflict');
  await button('Keep mine').click();
  await card.waitFor({ state: 'detached' });
  await fact('I live in Lisbon.').waitFor();
});

const type = async (text: string) => {
  await openAboutYou();
  await button('Edit').click();
  await editor().getByText('I fly without luggage 1', { exact: true }).click();
  await page.keyboard.press('End');
  await page.keyboard.type(text);
};

it('keeps what was typed while the user is elsewhere, and asks before it is lost', async () => {
  await type(' bag');
  const places = ['memory', 'sidekick', 'memory/topics', 'memory/skills', 'for-you'];
  for (const place of [...places, ...places, ...places, ...places]) await openLink(page, `zelu://${place}`);
  await openAboutYou();
  await editor().getByText('I fly without luggage 1 bag').waitFor();
  await page.keyboard.type('s');
  await editor().getByText('I fly without luggage 1 bags').waitFor();
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await editor().getByText('I fly without luggage 1', { exact: true }).waitFor();
  await page.keyboard.press('Control+Shift+z');
  await button('Account menu').click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByText('Discard unsaved changes?').waitFor();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
});

it('offers to copy what was typed when the document has changed meanwhile', async () => {
  await journey.service.control('about-you', { account: 1, text: `${LONG}- I like trams\n` });
  await button('Save').click();
  await page.getByText('About you was just updated').waitFor();
  await editor().getByText('I like trams').waitFor();
  await shoot(page, 'about-reloaded');
  await button('Copy').click();
  await editor().getByText('I like trams').click();
  await page.keyboard.press('Control+v');
  await editor().getByText('I fly without luggage 1 bag').waitFor();
  await button('Cancel').click();
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await fact('I like trams').waitFor();
});

it('keeps the text when it can not be saved, and saves it later', async () => {
  await button('Edit').click();
  await editor().getByText('I like trams').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and ferries');
  await journey.service.stop();
  await button('Save').click();
  await page.getByText("Couldn't save changes.").waitFor();
  await editor().getByText('I like trams and ferries').waitFor();
  await shoot(page, 'about-not-saved');
  await journey.restartService();
  await button('Retry').click();
  await page.getByText('About you saved').waitFor();
  await fact('I like trams and ferries').waitFor();
});
