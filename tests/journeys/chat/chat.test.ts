/*
 * Works through the main chat in the window: sending, drafts, retry, stopping, a service that dies
 * and scrolling back through a long history. The tests depend on their order. Up to the crash of
 * the service they write into one and the same chat, so the positions of answers and the numbers
 * of messages count what earlier tests have sent. The pace of answers is set at the service to
 * catch them while they grow.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { storeLongChat } from '../../support/stored-chats.ts';
import { within } from '../../support/within.ts';

/** Conversations as the user has them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const open = async () => {
  page = await (await journey.restart()).page();
  await page.getByRole('button', { name: 'New chat' }).waitFor();
};

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await open();
});

/**
 * The composer goes by one of two names, and the tests use it under either.
 */
const field = () => page.getByRole('textbox', { name: /(Ask|Chat with) Zelu/ });
const { button } = within(() => page);
const chats = () => page.locator('[data-chat-session-type=main_chat]');
const messages = () => page.locator('[data-chat-turn=user]').allInnerTexts();
const answers = () => page.locator('[data-chat-turn=answer]');
/** How much there is of a growing answer. What the assistant does at the moment stands there before its first words. */
const lengthOf = async (answer: number) => (await answers().nth(answer).getByText(/^I f/).innerText()).length;
/** The service reports the run's end by letting the user send again. */
const isAnswered = () => button('Stop replying').waitFor({ state: 'detached' });

async function write(text: string): Promise<void> {
  await field().fill(text);
  await pressSend(field());
}

it('shows a message at once, and its chat in the sidebar', async () => {
  await button('New chat').click();
  await write('The Lisbon flight leaves on 12 May at 9:40.');
  // Read without polling: the message has to stand there as soon as it is sent, before any answer.
  expect(await messages()).toEqual(['The Lisbon flight leaves on 12 May at 9:40.']);
  await answers().first().waitFor();
  await isAnswered();
  await expect.poll(() => chats().allInnerTexts()).toEqual([expect.stringContaining('The Lisbon flight leaves')]);
  expect(await field().inputValue()).toBe('');
});

it('keeps what is written in each chat, also over a reload', async () => {
  await field().fill('About the first');
  await button('New chat').click();
  await field().fill('About a new one');
  await chats().first().click();
  // Polled because the draft may appear a moment after the chat has changed.
  await expect.poll(() => field().inputValue()).toBe('About the first');
  await page.reload();
  await chats().first().click();
  await expect.poll(() => field().inputValue()).toBe('About the first');
  // Emptied so that the next test finds no draft in this chat.
  await field().fill('');
  await button('New chat').click();
  await expect.poll(() => field().inputValue()).toBe('About a new one');
  // Typed into the restored draft: the sign lands at the end, so the caret stands behind the text.
  await field().press('!');
  expect(await field().inputValue()).toBe('About a new one!');
  await field().fill('');
});

it('offers to try a failed answer again, and sends the message once', async () => {
  await chats().first().click();
  await answers().first().waitFor();
  await journey.service.control('switch', { failRun: true });
  await write('And the hotel?');
  await button('Retry').click();
  await button('Retry').waitFor({ state: 'detached' });
  await isAnswered();
  // Without the message from the first test, one entry is left. A retry that sent the question
  // again would show it twice.
  expect((await messages()).slice(1)).toEqual(['And the hotel?']);
});

it('stops an answer, and finds one that grows again after a reload', async () => {
  await journey.service.control('switch', { answerPace: 1 });
  await write('Where is the long story?');
  // Index 2 is the third answer, after those about the flight and the hotel.
  const text = () => lengthOf(2);
  // Waits for the first words, so that the reload falls into an answer that has begun.
  await text();
  await page.reload();
  await chats().first().click();
  await button('Stop replying').waitFor();
  const length = await text();
  // A stored copy would keep its length; growth shows that the reloaded page follows the run
  // again.
  await expect.poll(text).toBeGreaterThan(length);
  await button('Stop replying').click();
  await isAnswered();
  await journey.service.control('switch', { answerPace: null });
  await write('Thanks');
  // The flight, the hotel, the long story and the thanks.
  await expect.poll(messages).toHaveLength(4);
});

it('recovers from a service that dies during an answer', async () => {
  // The answer to the thanks must have ended, or the next message would meet a run in progress.
  await isAnswered();
  await journey.service.control('switch', { answerPace: 2 });
  await write('Where is the other story?');
  // Index 4 is the fifth answer. It must have some text, so that the service dies in the middle of
  // it.
  await expect.poll(() => lengthOf(4)).toBeGreaterThan(20);
  await journey.service.kill();
  await button('Retry').waitFor();
  await field().fill('Still here');
  await journey.restartService();
  // The text was typed while the service was down. Sending opens again when the connection is
  // back, which may take a while.
  await expect.poll(() => button('Send').isEnabled(), { timeout: 40_000 }).toBe(true);
  expect((await messages()).filter((text) => text === 'Where is the other story?')).toHaveLength(1);
  await field().press('Enter');
  // Four messages from before, the other story, and the one that was waiting.
  await expect.poll(messages).toHaveLength(6);
  await isAnswered();
  expect(await chats().count()).toBe(1);
});

it('brings older messages while the user scrolls up, and keeps what they read in its place', async () => {
  await storeLongChat(journey, 'Long ago', 100);
  // The list recovers by itself, too.
  await chats().filter({ hasText: 'Long ago' }).click({ timeout: 40_000 });
  await page.getByText('Message 100.').waitFor();
  const feed = page.locator('[data-chat-feed]');
  const top = () => page.getByText('Message 75.').evaluate((message) => message.getBoundingClientRect().top);
  // The newest part of the history is loaded at first, and message 70 lies beyond it.
  expect(await page.getByText('Message 70.').count()).toBe(0);
  await page.getByText('Message 75.').evaluate((message) => message.scrollIntoView());
  const before = await top();
  // Attached is enough, since the older messages are put in above the visible part.
  await page.getByText('Message 70.').waitFor({ state: 'attached' });
  // Without a correction of the scroll position, the messages added above would push this one
  // down. Less than two pixels is allowed for rounding.
  expect(Math.abs((await top()) - before)).toBeLessThan(2);
  await expect
    .poll(async () => {
      // One jump to the top brings just a part of the history, so the scroll is repeated until the
      // first message is there.
      await feed.evaluate((element) => element.scrollBy(0, -element.scrollHeight));
      return page.getByText('Message 1.', { exact: true }).count();
    })
    .toBe(1);
});
