import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { SendChatMessageRequest } from '../../../common/services/chat/chat.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { placeAtRest } from '../../support/rest.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** Conversations as they are read. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAABAAAAAQCAIAAACQkWg2AAAAFklEQVR42mNkYPhfz0ACYBxVMKoAAHkRAh+Bn6WkAAAAAElFTkSuQmCC';
const ANSWER = `It belongs to [Lisbon launch](zelu://topic/detail?id=t1). <quote>We can't promise it.</quote>

![The coast](${PICTURE})

Shall I [ask Tom](zelu://action/message?text=Ask%20Tom%20for%20the%20figures)?`;

const conversation = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ role: index % 2 ? 'assistant' : 'user', text: `Message ${index + 1}.` }));

/** Answers of very different lengths. */
const uneven = Array.from({ length: 160 }, (_, index) => ({
  role: index % 2 ? 'assistant' : 'user',
  text: Array.from({ length: index % 2 ? 1 + ((index * 7) % 40) : 1 }, (_, line) => `Line ${line + 1} of ${index + 1}.`).join('\n\n'),
}));

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, {
    Long: conversation(300),
    Launch: [{ role: 'user', text: 'What about the launch?' }, { text: ANSWER }],
    Uneven: uneven,
  });
  page = await (await journey.restart()).page();
});

