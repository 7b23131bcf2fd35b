import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { describeRoutine, idOfRoutine, openRoutines } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';

/** What the user reads and changes of a routine beside its chat. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let other: Page;

const SENTENCE = 'Every weekday morning, look for news about Lisbon';

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
  for (const sentence of [SENTENCE, 'Every day at 9 list my to-dos']) await describe(sentence);
});

const directory = (window = page) => window.locator('[data-routine-directory]:visible');

async function describe(sentence: string): Promise<void> {
  await describeRoutine(page, sentence);
  await page
    .locator('main')
    .getByText(/It’s on|Lists the to-dos|Looks for/)
    .last()
    .waitFor();
}

const chatRow = (name: string, window = page) => window.locator('[data-chat-session-type="routine_chat"]', { hasText: name });
const panel = (name = 'Lisbon') => page.getByRole('complementary', { name });
const title = (name = 'Lisbon') => page.locator('[data-workspace-panel-titlebar]').getByRole('button', { name });
const instructions = () => panel().getByRole('textbox', { name: 'Instructions' });
const answer = (text: string | RegExp) => page.locator('main [data-screen-key]:visible').getByText(text).last();

let lastTime = 0;
/** Lets the time of a routine come. None comes twice, so each is another second. */
async function letRun(name: string): Promise<void> {
  lastTime = Math.max(lastTime + 1, Math.floor(Date.now() / 1000));
  await journey.service.control('routine', { account: 1, id: await idOfRoutine(page, name), next_at: lastTime });
}

it('opens from the title of the chat, and says what the routine does', async () => {
  await chatRow('Lisbon').click();
  await title().click();
  await panel().waitFor();
  await expect.poll(() => instructions().inputValue()).toBe(SENTENCE);
  await shoot(page, 'details');
  expect(await faintTexts(panel())).toEqual([]);
});

it('changes the instructions, and the routine says what has changed', async () => {
  const text = 'On Fridays at 4 pm, look for news about Lisbon';
  await instructions().fill(text);
  await shoot(page, 'details-edited');
  await panel().getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved. The routine is checking its other settings.').waitFor();
  await answer('I now run on Fridays at 4:00 pm').waitFor();
  await panel().getByText('Fridays at 4:00 pm').waitFor();
  await expect.poll(() => panel().getByRole('button', { name: 'Save' }).count()).toBe(0);
  await openRoutines(other);
  await directory(other).getByRole('button', { name: 'All', exact: true }).click();
  await directory(other).getByRole('article').getByText('Fridays at 4:00 pm').waitFor();
});

it('keeps what is being typed while the routine runs, and until it is saved or thrown away', async () => {
  await instructions().press('End');
  await page.keyboard.type(' and Porto');
  const typed = 'On Fridays at 4 pm, look for news about Lisbon and Porto';
  await letRun('Lisbon');
  await answer('9:40').waitFor();
  expect(await instructions().inputValue()).toBe(typed);
  await chatRow('To-dos that are due').click();
  await title('To-dos that are due').waitFor();
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('alertdialog').getByText('Discard unsaved changes?').waitFor();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await chatRow('Lisbon').click();
  if (!(await panel().isVisible())) await title().click();
  await expect.poll(() => instructions().inputValue()).toBe(typed);
  await instructions().press('Escape');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard changes' }).click();
  await expect.poll(() => instructions().inputValue()).toBe('On Fridays at 4 pm, look for news about Lisbon');
});

it('says why instructions can’t be saved, and leaves them there', async () => {
  await instructions().fill('x'.repeat(8001));
  await panel().getByRole('button', { name: 'Save' }).click();
  await page.getByText('Instructions can’t be empty or longer than 8,000 characters.').waitFor();
  expect(await instructions().inputValue()).toHaveLength(8001);
  await panel().getByRole('button', { name: 'Cancel' }).click();
});

