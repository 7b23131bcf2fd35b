/*
 * Edits one recap from two windows of the application and from a separate client, and checks what
 * is stored, what is shown and what the user is asked before something is lost. The page helpers
 * take the window as an argument, so that a step in `page` can be checked in `other`. `device`
 * rewrites the recap without either window, which makes a change from elsewhere. The wording
 * passes from test to test: "Friday or Monday" is typed in one, gets " at last" in a later one and
 * " here" after that, so none of them can run alone.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { startButton } from '../../support/listening-page.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { placeAtRest } from '../../support/rest.ts';
import { correctWord } from '../../support/selected-text.ts';
import { rewriteRecap } from '../../support/written-recap.ts';

/** A user makes the text of a recap their own. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;
let device: ZeluClient;
let chatId: number;

/**
 * The name to correct occurs as a word of its own, inside "Anna", as the text of a link and in the
 * address of that link. Just the first and the third of these may change.
 */
const BODY = `Anna and Ann came late.

## Plan

- Ann writes to [Ann](https://a.example/Ann?a=1&b=2)
- The rest can wait

The date is **open**.`;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  // This client has a directory of its own, apart from that of the application.
  device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
  ({ chatId } = await storeSessionOf(journey.service, MEETING));
  await rewriteRecap(device, chatId, { title: 'Call with Ann', body: BODY });
});

const openRecap = (page: Page) => openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const text = (page: Page) => page.getByRole('textbox', { name: 'Edit text' });
const summary = (page: Page) => page.getByRole('tabpanel', { name: 'Summary' });
const notice = (page: Page, words: string) => page.locator('[data-zelu-toast]').getByText(words);
const question = (page: Page) => page.getByRole('alertdialog');

it('corrects a misheard name everywhere in a recap, and learns it', async () => {
  // Both windows show the recap before the correction, so `other` has to take it over while it is
  // open.
  for (const each of [page, other]) {
    await startButton(each).waitFor();
    await openRecap(each);
    await each.getByText('Anna and Ann came late.').waitFor();
  }
  await correctWord(page, 'Ann', 'Anne');
  await notice(page, '“Anne” was added to your dictionary.').waitFor();
  for (const each of [page, other]) {
    await each.getByText('Anna and Anne came late.').waitFor();
    await each.getByRole('heading', { name: 'Call with Anne', exact: true }).waitFor();
  }
  // The text of the link was corrected, but its address still has the old name and both of its
  // parameters.
  expect(await page.getByRole('link', { name: 'Anne', exact: true }).getAttribute('href')).toBe('https://a.example/Ann?a=1&b=2');
});

it('says so when the text has changed while a correction was typed, or when the service refuses it', async () => {
  // The last argument is run in the course of the correction and takes "Anne" out of the sentence
  // that was selected. `replace` with a string changes the first match only, so "Anna and Ann came
  // late." becomes "Anna came late." and the list keeps its "Ann".
  await correctWord(page, 'Anne', 'Annette', () => rewriteRecap(device, chatId, { body: BODY.replace('Anna and Ann', 'Anna') }));
  await notice(page, 'This content has changed. Select the text again.').waitFor();
  await page.getByText('Anna came late.').waitFor();
  await journey.service.control('switch', { refuseCorrection: true });
  await correctWord(page, 'Anna', 'Annabel');
  await notice(page, 'Couldn’t correct the text. Please try again.').waitFor();
  // The refused correction has left the sentence as it was.
  expect(await page.getByText('Anna came late.').count()).toBe(1);
});

it('makes a section of a paragraph, with the last letter typed', async () => {
  await button(page, 'Edit').click();
  await text(page).getByText('The date is open.').hover();
  // The block is selected, let go with Escape and selected once more, so the second selection has
  // to work like the first.
  await button(page, 'Select block').click();
  await page.keyboard.press('Escape');
  await button(page, 'Select block').click();
  await button(page, 'Set as title').click();
  await page.keyboard.press('End');
  // In the stored text such signs are escaped.
  await page.keyboard.type(' [Draft]');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Friday or Monday');
  // Save follows the last key without a wait in between, so an editor that hands over its text
  // with a delay would lose the end of "Monday".
  await button(page, 'Save').click();
  await notice(page, 'Changes saved').waitFor();
  for (const each of [page, other]) {
    await each.getByRole('heading', { name: 'The date is open. [Draft]' }).waitFor();
    await summary(each).getByText('Friday or Monday').waitFor();
  }
});

