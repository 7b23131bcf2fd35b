import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { MEETING } from '../../support/meeting.ts';
import { describeRoutine, openRoutines } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';

/** From templates and sentences to routines that work. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
});

const setSwitch = (values: object) => journey.service.control('switch', values);
const directory = (window = page) => window.locator('[data-routine-directory]:visible');
const template = (name: string) => directory().locator('[data-template-card]', { hasText: name });
const own = (name: string, window = page) => directory(window).getByRole('button', { name: new RegExp(`^${name}`) });
const chatRow = (name: string, window = page) => window.locator('[data-chat-session-type="routine_chat"]', { hasText: name });

/** Describes a routine in the dialog of the routines' page. */
async function describe(sentence: string): Promise<void> {
  await describeRoutine(page, sentence);
  await page.locator('main').getByText(sentence).first().waitFor();
}

/** The newest answer with that text in the chat that is open. */
const answer = (text: string) => page.locator('main [data-screen-key]:visible').getByText(text).last();

let lastTime = 0;
/** Lets the time of a routine come, by its place among those that were made after the one that everybody has. None comes twice, so each is another second. */
const letRun = (id: number) => {
  lastTime = Math.max(lastTime + 1, Math.floor(Date.now() / 1000));
  return journey.service.control('routine', { account: 1, id: String(id + 1), next_at: lastTime });
};

it('turns a template on, which then leaves its shelf', async () => {
  await openRoutines(page);
  await template('Morning brief').getByRole('button', { name: 'Create Morning brief' }).click();
  const sheet = page.getByRole('dialog', { name: 'Morning brief' });
  await sheet.getByText('All people and events in these examples are fictional.').waitFor();
  expect(await faintTexts(sheet)).toEqual([]);
  await sheet.getByRole('button', { name: 'Enable' }).click();
  await page.getByText('Routine enabled').waitFor();
  await own('Morning brief, Next: ').waitFor();
  await template('Morning brief').waitFor({ state: 'detached' });
  expect(await faintTexts(directory())).toEqual([]);
  await shoot(page, 'routines');
});

it('lets the tabs lead to their shelves, and follow the scrolling', async () => {
  await page.setViewportSize({ width: 1000, height: 600 });
  const chosen = () => directory().locator('[aria-pressed="true"]').textContent();
  await directory().getByRole('button', { name: 'Your day', exact: true }).click();
  const topOf = () =>
    directory()
      .getByRole('heading', { name: 'Your day' })
      .evaluate((title) => title.getBoundingClientRect().top);
  await expect.poll(topOf).toBeLessThan(150);
  expect(await chosen()).toBe('Your day');
  await directory().evaluate((page) => void page.scrollTo({ top: 0, behavior: 'instant' }));
  await expect.poll(chosen).toBe('After a meeting');
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('makes a routine of a sentence, and marks it in every window once it has found something', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'Remind me today at 11:59 pm to order the badges');
  await page.getByRole('checkbox').first().waitFor();
  await describe('Every weekday at 9 list my to-dos');
  await answer('Lists the to-dos that are due · Weekdays at 9:00 am').waitFor();
  await openRoutines(page);
  await openRoutines(other);
  await own('To-dos that are due, Next: ').waitFor();
  await letRun(2);
  for (const window of [page, other]) await own('To-dos that are due, New update, ', window).waitFor();
  await shoot(page, 'routines-news');
  await own('To-dos that are due').click();
  await answer('Order the badges').waitFor();
  await shoot(page, 'routines-result');
  await own('To-dos that are due, Next: ', other).waitFor();
});

it('asks for the time that a sentence lacks', async () => {
  await describe('Keep an eye on Lisbon');
  await page.locator('main ol > li').nth(2).waitFor();
  await shoot(page, 'routines-question');
  await sendMessage(page, '2');
  await answer('It’s on: on Mondays at 8:00 am').waitFor();
  await sendMessage(page, 'make it half an hour later');
  await answer('has its new time: on Mondays at 8:30 am').waitFor();
  await shoot(page, 'routines-other-time');
  await openRoutines(page);
  await own('Lisbon, Next: Mon|Lisbon, Next: tomorrow').waitFor();
});