it('looks first into the files that the user has sent it', async () => {
  await panel().getByRole('button', { name: 'Add reference' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('menuitem', { name: 'Upload' }).click();
  const buffer = Buffer.from('The Lisbon office moves to Alfama in June.');
  await (await chooser).setFiles([{ name: 'Office.md', mimeType: 'text/markdown', buffer }]);
  const field = page.getByRole('textbox', { name: 'Message Lisbon' });
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);
  await field.fill('Keep this in mind');
  await pressSend(field);
  await panel().getByRole('button', { name: 'Office' }).waitFor();
  await shoot(page, 'details-references');
  await letRun('Lisbon');
  await answer('The Lisbon office moves to Alfama in June').waitFor();
  await panel().getByRole('button', { name: 'Office' }).click();
  await page.locator('[data-shell-part=main-content][data-route-id=resource]').waitFor();
  await page.getByRole('button', { name: 'Back' }).first().click();
  await panel().waitFor();
});

it('opens from the line that says what made it run', async () => {
  await panel().getByRole('button', { name: 'Close' }).click();
  await panel().waitFor({ state: 'detached' });
  await page.locator('main [data-source-kind]').getByRole('button').last().click();
  await panel().waitFor();
});

it('makes room in a narrow window, and is back when that widens', async () => {
  await page.setViewportSize({ width: 900, height: 900 });
  await panel().waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1440, height: 900 });
  await panel().waitFor();
  await shoot(page, 'details-back');
});

it('gives way to the message that is to bring a reference, where it covers the chat', async () => {
  await page.setViewportSize({ width: 900, height: 900 });
  await panel().waitFor({ state: 'detached' });
  await title().click();
  await panel().getByRole('button', { name: 'Add reference' }).click();
  await page.getByRole('menuitem', { name: 'Add a link in chat' }).click();
  await panel().waitFor({ state: 'detached' });
  const field = page.getByRole('textbox', { name: 'Message Lisbon' });
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('only shows what a routine of the makers does', async () => {
  await journey.service.control('switch', { refuse: { route: 'Routine.fetchRoutineDetailV2', code: 1 } });
  await page
    .locator('[data-chat-session-type="routine_chat"]')
    .filter({ hasText: /^To-dos$/ })
    .click();
  await page.locator('[data-workspace-panel-titlebar]').getByRole('button', { name: 'To-dos', exact: true }).click();
  await page.getByText("Couldn't load this Routine.").waitFor();
  await shoot(page, 'details-failed');
  await page.getByRole('button', { name: 'Retry' }).click();
  const builtIn = page.getByRole('complementary', { name: 'To-dos', exact: true });
  await builtIn.getByRole('heading', { name: 'Settings' }).waitFor();
  await shoot(page, 'details-built-in');
  expect(await builtIn.getByRole('button').allTextContents()).toEqual(['', 'Important updates']);
  expect(await builtIn.getByRole('textbox', { name: 'Instructions' }).isEditable()).toBe(false);
});

it('shows no banner where the user wants none', async () => {
  const program = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => program.close());
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'Remind me today at 11:59 pm to order the badges');
  await page.getByRole('checkbox').first().waitFor();
  await chatRow('To-dos that are due').click();
  await title('To-dos that are due').click();
  const told = () => journey.desktop.bus.notifications.map(({ title }) => title);
  const answers = () => page.locator('main [data-screen-key]:visible').getByText('One thing is due.').count();
  await program.activate();
  await letRun('To-dos that are due');
  await expect.poll(told).toContain('To-dos that are due');
  const before = told();

  await panel('To-dos that are due').getByRole('button', { name: 'Notifications: Important updates' }).click();
  await page.getByRole('menuitemradio', { name: 'Off' }).click();
  await panel('To-dos that are due').getByRole('button', { name: 'Notifications: Off' }).waitFor();
  await program.activate();
  await letRun('To-dos that are due');
  await expect.poll(answers).toBe(2);
  expect(told()).toEqual(before);
});

it('keeps out of the timeline what the user has hidden there', async () => {
  await describe('While I listen, note what is said about the budget');
  await chatRow('Budget').click();
  await title('Budget').click();
  await shoot(page, 'details-listening');
  const shown = panel('Budget').getByRole('switch', { name: 'Show outputs on listening timeline' });
  await shown.click();
  await expect.poll(() => shown.getAttribute('aria-checked')).toBe('false');
  await startButton(page).click();
  const overlay = listeningOverlay(page);
  await overlay.waitFor();
  const utterances = [{ words: 'so let us begin with the budget for next year', startMs: 0, endMs: 90, source: 'microphone' }];
  await journey.service.control('utterances', { account: 1, utterances });
  await chatRow('Budget', other).click();
  await other.locator('main').getByText('begin with the budget').first().waitFor();
  expect(await overlay.getByText('begin with the budget').count()).toBe(0);
});