it('keeps what is typed while the user looks at many other pages, and asks before it is lost', async () => {
  await button(page, 'Edit').click();
  await text(page).getByText('Friday or Monday').click();
  await page.keyboard.press('End');
  await page.keyboard.type(', at ten');
  // Opens the recaps 10001 to 10020, which can't be loaded. Each visit is waited for by its
  // message, counting visible ones only, because the message of an earlier page may still be in
  // the document.
  for (let each = 1; each <= 20; each++) {
    await openLink(page, `zelu://listening/recap?listening_chat_id=${10_000 + each}`);
    await expect.poll(() => page.getByText('Couldn’t load this recap.').filter({ visible: true }).count()).toBe(1);
  }
  await openRecap(page);
  await text(page).getByText('Friday or Monday, at ten').waitFor();
  // There is no click before this: the focus and the place of the cursor must have come back with
  // the page, or " sharp" would not follow "ten".
  await page.keyboard.type(' sharp');
  await text(page).getByText('Friday or Monday, at ten sharp').waitFor();
  await button(page, 'Account menu').click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await question(page).getByText('Discard unsaved changes?').waitFor();
  await question(page).getByRole('button', { name: 'Cancel' }).click();
  // How many letters one step of Undo takes back is not fixed, so it is pressed until nothing is
  // left to undo.
  while (await button(page, 'Undo').isEnabled()) await button(page, 'Undo').click();
  // With an exact match the old line is found only if ", at ten sharp" is gone completely.
  expect(await text(page).getByText('Friday or Monday', { exact: true }).count()).toBe(1);
  await button(page, 'Cancel').click();
  await button(page, 'Edit').waitFor();
  // Once all is undone there is nothing to discard, and Cancel closes the editor without a
  // question.
  await expect.poll(() => question(page).count()).toBe(0);
});

it('lets nobody sign out past what is typed in another window, also while they are asked', async () => {
  await button(page, 'Edit').click();
  await text(page).getByText('Friday or Monday').click();
  await button(other, 'Account menu').click();
  await other.getByRole('menuitem', { name: 'Log out' }).click();
  await question(other).getByText('Log out?').waitFor();
  // The typing begins when the other window already asks about logging out. At the moment the
  // question came up nothing was unsaved, so the check has to be made again after the answer.
  await page.keyboard.press('End');
  await page.keyboard.type(', at ten');
  await question(other).getByRole('button', { name: 'Log out' }).click();
  await question(other).getByText('Discard unsaved changes?').waitFor();
  await question(other).getByRole('button', { name: 'Cancel' }).click();
  // Cancelling in one window has kept the unsaved words in the other.
  await text(page).getByText('Friday or Monday, at ten').waitFor();
  await button(page, 'Cancel').click();
  await question(page).getByRole('button', { name: 'Discard changes' }).click();
});

it('goes on saving while the user looks elsewhere', async () => {
  await button(page, 'Edit').click();
  await text(page).getByText('Friday or Monday').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' at last');
  const service = journey.service.pid as number;
  // SIGSTOP freezes the process of the service, so the save stays under way for as long as the
  // test needs.
  process.kill(service, 'SIGSTOP');
  await button(page, 'Save').click();
  await button(page, 'Routines').click();
  // The service may go on only when the button is gone, which shows that the user has left the
  // recap before the save is done.
  await button(page, 'Save').waitFor({ state: 'detached' });
  process.kill(service, 'SIGCONT');
  await notice(page, 'Changes saved').waitFor();
  await openRecap(page);
  await summary(page).getByText('Friday or Monday at last').waitFor();
});

