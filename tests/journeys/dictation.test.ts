import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

/** Speaking in place of typing. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await button('New chat').click();
});

const field = () => page.locator('textarea').last();
const text = () => field().inputValue();
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** How many programs record a microphone. */
const recordings = () => JSON.parse(sound.server.control('-f', 'json', 'list', 'source-outputs')).length;

async function dictate(words: string): Promise<void> {
  await button('Dictate').click();
  await expect.poll(() => button('Finish dictation').isEnabled(), { timeout: 20_000 }).toBe(true);
  await sound.server.say('microphone', words);
}

async function finish(): Promise<void> {
  await button('Finish dictation').click();
  await button('Dictate').waitFor();
}

it('streams the words in behind the text, keeps them or takes all of them back', async () => {
  await field().fill('Dear all,');
  await dictate('The meeting is on Friday');
  await expect.poll(text).toMatch(/^Dear all, the meeting/);
  await page.screenshot({ path: '/tmp/shots/dictation/speaking.png' });
  await finish();
  expect(await text()).toBe('Dear all, the meeting is on Friday');
  expect(recordings()).toBe(0);

  await field().fill('Dear all,');
  await dictate('We will send the report tomorrow');
  await expect.poll(text).toMatch(/^Dear all, we will/);
  await button('Discard dictation').click();
  expect(await text()).toBe('Dear all,');
  await until(() => recordings() === 0, 'the microphone to be free');
  await button('Send').click();
  await page.locator('[data-chat-turn=user]').getByText('Dear all,').waitFor();
});