it('reads each meeting that has ended, and leads from what it found to the recap', async () => {
  await describe('After each meeting list the open questions');
  await answer('After each meeting').waitFor();
  await describe('While I listen, note what is said about the budget');
  await answer('budget').waitFor();
  await startButton(page).click();
  const overlay = listeningOverlay(page);
  await overlay.waitFor();
  const utterances = MEETING.map((words, place) => ({ words, startMs: place * 100, endMs: place * 100 + 90, source: 'microphone' }));
  await journey.service.control('utterances', { account: 1, utterances });
  await overlay.getByText('So let us begin with the budget').waitFor();
  await shoot(page, 'routines-listening');
  await overlay.getByRole('button', { name: 'Stop' }).click();
  await overlay.waitFor({ state: 'detached' });
  await openRoutines(page);
  await own('Open questions, New update, ').click();
  await shoot(page, 'routines-questions');
  await answer('Nobody').getByRole('link').first().click();
  await page.getByRole('tab', { name: 'Summary' }).waitFor();
});

it('makes up once for a time that the service has missed', async () => {
  await journey.service.control('routine', { account: 1, id: '2', next_at: Math.floor(Date.now() / 1000) + 2 });
  await journey.service.stop();
  await new Promise((resolve) => setTimeout(resolve, 3000));
  await journey.restartService();
  await openRoutines(page);
  await own('Morning brief, New update, ').click();
  await answer('Order the badges').waitFor();
  await shoot(page, 'routines-late');
});

it('lets a routine rest, and keeps the chat of a deleted one until that is deleted, too', async () => {
  await openRoutines(page);
  await directory().getByRole('button', { name: 'All', exact: true }).click();
  const region = (name: string) => directory().getByRole('region', { name });
  await region('Active').getByRole('switch', { name: 'Turn Lisbon on or off' }).press('Space');
  await region('Paused').getByText('Lisbon').first().waitFor();
  // The next press is for the same routine.
  await region('Paused')
    .locator('[role=switch]:focus')
    .and(page.getByRole('switch', { name: 'Turn Lisbon on or off' }))
    .waitFor();
  expect(await faintTexts(directory())).toEqual([]);
  await shoot(page, 'routines-all');
  await setSwitch({ refuse: { route: 'Routine.updateRoutineStatus', code: 1 } });
  await region('Paused').getByRole('switch', { name: 'Turn Lisbon on or off' }).click();
  await page.getByText("Couldn't update this Routine.").waitFor();
  await region('Paused').getByRole('switch', { name: 'Turn Lisbon on or off' }).waitFor();

  await region('Active').getByRole('button', { name: 'More actions for Open questions' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Routine deleted').waitFor();
  await region('Active').getByText('Open questions').waitFor({ state: 'detached' });
  await chatRow('Open questions').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await page.getByRole('dialog').or(page.getByRole('alertdialog')).getByRole('textbox').fill('Old questions');
  await page.keyboard.press('Enter');
  await chatRow('Old questions').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await chatRow('Old questions').waitFor({ state: 'detached' });
});

it('says that a run has failed, and works the next time', async () => {
  await setSwitch({ failRoutineRuns: 3 });
  await letRun(2);
  await openRoutines(page);
  await own('To-dos that are due').click();
  for (let time = 0; time < 2; time++)
    await journey.service.control('routine', { account: 1, id: '3', try_at: Math.floor(Date.now() / 1000) });
  await answer('it failed three times').waitFor();
  await letRun(2);
  const results = page.locator('main').getByText('One thing is due.').filter({ visible: true });
  await expect.poll(() => results.count()).toBe(2);
});

it('turns on in a conversation what the service refuses to make of a template', async () => {
  await setSwitch({ rejectTemplate: true });
  await openRoutines(page);
  await template('Decisions').getByRole('button', { name: 'Decisions' }).first().click();
  await page.getByRole('dialog', { name: 'Decisions' }).getByRole('button', { name: 'Enable' }).click();
  await answer('After each meeting').waitFor();
  await page.getByText('Enable “Decisions” for me').first().waitFor();
  await openRoutines(page);
  await own('Decisions, After each meeting').waitFor();
});

it('leads from a listening without routines to their switches', async () => {
  await page.evaluate(async () => {
    const { routine } = window.zelu ?? {};
    const answer = await routine?.list();
    for (const { id } of answer?.ok ? answer.list.routines : []) await routine?.updateStatus({ id, status: 'paused' });
  });
  await startButton(page).click();
  await listeningOverlay(page).getByRole('button', { name: 'Turn on routines' }).click();
  await directory().getByRole('region', { name: 'Paused' }).waitFor();
  await openRoutines(page);
  await directory().getByText('No active routines.').waitFor();
});
