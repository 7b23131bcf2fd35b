import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openStore } from '../../../service/store.ts';
import { storeSession } from '../../support/account.ts';
import { ask } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { shootAll } from '../../support/shots.ts';
import { storeTodos } from '../../support/stored-chats.ts';
import { within } from '../../support/within.ts';

/** Somebody who talks to Zelu as to a colleague. What they say builds on what they said before. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeTodos(journey, 52);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
  await page.getByRole('button', { name: 'New chat' }).click();
});

const { answer } = within(() => page);
/** Whatever day it is, nothing of that weekday is due today or tomorrow. */
const DAY_AFTER_TOMORROW = new Date(Date.now() + 2 * 24 * 60 * 60 * 1000).toLocaleDateString('en', { weekday: 'long' });
const box = (title: string) => answer().getByRole('checkbox', { name: title, exact: true });

/** Answers what Zelu says to it, with its cards. */
const say = (text: string) => ask(page, text);

/** The titles of the to-dos in the last answer, whose cards load them. */
async function todos(): Promise<string[]> {
  const rows = answer()
    .getByRole('listitem')
    .filter({ has: page.getByRole('checkbox') });
  return (await rows.allInnerTexts()).map((text) => text.trim().split('\n')[0] as string);
}

it('shows up to fifty to-dos, and says how many others there are', async () => {
  expect(await say('What do I have to do?')).toContain('There are 2 others');
  await expect.poll(todos).toHaveLength(50);
});

it.each([
  ['Add milk to my to-dos, please.', ['Milk'], ''],
  ['Add butter to my to-dos and also bread.', ['Butter', 'Bread'], ''],
  ['Add tea to my to-dos. Thanks!', ['Tea'], ''],
  [`Remind me every ${DAY_AFTER_TOMORROW} to water the plants`, ['Water the plants'], 'Weekly'],
  ['Remind me to renew my passport 2 weeks before 12 May', ['Renew my passport'], 'Apr 28'],
  ['Remind me to call Anna tomorrow at 10', ['Call Anna'], 'Tomorrow, 10:00 am'],
  ['Tomorrow at 10, remind me to change the filter', ['Change the filter'], 'Tomorrow, 10:00 am'],
  ['tomorrow at 11 remind me to clean the filter', ['Clean the filter'], 'Tomorrow, 11:00 am'],
])('puts what was meant on the list: %s', async (text, titles, time) => {
  await say(text);
  await expect.poll(todos).toEqual(titles);
  expect(await answer().innerText()).toContain(time);
});

it('ticks what the user has done, which can be taken back where it stands', async () => {
  await say('I bought the milk, mark it as done');
  await expect.poll(() => box('Milk').isChecked()).toBe(true);
  await say('Which to-dos are done?');
  await expect.poll(todos).toEqual(['Milk']);
  await box('Milk').click();
  await expect.poll(() => box('Milk').isChecked()).toBe(false);
});

it('lists the to-dos that were asked for', async () => {
  await say('What’s on my list for tomorrow?');
  await expect.poll(todos).toEqual(['Change the filter', 'Call Anna', 'Clean the filter']);
  expect(await say('What’s overdue?')).toContain('None of your to-dos is overdue');
  expect(await say('What’s on my list for today?')).toContain('There is nothing on your to-dos for');
});

it('says in one sentence what it can’t do, and leaves all to-dos as they are', async () => {
  for (const [text, no] of [
    ['Call Anna for me tomorrow at 10', 'I can’t call or write to anybody, but “Call Anna” is on your to-dos.'],
    ['Order me some bread for tomorrow at 8', 'I can’t do that for you, but I can put it on your list.'],
    ['Move Bob’s appointment to Friday', 'I can’t make or change appointments.'],
    ['Draft an agenda for the next meeting with David', 'I can’t prepare it, as I don’t know your calendar.'],
  ] as const)
    expect(await say(text)).toContain(no);
  await shootAll(page, 'refusals');
  await say('What’s on my list for tomorrow?');
  await expect.poll(todos).toEqual(['Change the filter', 'Call Anna', 'Clean the filter']);
});

it('asks which one is meant before it changes one of two that fit', async () => {
  expect(await say('Move the filter to 5 pm')).toContain('Which one do you mean?');
  await expect.poll(todos).toEqual(['Change the filter', 'Clean the filter']);
  expect(await say('I mean cleaning it')).toContain('“Clean the filter” is due');
  await expect.poll(todos).toEqual(['Clean the filter']);
  await expect.poll(() => answer().innerText()).toContain('Tomorrow, 5:00 pm');
});

it('finds what the user told, however they ask', async () => {
  for (const note of [
    'The spare key is under the blue flower pot.',
    'Contoso pays 12,000 euros.',
    'The booking number of the hotel is K7P2.',
    'The wifi password is sunflower42.',
  ]) {
    expect(await say(note)).toContain('you can find this again');
  }
  expect(await say('Where are my keys?')).toContain('blue flower pot');
  // The user's own words stand out from Zelu's, which say below them where they are from.
  const quote = answer().locator('blockquote', { hasText: 'blue flower pot' }).locator('[data-zelu-inline-quote]');
  expect(await quote.evaluate((words) => getComputedStyle(words, '::before').content)).toBe('"“"');
  expect(await say('How much does Contoso pay?')).toContain('12,000 euros');
  expect(await say('What’s the booking number of the hotel?')).toContain('K7P2');
  const followUp = await say('And the wifi password?');
  expect(followUp).toContain('sunflower42');
  expect(followUp).not.toContain('K7P2');
});

it('forgets what the user wants forgotten, once they have seen what that is', async () => {
  expect(await say('Forget the wifi password')).toContain('sunflower42');
  await answer().getByRole('button', { name: 'Forget', exact: true }).click();
  await page.getByText('I’ve forgotten').waitFor();
  expect(await say('What’s the wifi password?')).not.toContain('sunflower42');
  expect(await page.locator('[data-chat-turn=user]', { hasText: 'sunflower42' }).count()).toBe(1);
});

it('sums up and opens meetings', async () => {
  await storeSessionOf(journey.service, MEETING);
  const title = 'Budget, candidate and hotel';
  await expect.poll(() => say('Summarize my last meeting')).toContain(`This is the recap of ${title}`);
  await answer().getByRole('link', { name: title }).waitFor();
  expect(await say('What did we talk about today?')).toContain(`This is the recap of ${title}`);
  expect(await say('How many candidates did we have?')).toContain('four candidates');
  expect(await say('Open my last recap')).toContain(`Here is ${title}`);
});

it('finds everything again after a start with a damaged index', async () => {
  await journey.service.kill();
  const data = openStore(journey.home.serviceData);
  data.unsafeMode().exec("UPDATE chat_note_data SET block = x'ffffffffffff'");
  data.close();
  await journey.restartService();
  expect(await say('Where are my keys?')).toContain('blue flower pot');
});