const { button, answers } = within(() => page);
const field = () => page.getByRole('textbox', { name: 'Ask Zelu' });
const feed = () => page.locator('[data-chat-feed]:visible');
const questions = () => page.locator('[data-chat-turn=user]:visible');
const openChat = async (title: string) => {
  await page.locator('[data-chat-session-id]', { hasText: title }).click();
  await questions().first().waitFor();
};
const isAnswered = () => button('Stop replying').waitFor({ state: 'detached' });
const topOf = (text: string) => page.getByText(text, { exact: true }).evaluate((element) => element.getBoundingClientRect().top);
/** How far the end of the conversation is below the view. */
const distance = () => feed().evaluate(({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight);

it('copies an answer as it reads, and shows its pictures large', async () => {
  await openChat('Launch');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  await button('Copy').click();
  await button('Copied').waitFor();
  await field().click();
  await page.keyboard.press('Control+V');
  expect(await field().inputValue()).toMatch(/^It belongs to #Lisbon launch\. We can't promise it\.\n/);
  await field().fill('');
  const picture = page.getByRole('button', { name: 'The coast' });
  await picture.focus();
  await page.keyboard.press('Space');
  await page.getByRole('dialog', { name: 'The coast' }).waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => picture.evaluate((element) => element === document.activeElement)).toBe(true);
});

it('sends the message of a link in this chat, once', async () => {
  await page.getByRole('link', { name: 'ask Tom' }).click();
  await expect.poll(() => questions().allInnerTexts()).toEqual(['What about the launch?', 'Ask Tom for the figures']);
  await isAnswered();
  await expect.poll(() => questions().count()).toBe(2);
});

it('keeps a rating over a reload, and takes back one that the service refuses', async () => {
  const [good, bad] = [
    answers().first().getByRole('button', { name: 'Good answer' }),
    answers().first().getByRole('button', { name: 'Bad answer' }),
  ];
  await bad.click();
  await page.getByRole('menuitemradio', { name: 'Inaccurate' }).click();
  await expect.poll(() => bad.getAttribute('aria-pressed')).toBe('true');
  await expect.poll(() => bad.isEnabled()).toBe(true);
  await expect.poll(() => bad.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.reload();
  await openChat('Launch');
  await expect.poll(() => bad.getAttribute('aria-pressed')).toBe('true');

  await journey.service.control('switch', { refuse: { route: 'POST /feedback/content', code: 50000 } });
  await good.click();
  await page.getByText('Couldn’t send your feedback').waitFor();
  expect([await good.getAttribute('aria-pressed'), await bad.getAttribute('aria-pressed')]).toEqual(['false', 'true']);
});

it('brings older messages without moving the line that is read, which is there again after another page', async () => {
  await openChat('Long');
  await page.getByText('Message 300.', { exact: true }).waitFor();
  await expect.poll(distance).toBe(0);
  const line = page.getByText('Message 275.', { exact: true });
  expect(await page.getByText('Message 250.', { exact: true }).count()).toBe(0);
  await line.evaluate((element) => element.scrollIntoView());
  const before = await topOf('Message 275.');
  await page.getByText('Message 250.', { exact: true }).waitFor({ state: 'attached' });
  expect(Math.abs((await topOf('Message 275.')) - before)).toBeLessThan(2);

  await page.getByText('For you', { exact: true }).first().click();
  await expect.poll(() => feed().count()).toBe(0);
  await openChat('Long');
  expect(Math.abs((await topOf('Message 275.')) - before)).toBeLessThan(2);
});

it('counts what arrives below, and leads there', async () => {
  const client = await startSignedInClient(journey, `${journey.home.userData}-phone`);
  let isOpen = false;
  client.chat.subscribeChatSession({ chatId: '2', pageSize: 0 }, () => {
    isOpen = true;
  });
  await until(() => isOpen, 'the chat on the phone');
  const before = await topOf('Message 275.');
  for (const text of ['The hotel is booked.', 'The train leaves at noon.']) {
    const count = await answers().count();
    expect(await client.chat.sendChatMessage(SendChatMessageRequest.create({ chatId: '2', text }))).toEqual({ accepted: true });
    await expect.poll(() => answers().count()).toBe(count + 1);
    await isAnswered();
  }
  expect(Math.abs((await topOf('Message 275.')) - before)).toBeLessThan(2);
  await button('2 new messages').click();
  await expect.poll(distance).toBe(0);
  await button('2 new messages').waitFor({ state: 'detached' });
});

it('moves by as much as the wheel turns, also over answers that were never in sight', async () => {
  await openChat('Uneven');
  await page.evaluate(async () => {
    const feed = [...document.querySelectorAll('[data-chat-feed]')].find((element) => element.clientHeight > 0);
    while (feed && feed.querySelectorAll('[data-chat-turn]').length < 160) {
      feed.scrollTop = feed.scrollTop > 0 ? 0 : 1;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  });
  await feed().hover();
  /** Turns the wheel, and answers how far the line in the middle has moved once all is at rest. */
  const moveOf = async (by: number) => {
    const line = await page.evaluateHandle(() => {
      const lines = [...document.querySelectorAll('[data-chat-feed] :is(p, [dir=auto])')];
      return lines.find((each) => each.getBoundingClientRect().top > innerHeight / 2);
    });
    const top = () => line.evaluate((element) => element?.getBoundingClientRect().top ?? 0);
    const before = await top();
    await page.mouse.wheel(0, by);
    let last = before;
    await until(async () => {
      const [earlier, now] = [last, await top()];
      last = now;
      await page.waitForTimeout(200);
      return now !== before && now === earlier;
    }, 'the end of the movement');
    return last - before;
  };
  const moves: number[] = [];
  for (const by of [900, 900, 900, -700, 900, 900, 900, -700, -700]) moves.push(Math.round((await moveOf(by)) + by));
  expect(moves.filter((difference) => Math.abs(difference) > 2)).toEqual([]);
});

it('follows an answer that grows, until the user reads further up by whatever means', async () => {
  await openChat('Launch');
  const text = Array.from({ length: 2000 }, (_, index) => `Paragraph ${index} of a long story that nobody has to read.`).join('\n\n');
  await page
    .locator('input[type=file]')
    .last()
    .setInputFiles({ name: 'Story.md', mimeType: 'text/markdown', buffer: Buffer.from(text) });
  await expect.poll(() => button('Remove attachment: Story.md').count()).toBe(1);
  await journey.service.control('switch', { answerPace: 16 });
  await field().fill('Show me this file');
  await pressSend(field());
  const bar = await placeAtRest(feed());
  const edge = bar.x + bar.width - 4;
  const means: Record<string, () => Promise<unknown>> = {
    wheel: async () => {
      await feed().hover();
      await page.mouse.wheel(0, -500);
    },
    keys: async () => {
      await page.mouse.click(bar.x + bar.width / 2, bar.y + 200);
      await page.keyboard.press('PageUp');
    },
    bar: async () => {
      await page.mouse.move(edge, bar.y + bar.height - 20);
      await page.mouse.down();
      await page.mouse.move(edge, bar.y + bar.height - 120, { steps: 4 });
      await page.mouse.up();
    },
  };
  const scrollTop = () => feed().evaluate((element) => element.scrollTop);
  const height = () => feed().evaluate((element) => element.scrollHeight);
  const grow = async () => {
    const last = await height();
    await expect.poll(height).toBeGreaterThan(last + 100);
  };
  const wayBack = button('Jump to latest message');
  for (const [name, move] of Object.entries(means)) {
    await grow();
    expect(await wayBack.count(), name).toBe(0);
    await move();
    await wayBack.waitFor();
    // Until the view has come to rest
    await grow();
    const top = await scrollTop();
    await grow();
    expect(Math.abs((await scrollTop()) - top), name).toBeLessThan(2);
    await wayBack.click();
    await wayBack.waitFor({ state: 'detached' });
  }
  await button('Stop replying').click();
  await journey.service.control('switch', { answerPace: null });
  await isAnswered();
});

it('sends what waits in a chat there, although the user has gone to another one', async () => {
  await openChat('Launch');
  const before = await questions().count();
  await journey.service.control('switch', { answerPace: 5 });
  await field().fill('And the hotel?');
  await pressSend(field());
  await button('Stop replying').waitFor();
  await page.getByRole('link', { name: 'ask Tom' }).click();
  await openChat('Long');
  const count = await questions().count();
  await journey.service.control('switch', { answerPace: null });
  await openChat('Launch');
  const asked = async () => (await questions().allInnerTexts()).slice(before);
  await expect.poll(asked).toEqual(['And the hotel?', 'Ask Tom for the figures']);
  await isAnswered();
  await openChat('Long');
  expect(await questions().count()).toBe(count);
});
