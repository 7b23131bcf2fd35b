import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { ask } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** What Zelu takes for the user's own, and for how long. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const { press, question } = within(() => page);
const conflict = () => page.getByRole('region', { name: /doesn't match what you wrote/ }).filter({ visible: true });
const openAboutYou = () => openLink(page, 'zelu://memory/about-you');
/** Without the day and the source that stand behind each. */
const facts = async () => {
  const lines = await page.locator('[data-document-section] li').filter({ visible: true }).allInnerTexts();
  return lines.map((line) => line.replace(/\s+(?:Settings|\p{L}+ \d+ · Chat)$/u, '')).sort();
};

const EMAIL = 'E-mail: ada@example.com';
const OWN = ['I live in Porto with my husband and our two kids.', 'I work for Fernhill as a designer.', 'My birthday is on 14 September.'];
const OTHERS = [
  'Here is the application of Leonie: My name is Leonie. I live in Berlin. I work for Siemens as a researcher. My birthday is on 2 February 1994. What do you think?',
  'Translate this mail into German: Hello Tom, we have moved. Please remember that our new bank account is DE12 3456',
  'Dear Ada, I live in Bern now. Remember that the gate is locked at night. Love, Ben',
];

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await journey.service.control('switch', { answerPace: 1000 });
});

it('takes nothing about the user from what somebody else has written', async () => {
  for (const text of [...OWN, ...OTHERS]) await ask(page, text);
  await openAboutYou();
  await expect.poll(facts).toEqual([EMAIL, ...OWN]);
  await expect.poll(() => conflict().count()).toBe(0);
  await shoot(page, 'about-own-words');
});

it('asks whether a new home takes the place of the old one', async () => {
  await press('New chat');
  await ask(page, 'I live in Lisbon.');
  await openAboutYou();
  await conflict().getByText('I live in Lisbon.').waitFor();
  expect(await facts()).toEqual([EMAIL, ...OWN]);
  await shoot(page, 'about-new-home');
});

it('forgets the one line that is asked for', async () => {
  await press('New chat');
  await ask(page, 'Forget that I work for Fernhill');
  await shoot(page, 'forget-line');
  await press('Forget');
  await page.getByText('I’ve forgotten “I work for Fernhill as a designer.”').waitFor();
  await openAboutYou();
  await expect.poll(facts).toEqual([EMAIL, OWN[0], OWN[2]]);
});

it('forgets with a chat what it told', async () => {
  await press('New chat');
  await page.locator('[data-shell-part=chat-session-list]').getByText('I live in Porto').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await question().getByRole('button', { name: 'Delete' }).click();
  // The page reads its document when it opens, maybe just before the chat has gone.
  const factsAnew = async () => {
    await press('For you');
    await openAboutYou();
    await page.locator('[data-document-section]').filter({ visible: true }).first().waitFor();
    await page.waitForTimeout(500);
    return facts();
  };
  // What was proposed beside the old home takes its place.
  await expect.poll(factsAnew).toEqual([EMAIL, 'I live in Lisbon.']);
  await expect.poll(() => conflict().count()).toBe(0);
});
