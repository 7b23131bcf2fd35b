import type { Page } from 'playwright-core';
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