it('keeps a text that can not be saved, and lets the user take it along when another one came first', async () => {
  // Both editors are opened on the same stored text. Whichever saves second is then based on a
  // text that is no longer the stored one.
  for (const each of [page, other]) {
    await button(each, 'Edit').click();
    await text(each).getByText('Friday or Monday').click();
    await each.keyboard.press('End');
    await each.keyboard.type(each === page ? ' here' : ' there');
  }
  await journey.service.control('switch', { refuse: { route: 'Recap.editRecap', code: 1 } });
  await button(page, 'Save').click();
  await notice(page, "Couldn't save the recap. Please try again.").waitFor();
  // The same button is pressed again with nothing typed in between: the refusal was for one
  // request, and the text was kept for the next try.
  await button(page, 'Save').click();
  await notice(page, 'Changes saved').waitFor();

  await button(other, 'Save').click();
  await notice(other, 'This recap changed elsewhere.').waitFor();
  await other.locator('[data-zelu-toast]').getByRole('button', { name: 'Copy' }).click();
  await notice(other, 'This recap changed elsewhere.').waitFor({ state: 'detached' });
  // After the conflict the editor is still open with the user's own text in it.
  expect(await text(other).getByText('at last there').count()).toBe(1);
  await button(other, 'Cancel').click();
  await question(other).getByRole('button', { name: 'Discard changes' }).click();
  // Once the edit is discarded, the window shows what the first one has saved.
  await summary(other).getByText('at last here').waitFor();
  await button(other, 'Edit').click();
  await text(other).click();
  // Selecting everything first lets the copied text replace the stored one rather than mix with
  // it. It is not saved, so the next test still finds "at last here".
  await other.keyboard.press('Control+a');
  await other.keyboard.press('Control+v');
  await text(other).getByText('at last there').waitFor();
});

it('has all of it after a restart', async () => {
  // `page` now belongs to the new run. `other` still points to the run before and can't be used
  // from here on.
  [page] = await (await journey.restart({ ZELU_DEV_PAGE: '/' })).twoPages();
  await startButton(page).waitFor();
  await openRecap(page);
  await page.getByRole('heading', { name: 'Call with Anne', exact: true }).waitFor();
  await page.getByText('at last here').waitFor();
});

it('begins where the user reads, and leads back there and to the button', async () => {
  // Twenty sections, numbered 0 to 19, make the page long enough that section 12 has to be
  // scrolled to.
  const sections = Array.from({ length: 20 }, (_, place) => `## Section ${place}\n\n- One\n- Two`);
  await rewriteRecap(device, chatId, { body: sections.join('\n\n') });
  const read = page.getByRole('heading', { name: 'Section 12' });
  await read.evaluate((heading) => heading.scrollIntoView({ block: 'center' }));
  const before = await placeAtRest(read);
  // Enter on the button, not a click, so that the keyboard focus starts there. The end of the test
  // expects it back.
  await button(page, 'Edit').press('Enter');
  await text(page).waitFor();
  // The locator `read` is looked up anew at each use. While summary and editor are both in the
  // document it would match two headings, so the summary has to be gone before the place is
  // measured.
  await summary(page).waitFor({ state: 'detached' });
  expect(await placeAtRest(read)).toEqual(before);
  await page.keyboard.type('Here: ');
  // Nothing was clicked, so the typed words show where the cursor was put. They have to be in the
  // part of the window that is on view, between 48 and 700 pixels from the top.
  expect(await placeAtRest(text(page).getByText('Here: '))).toMatchObject({ y: expect.toSatisfy((y) => y > 48 && y < 700) });
  // With the typed words undone, Cancel has nothing to ask about.
  while (await button(page, 'Undo').isEnabled()) await button(page, 'Undo').click();
  await button(page, 'Cancel').press('Enter');
  await text(page).waitFor({ state: 'detached' });
  expect(await placeAtRest(read)).toEqual(before);
  await expect.poll(() => button(page, 'Edit').evaluate((button) => button === document.activeElement)).toBe(true);
});
