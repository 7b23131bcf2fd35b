import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { DictationIssueCode } from '../../../common/services/dictation.ts';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { partsWith, prepareSound } from '../../support/sound.ts';
import { recognisersOf } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

/** Speaking in place of typing. */

const journey = prepareJourneys({ withService: true, keepSound: true, isContinued: true });
const sound = prepareSound();
/** Both show an empty chat. */
let page: Page;
let other: Page;

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function start(): Promise<void> {
  [page, other] = await (await journey.restart({ ZELU_DEV_PAGE: '/' })).twoPages();
  await other.setViewportSize({ width: 1000, height: 700 });
  for (const window of [page, other]) await press(window, 'New chat');
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await start();
});
beforeEach(() => field().fill('', { timeout: 5000 }));

const field = (window = page) => window.getByRole('textbox', { name: /Zelu|Listening…/ });
const text = () => field().inputValue();
const notice = (words: string) => page.locator('[data-zelu-toast]').getByText(words).waitFor();
/** How often Zelu records a device. */
const recordings = () => sound.server.control('list', 'source-outputs').split('application.name = "Zelu"').length - 1;
const isFree = () => until(() => recordings() === 0, 'the microphone to be free');

async function dictate(words = ''): Promise<void> {
  await press(page, 'Dictate');
  await until(() => page.getByRole('button', { name: 'Finish dictation' }).isEnabled(), 'the dictation');
  if (words) await sound.server.say('microphone', words);
}

async function finish(): Promise<string> {
  await press(page, 'Finish dictation');
  await page.getByRole('button', { name: 'Dictate' }).waitFor();
  return text();
}

it('streams the words in behind the text, and keeps them or takes all of them back', async () => {
  await field().fill('Dear all,');
  await dictate('Our meeting is on Friday');
  // The recogniser loads meanwhile.
  await expect.poll(text, { timeout: 60_000 }).toMatch(/^Dear all, our meeting/);
  expect(await finish()).toBe('Dear all, our meeting is on Friday');
  await isFree();

  await field().fill('Dear all,');
  await dictate('We will send the report on Tuesday');
  await expect.poll(text).toMatch(/^Dear all, we will/);
  await press(page, 'Discard dictation');
  expect(await text()).toBe('Dear all,');
  await isFree();
  await page.keyboard.press('Enter');
  await page.locator('[data-chat-turn=user]').getByText('Dear all,').waitFor();
});

it.each(['SIGKILL', 'SIGSTOP'] as const)('has the last words also when the recogniser gets %s just before', async (signal) => {
  await dictate('We will send the report on Tuesday');
  process.kill(recognisersOf(journey.service.pid).at(-1) as number, signal);
  expect(await finish()).toBe('We will send the report on Tuesday.');
  await isFree();
});

it('ends with the chat that it belongs to, and writes into no other one', async () => {
  await press(page, 'New chat');
  await dictate('Our meeting is on Friday');
  await expect.poll(text).toBe('Our meeting is on Friday.');
  await page.locator('[data-chat-session-id]').first().click();
  await isFree();
  expect(await text()).toBe('');
  await press(page, 'New chat');
  await expect.poll(text).toBe('Our meeting is on Friday.');
});

it('hears a name right once it is in the dictionary, also after a restart', async () => {
  const SENTENCE = 'We talked about the Okafor contract.';
  await dictate(SENTENCE);
  expect(await finish()).not.toContain('Okafor');

  await press(page, 'Account menu');
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  const settings = page.getByRole('dialog', { name: 'Settings' });
  await settings.getByText('Dictionary', { exact: true }).click();
  await settings.getByRole('button', { name: 'Add new' }).first().click();
  await page.getByPlaceholder('Name, product, or acronym').fill('Okafor');
  await press(page, 'Save');
  await settings.getByText('Okafor', { exact: true }).waitFor();
  // Until it has gone, the key is meant for the question.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await settings.waitFor({ state: 'detached' });

  const hears = async () => {
    await field().fill('');
    await dictate(SENTENCE);
    return (await finish()) === SENTENCE;
  };
  // The recogniser learns it in a moment.
  await until(hears, 'the name', 60_000);
  await journey.application.stop();
  await journey.service.stop();
  await journey.restartService();
  await start();
  await until(hears, 'the name after the restart', 60_000);
});

