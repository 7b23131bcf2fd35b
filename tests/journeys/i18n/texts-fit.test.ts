import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { askForCode, logOut, startSignedInClient, storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { BUDGET, storeSessionOf } from '../../support/meeting.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { findTightTexts } from '../../support/text-layout.ts';
import { addTodo, openMyTodos } from '../../support/todos.ts';

/** Every page in the smallest window, in every language: each is opened in English, and changes its language as it is. */

const journey = prepareJourneys({ withService: true });
prepareSound();
let page: Page;
/** With the place where each was seen first: the sidebar stands beside many. */
const faults = new Map<string, string>();

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first();
const text = (words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();

async function look(place: string): Promise<void> {
  // What came only after the English texts would be held against the next language.
  await page.locator('[aria-busy=true]').filter({ visible: true }).first().waitFor({ state: 'hidden' });
  for (const fault of await findTightTexts(page)) if (!faults.has(fault)) faults.set(fault, place);
  await shoot(page, `fit-${place.replace(/\W+/g, '-')}`);
}

/** In this window it lies over the page, and goes with the next click beside it. */
async function openSidebar(): Promise<void> {
  const menu = page.getByRole('button', { name: 'Account menu' });
  if (await menu.isVisible()) return;
  await button(/^Toggle Sidebar/).click();
  await menu.waitFor();
}

/** Looks at what a button opens, and closes it. */
async function lookBehind(name: string | RegExp, place: string): Promise<void> {
  await button(name).click();
  await look(place);
  await page.keyboard.press('Escape');
}

async function lookAtPages(): Promise<void> {
  await look('home');
  await openSidebar();
  await look('sidebar');
  await lookBehind('Account menu', 'account menu');
  await page.keyboard.press('Control+k');
  await look('search');
  await page.keyboard.press('Escape');
  for (const link of ['sidekick', 'memory', 'memory/listening-recap', 'memory/file', 'memory/people', 'memory/topic', 'memory/skill']) {
    await openLink(page, `zelu://${link}`);
    await look(link);
  }
  await openLink(page, 'zelu://memory/about-you');
  await look('about you');
  await openLink(page, 'zelu://sidekick');
  await lookBehind('Create', 'new routine');
  await lookBehind('Create Morning brief', 'routine on offer');
  // Where more cards stand side by side, each is smaller.
  await page.setViewportSize({ width: 1100, height: 600 });
  await look('routines in a wider window');
  await page.setViewportSize({ width: 680, height: 600 });
}

async function lookAtSettings(): Promise<void> {
  await page.keyboard.press('Control+,');
  const settings = page.getByRole('dialog', { name: 'Settings' });
  for (const section of ['General', 'Account', 'Dictionary', 'Connectors', 'Agents', 'Privacy & Support']) {
    await settings.getByRole('navigation').getByRole('button', { name: section }).click();
    await look(`settings, ${section}`);
    if (section === 'Agents') await lookBehind('Enter code', 'code of an agent');
  }
  await lookBehind('Send feedback', 'feedback');
  await page.keyboard.press('Escape');
}

async function lookAtFirstMinutes(): Promise<void> {
  await logOut(page);
  await button('Continue with email').waitFor();
  await look('sign-in');
  await journey.service.control('switch', { onboarded: false });
  const code = await askForCode(page, journey.service, 'new@example.com');
  await look('sign-in code');
  await page.keyboard.type(code);
  const name = page.getByRole('textbox', { name: 'Your name' });
  await name.waitFor();
  await look('onboarding, name');
  await name.fill('Ana');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Connect — Outlook' }).waitFor();
  await look('onboarding, apps');
}

it('has room for all texts in the smallest window', { timeout: 480_000 }, async () => {
  // The settings show with a second device what they say of others.
  await startSignedInClient(journey, `${journey.home.userData}-other`);
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  const { chatId } = await storeSessionOf(journey.service, BUDGET);
  page = await journey.start().page();
  await waitForUser(page);
  await page.setViewportSize({ width: 680, height: 600 });
  await addTodo(page, { content: 'Answer Leah', deadline_at: Math.floor(Date.now() / 1000) - 3600, flagged: true });
  await lookAtPages();
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
  for (const tab of ['Summary', 'Timeline', 'Routine', 'Transcript', 'Captures']) {
    await page.getByRole('tab', { name: tab }).click();
    await look(`recap, ${tab}`);
  }
  await openSidebar();
  await sendMessage(page, 'What do I have to do?');
  await text('Answer Leah').waitFor();
  await look('chat');
  await openSidebar();
  await openMyTodos(page);
  await look('to-dos');
  await text('Answer Leah').click();
  await page.getByRole('dialog', { name: 'Edit to-do' }).waitFor();
  await look('to-do');
  await page.keyboard.press('Escape');
  await lookAtSettings();
  await openSidebar();
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
  await look('listening');
  await lookBehind('Capture', 'what can be captured');
  await lookBehind(/^AI Effort/, 'effort');
  await button('Stop').click();
  await listeningOverlay(page).waitFor({ state: 'detached' });
  await openSidebar();
  await lookAtFirstMinutes();
  const told = [...faults].map(([fault, place]) => `${place} · ${fault}`);
  if (told.length > 0) expect.fail(`Texts without room:\n${told.join('\n')}`);
});
