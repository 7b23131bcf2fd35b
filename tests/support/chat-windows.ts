import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { storeSession } from './account.ts';
import { pressSend } from './composer.ts';
import type { Journey } from './journey.ts';

/** Opens Zelu in two windows, both signed in. Answers come at once. */
export async function openTwoWindows(journey: Journey): Promise<[page: Page, other: Page]> {
  await storeSession(journey.service, journey.home);
  const [page, other] = await journey.start({ ZELU_DEV_PAGE: '/' }).twoPages();
  await other.setViewportSize({ width: 1000, height: 700 });
  await journey.service.control('switch', { answerPace: 1000 });
  return [page, other];
}

/** Writes into the chat that the window shows, or into a new one. */
async function write(page: Page, text: string): Promise<Locator> {
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  const newChat = page.getByRole('button', { name: 'New chat' });
  await field.or(newChat).first().waitFor();
  if ((await page.locator('section[data-route-id=chat]').count()) === 0) await newChat.click();
  await field.fill(text);
  return field;
}

/** Sends a message there. */
export async function sendMessage(page: Page, text: string): Promise<void> {
  await pressSend(await write(page, text));
}

/** Says something there as soon as it can be sent, and answers what Zelu says to it, with its cards. */
export async function ask(page: Page, text: string): Promise<string> {
  const answers = page.locator('[data-chat-turn=answer]:visible');
  await write(page, text);
  const count = await answers.count();
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.poll(() => answers.count()).toBe(count + 1);
  await page.getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
  return answers.last().innerText();
}