it('hears a name of the dictionary right in meetings, too', async () => {
  const listening = await page.evaluate(async () => {
    await window.zelu?.listening.start();
    return (await window.zelu?.listening.getState())?.session?.listening_id;
  });
  await sound.server.say('microphone', 'We talked about the Okafor contract');
  const said = () => journey.service.control<Speech[]>('transcript', { account: 1, listening });
  await until(async () => (await said()).some(({ words }) => words.includes('Okafor contract')), 'the name');
  await page.evaluate(() => window.zelu?.listening.stop());
});

it('dictates out of a running recording, which gets no gap, and goes on after its end', async () => {
  const tone = sound.server.play('microphone');
  const listening = await page.evaluate(async () => {
    await window.zelu?.listening.start();
    return (await window.zelu?.listening.getState())?.session?.listening_id;
  });
  const recorded = async () => {
    const segments = await journey.service.control<{ pcm: string }[]>('recording', { account: 1, listening });
    return partsWith(440, Buffer.concat(segments.map(({ pcm }) => Buffer.from(pcm, 'base64'))));
  };
  await until(async () => (await recorded()).length > 5, 'the recording');
  const before = recordings();
  const answer = await other.evaluate(() => {
    const heard: string[] = [];
    Object.assign(window, { heard });
    window.zelu?.dictation.onTranscript(({ committedText, partialText }) => heard.push(committedText + partialText));
    return window.zelu?.dictation.start();
  });
  expect([answer, recordings()]).toEqual([{ ok: true, audioSource: 'listening-tap' }, before]);
  const length = (await recorded()).length;
  await until(async () => (await recorded()).length > length + 5, 'more of the recording');
  await page.evaluate(() => window.zelu?.listening.stop());
  await tone.stop();
  expect(await recorded()).toMatch(/^_{0,2}#+_{0,2}$/);
  await until(() => recordings() === 1, 'the microphone by itself');
  await sound.server.say('microphone', 'Our meeting is on Friday');
  // After a tone of seconds, the recogniser mishears the first words.
  await until(() => other.evaluate('heard.length > 0'), 'any words');
  await other.evaluate(() => window.zelu?.dictation.cancel());
  await isFree();
});

it('dictates in one window at a time', async () => {
  await other.evaluate(() => window.zelu?.dictation.start());
  await field().fill('Dear team,');
  await press(page, 'Dictate');
  await notice('Voice input is already running. Finish the current recording, then try again.');
  expect(await text()).toBe('Dear team,');
  await other.reload();
  await isFree();
  await dictate();
  await press(page, 'Discard dictation');
});

it('tells what went wrong, keeps what was dictated, and works again afterwards', async () => {
  await journey.service.control('switch', { refuseDictation: DictationIssueCode.DICTATION_ISSUE_CODE_CAPTURE_INTERRUPTED });
  await press(page, 'Dictate');
  await notice('This device can’t start the microphone right now.');

  await dictate('Our meeting is on Friday');
  await expect.poll(text).toBe('Our meeting is on Friday.');
  await journey.service.control('dictation', { issueCode: DictationIssueCode.DICTATION_ISSUE_CODE_RECOGNITION_FAILED });
  await notice('Couldn’t recognize your speech. Please try again.');
  expect(await text()).toBe('Our meeting is on Friday.');

  await journey.service.stop();
  await press(page, 'Dictate');
  await notice('Try voice input again in a moment.');
  await journey.restartService();
  await dictate();
  await press(page, 'Discard dictation');
  expect(await text()).toBe('Our meeting is on Friday.');
});
