import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { askForCode, startSignedInClient, storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { chooseLanguage } from '../../support/language.ts';
import { openLink } from '../../support/links.ts';
import { storeSessionOf } from '../../support/meeting.ts';

/** Of a deleted account, nothing can be read on the disk any more once Zelu has quit. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/** No other text has them. */
const WORDS = {
  chat: 'quetzalcoatlus',
  draft: 'archaeopteryx',
  tone: 'pachycephalosaur',
  file: 'therizinosaur',
  speaker: 'compsognathus',
  feedback: 'ankylosaurus',
  term: 'parasaurolophus',
  email: 'gallimimus',
  note: 'carnotaurus',
  routine: 'deinonychus',
};
const EMAIL = `${WORDS.email}@example.com`;

/** Which of them can be read where, in one byte or two for each letter. */
function traces(): string[] {
  const { directory, userData, serviceData } = journey.home;
  return [userData, serviceData].flatMap((root) =>
    readdirSync(root, { recursive: true, encoding: 'utf8' }).flatMap((name) => {
      const path = join(root, name);
      // Some files last for a moment only.
      if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return [];
      const contents = readFileSync(path).toString('latin1').toLowerCase();
      const found = Object.values(WORDS).filter((word) => [word, [...word].join('\0')].some((form) => contents.includes(form)));
      return found.map((word) => `${path.slice(directory.length)}: ${word}`);
    }),
  );
}

const settings = () => page.getByRole('dialog', { name: 'Settings' });
const press = (name: string) => settings().getByRole('button', { name, exact: true }).click();
const question = () => page.getByRole('alertdialog');
const composer = () => page.getByRole('textbox', { name: /Zelu$/ });
/** The system speaks another language than the user has chosen. */
const start = async () => {
  page = await (await journey.restart({ LANG: 'de_DE.UTF-8' })).page();
};

async function closeSettings(): Promise<void> {
  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
}

async function fillSettings(): Promise<void> {
  await page.keyboard.press('Control+,');
  const picture = sharp({ create: { width: 90, height: 60, channels: 3, background: 'teal' } }).png();
  const photo = { name: 'me.png', mimeType: 'image/png', buffer: await picture.toBuffer() };
  await settings().locator('input[type=file]').setInputFiles(photo);
  await page.getByRole('button', { name: 'Account menu', includeHidden: true }).locator('img[data-loaded]').waitFor();
  await press('General');
  await settings().getByRole('textbox', { name: 'Tone' }).fill(`Mention the ${WORDS.tone}.`);
  await press('Dictionary');
  await press('Add new');
  await question().getByRole('textbox').fill(WORDS.term);
  await question().getByRole('button', { name: 'Save' }).click();
  await page.getByText(`“${WORDS.term}” saved.`).first().waitFor();
  await closeSettings();
}

/** Names a voice of a meeting, and answers the meeting's page. */
async function nameSpeaker(): Promise<string> {
  const client = await startSignedInClient(journey, `${journey.home.userData}-other`, EMAIL);
  const { chatId: chat_id } = await storeSessionOf(journey.service, ['good morning', 'hello'], 'Zoo');
  const target = { target_kind: 'new_manual_label', display_name: WORDS.speaker };
  await askHome(journey.service, client, 'people-card-assign', { chat_id, asr_label: 'speaker_2', idempotency_key: 'a', target });
  return `zelu://listening/recap?listening_chat_id=${chat_id}`;
}

async function chat(): Promise<void> {
  const file = { name: `${WORDS.file}.txt`, mimeType: 'text/plain', buffer: Buffer.from('It eats fish.') };
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.locator('input[type=file]').last().setInputFiles(file);
  await page.getByText(file.name).first().waitFor();
  const messages = [
    `Remind me to feed the ${WORDS.chat} tomorrow`,
    `Note that the ${WORDS.note} sleeps at noon`,
    `Every day at 9 look for news about the ${WORDS.routine}`,
  ];
  for (const [index, text] of messages.entries()) {
    await sendMessage(page, text);
    await page.locator('[data-chat-turn=answer]').nth(index).getByRole('button', { name: 'Copy' }).first().waitFor();
  }
}

async function beginFeedback(): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Help & feedback' }).click();
  await page.getByRole('menuitem', { name: 'Send feedback' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill(`The ${WORDS.feedback} is slow`);
}

async function writeDraft(text: string): Promise<void> {
  await page.getByRole('button', { name: 'New chat' }).click();
  await composer().fill(text);
}

async function deleteAccount(): Promise<void> {
  await page.keyboard.press('Control+,');
  await press('Delete account and data');
  await question().getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
}

async function signIn(name: string): Promise<void> {
  const code = await askForCode(page, journey.service, `${name}@example.com`);
  await page.getByRole('textbox').first().fill(code);
  await waitForUser(page, name);
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home, EMAIL);
  await journey.service.control('switch', { answerPace: 1000 });
  await start();
  await page.locator('html[lang=de]').waitFor({ state: 'attached' });
  await chooseLanguage(page, 'en');
  await start();
  await waitForUser(page, WORDS.email);
});

it('keeps nothing of the account, but the chosen language', async () => {
  const meeting = await nameSpeaker();
  await chat();
  await fillSettings();
  for (const link of [meeting, 'zelu://memory', 'zelu://memory/people', 'zelu://memory/files', 'zelu://routines']) {
    await openLink(page, link);
    await page.waitForLoadState('networkidle');
  }
  await writeDraft(`The ${WORDS.draft} is not`);
  await beginFeedback();
  // All of it is on the disk by then.
  await start();
  await waitForUser(page, WORDS.email);
  expect(new Set(traces().map((trace) => trace.split(': ')[1]))).toEqual(
    new Set(Object.values(WORDS).filter((word) => word !== WORDS.feedback)),
  );

  await deleteAccount();
  await journey.application.stop();
  expect(traces()).toEqual([]);
  await start();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
});

it('keeps what somebody else has written since', async () => {
  await signIn('grace');
  await writeDraft(`Feed the ${WORDS.draft}`);
  await deleteAccount();
  await signIn('ada');
  await writeDraft('The flight leaves at nine');
  await start();
  await waitForUser(page, 'ada');
  await page.getByRole('button', { name: 'New chat' }).click();
  expect([await composer().inputValue(), traces()]).toEqual(['The flight leaves at nine', []]);
});

it('forgets at the next start what Zelu had no time to forget', async () => {
  await composer().fill(`Feed the ${WORDS.draft}`);
  await start();
  await waitForUser(page, 'ada');
  await deleteAccount();
  for (const { pid } of journey.application.processes()) process.kill(pid, 'SIGKILL');
  await start();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  expect(traces()).toEqual([]);
});

it('forgets also what another device has deleted', async () => {
  await signIn('grace');
  await writeDraft(`Feed the ${WORDS.draft}`);
  await journey.application.stop();
  expect(traces()).not.toEqual([]);
  const other = await startSignedInClient(journey, `${journey.home.userData}-other`, 'grace@example.com');
  await other.user.deleteAccount({});
  await start();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  await journey.application.stop();
  expect(traces()).toEqual([]);
});
