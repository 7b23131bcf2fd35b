import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { selectText } from '../../support/selected-text.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { storeText } from '../../support/stored-files.ts';
import { until } from '../../support/wait.ts';

/** A user marks passages of a file beside a chat, and says what should become of them. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true, keepSound: true, page: 'workspace' });
const sound = prepareSound();
let page: Page;
let file: string;

const PLAN = `# Harbour

The ferry leaves on *Monday*.

We meet at the pier. We meet at the pier.

${Array.from({ length: 40 }, (_, line) => `- Stop ${line + 1}`).join('\n')}

Bring your tickets.
`;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Travel: [{ role: 'user', text: 'Hello' }] });
  page = await journey.start().page();
  await waitForUser(page);
  await journey.service.control('switch', { answerPace: 1000 });
  await page.setViewportSize({ width: 1440, height: 900 });
  file = await storeText(page, 'Harbour.md', PLAN);
});

const panel = () => page.getByRole('complementary', { name: /^(Harbour.md|Edit text)$/ });
const anchor = (number: number) => panel().getByRole('button', { name: `Annotation ${number}`, exact: true });
const comment = () => panel().getByRole('textbox', { name: 'Add a comment (optional)' });
const addToChat = () => panel().getByRole('menuitem', { name: 'Add to chat' });

const stored = () =>
  page.evaluate(async (resourceId) => {
    const answer = await window.zelu?.resource.readBytes({ resourceId });
    return answer?.ok ? new TextDecoder().decode(answer.value.data) : answer?.message;
  }, file);

const select = (text: string, occurrence = 0) => selectText(page, panel().locator('[data-correction-field]'), text, occurrence);

it('opens a file beside its chat', async () => {
  await page.getByRole('button', { name: 'Travel', exact: true }).click();
  const refer = ChatMessageReference.create({ resourceIds: [file] });
  await page.evaluate((refer) => window.zelu?.chat.sendMessage({ chatId: '2', text: 'My plan', refer }), refer);
  await page
    .getByRole('button', { name: /Harbour\.md$/ })
    .first()
    .click();
  await panel().getByText('Bring your tickets.').waitFor();
  // Until then, the answer isn't complete, and nothing more can be sent.
  await page.getByRole('button', { name: 'Copy', exact: true }).waitFor();
  await shoot(page, 'panel');
});

it('changes exactly the marked passage, in sight of the user', async () => {
  await select('We meet at the pier.', 1);
  await shoot(page, 'prompt');
  await addToChat().click();
  await anchor(1).waitFor();
  await sendMessage(page, 'replace with "We meet at 12 May Street."');
  await panel().getByText('We meet at the pier. We meet at 12 May Street.').waitFor();
  await anchor(1).waitFor({ state: 'detached' });
  expect(await stored()).toBe(PLAN.replace('pier. We meet at the pier', 'pier. We meet at 12 May Street'));
});

it('takes comments for several passages, which can be changed until they are sent', async () => {
  await select('The ferry');
  await addToChat().click();
  await select('Bring your tickets.');
  await addToChat().click();
  await anchor(2).click();
  await comment().fill('delete');
  await shoot(page, 'comment');
  await comment().press('Enter');
  // Who selects a part of a marked passage gets its comment.
  await comment().waitFor({ state: 'detached' });
  await panel().getByText('Bring your tickets.').dblclick();
  await expect.poll(() => comment().inputValue()).toBe('delete');
  await page.keyboard.press('Escape');
  await comment().waitFor({ state: 'detached' });
  await select('Stop 39');
  await addToChat().click();
  await anchor(3).click();
  await panel().getByRole('button', { name: 'Delete annotation' }).click();
  await anchor(3).waitFor({ state: 'detached' });
  await panel().getByText('The ferry').scrollIntoViewIfNeeded();
  await anchor(1).click();
  await comment().fill('"The boat"');
  await panel().getByRole('button', { name: 'Save', exact: true }).click();
  await shoot(page, 'annotations');
  await pressSend(page.getByRole('textbox', { name: /Zelu$/ }));
  await panel().getByText('The boat leaves').waitFor();
  expect(await stored()).not.toContain('Bring your tickets.');
});

it('takes a spoken comment, and forgets one that is given up', async () => {
  await select('The boat');
  await addToChat().click();
  await anchor(1).click();
  const button = (name: string) => panel().getByRole('button', { name, exact: true });
  const record = async (words: string) => {
    await button('Record a comment').click();
    await until(() => button('Finish dictation').isEnabled(), 'the dictation');
    await sound.server.say('microphone', words);
  };
  await record('Our meeting is on Friday');
  await shoot(page, 'voice');
  await button('Finish dictation').click();
  await expect.poll(() => comment().inputValue()).toBe('Our meeting is on Friday.');
  await button('Save').click();
  await anchor(1).click();
  await record('We will send the report on Tuesday');
  await page.keyboard.press('Escape');
  await anchor(1).click();
  expect(await comment().inputValue()).toBe('Our meeting is on Friday.');
  await button('Delete annotation').click();
  await anchor(1).waitFor({ state: 'detached' });
});

it('hides all of it while the text is edited', async () => {
  await select('The boat');
  await addToChat().click();
  await panel().getByRole('button', { name: 'Edit', exact: true }).click();
  await panel().getByRole('textbox', { name: 'Edit text' }).waitFor();
  await shoot(page, 'panel-editing');
  expect([await anchor(1).count(), await panel().getByRole('button', { name: 'Close' }).count()]).toEqual([0, 0]);
  await panel().getByRole('button', { name: 'Cancel' }).click();
  await anchor(1).waitFor();
  await panel().getByRole('button', { name: 'Close' }).click();
  await panel().waitFor({ state: 'detached' });
});
