import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { storeSession } from './account.ts';
import type { Journey } from './journey.ts';

/** Opens Zelu in two windows, both signed in. Answers come at once. */
export async function openTwoWindows(journey: Journey): Promise<[page: Page, other: Page]> {
  await storeSession(journey.service, journey.home);
  const [page, other] = await journey.start({ ZELU_DEV_PAGE: '/' }).twoPages();
  await other.setViewportSize({ width: 1000, height: 700 });
  await journey.service.control('switch', { answerPace: 1000 });
  return [page, other];
}

/** Sends a message in the chat that the window shows, or begins one with it. */
export async function sendMessage(page: Page, text: string): Promise<void> {
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  const newChat = page.getByRole('button', { name: 'New chat' });
  await field.or(newChat).first().waitFor();
  if ((await page.locator('section[data-route-id=chat]').count()) === 0) await newChat.click();
  await field.fill(text);
  await field.press('Enter');
}

/** Says something in that chat, and answers what Zelu says to it, with its cards. */
export async function ask(page: Page, text: string): Promise<string> {
  const answers = page.locator('[data-chat-turn=answer]:visible');
  const count = await answers.count();
  await sendMessage(page, text);
  await expect.poll(() => answers.count()).toBe(count + 1);
  await page.getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
  return answers.last().innerText();
}
