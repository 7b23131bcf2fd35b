import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';
import { within } from '../../support/within.ts';

/** The page of skills: what the user does there holds in every chat. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await (await journey.restart()).page();
});

const { button, answer } = within(() => page);
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
const more = () => page.locator('[data-detail-page-action=more]:visible');
const composer = () => page.getByRole('textbox', { name: /Zelu$/ }).filter({ visible: true });
const card = (name: string) => page.getByRole('article').filter({ hasText: name, visible: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true }).filter({ visible: true });
const sheet = () => page.locator('article[data-text-selectable]:visible');
const toggle = () => page.getByRole('switch', { name: 'Enable skill' }).filter({ visible: true });

async function chooseInMenu(skill: string, entry: string): Promise<void> {
  await card(skill).hover();
  await card(skill).getByRole('button', { name: 'More actions' }).click();
  await item(entry).click();
}

it('puts the command of a skill into the chat', async () => {
  await button('Memory').click();
  await page.getByRole('button', { name: /Skills$/ }).click();
  await heading('Active').waitFor();
  await shoot(page, 'skills');
  await chooseInMenu('Find everywhere', 'Use');
  await button('Close Find everywhere').waitFor();
  await page.keyboard.type('Lisbon');
  await pressSend(composer());
  await answer().getByText('stands nowhere in what you have').waitFor();
});

it('lets a skill work as the user tells it in a chat', async () => {
  await sendMessage(page, 'Lisbon is warm in May.');
  await answer().getByText('you can find this again').waitFor();
  for (const day of ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'])
    await storeText(page, `${day}.txt`, `On ${day}, Lisbon has trams.`);

  await openLink(page, 'zelu://memory/skill?id=find-everywhere');
  await sheet().getByText('Shows every place').first().waitFor();
  await shoot(page, 'skill');
  await more().click();
  await item('Edit with Zelu').click();
  await composer().click();
  await page.keyboard.type('Only look in files, at most five.');
  await pressSend(composer());
  await answer().getByText('Looks in your files').waitFor();
  await answer().getByRole('link', { name: 'Find everywhere' }).click();
  await sheet().getByText('Shows at most five places, the newest first').first().waitFor();

  await more().click();
  await item('Use').click();
  await button('Close Find everywhere').waitFor();
  await page.keyboard.type('Lisbon');
  await pressSend(composer());
  await answer().getByText('stands in 6 places. These are the five newest:').waitFor();
});

it('pauses a skill, unless the service refuses', async () => {
  await openLink(page, 'zelu://memory/skill?id=find-everywhere');
  const route = 'POST /agent/memory-skills-action';
  await journey.service.control('switch', { refuse: { route, code: 50000, status: 500 } });
  await toggle().click();
  await page.getByText('Could not update Skill').waitFor();
  await expect.poll(() => toggle().getAttribute('aria-checked')).toBe('true');
  await toggle().click();
  await page.getByText('Skill paused').waitFor();
  await expect.poll(() => toggle().getAttribute('aria-checked')).toBe('false');
  expect(await faintTexts(page.locator('main'), ':disabled')).toEqual([]);
  await shoot(page, 'skill-paused');

  await button('New chat').click();
  await composer().click();
  await page.keyboard.type('/');
  await page.getByRole('option', { name: 'To-dos' }).waitFor();
  await expect.poll(() => page.getByRole('option', { name: 'Find everywhere' }).count()).toBe(0);
  await page.keyboard.press('Backspace');
});

it('answers what a skill does, and forgets it for good', async () => {
  await openLink(page, 'zelu://memory/skill?id=todos');
  await button('Ask Zelu').click();
  await composer().click();
  await page.keyboard.type('How do I use it?');
  await pressSend(composer());
  await answer().getByText('Write /todos in a message to use it').waitFor();
  await more().click();
  await item('Delete').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Skill deleted').waitFor();
  page = await (await journey.restart()).page();
  await button('Memory').waitFor();
  await openLink(page, 'zelu://memory/skills');
  await heading('Paused').waitFor();
  expect(await faintTexts(page.locator('main'), ':disabled')).toEqual([]);
  await shoot(page, 'skills-paused');
  expect(await card('To-dos').count()).toBe(0);
});
