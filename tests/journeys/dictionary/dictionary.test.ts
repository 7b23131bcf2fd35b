import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { within } from '../../support/within.ts';

/** A user who teaches Zelu names, takes them along as a file, and corrects them in a text. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let exports: string;

beforeAll(async () => {
  exports = join(journey.home.directory, 'Downloads');
  mkdirSync(exports);
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start({ HOME: journey.home.directory }).page();
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await settings().getByRole('button', { name: 'Dictionary' }).click();
});

const { question, settings } = within(() => page);
const terms = () => settings().getByRole('listitem').allTextContents();
const addButton = () => settings().getByRole('button', { name: 'Add new' });
const notice = (text: string | RegExp) => page.getByText(text).first().waitFor();

/** Answers a question for a term. */
async function write(term: string): Promise<void> {
  await question().getByRole('textbox').fill(term);
  await question().getByRole('button', { name: 'Save' }).click();
}

async function chooseInMenu(item: string): Promise<void> {
  await settings().getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: item }).click();
}

const saveDialog = (): Promise<Page> => shellWindow(page, 'the save dialog');

it('keeps the names that the user adds, and their changes', async () => {
  await settings().getByText('No dictionary terms yet').waitFor();
  await chooseInMenu('Export CSV');
  await notice('There is nothing to export yet.');
  for (const term of ['Zorinth', '  Smith,   John ', 'Okafor']) {
    await addButton().click();
    await write(term);
    await notice(`“${term.trim().replace(/ +/g, ' ')}” saved.`);
  }
  await expect.poll(() => addButton().evaluate((button) => button === document.activeElement)).toBe(true);
  await addButton().click();
  await write('x'.repeat(129));
  await notice('Terms are capped at 128 characters.');

  await journey.service.control('switch', { loseAnswer: 'POST /dictionary/save' });
  await addButton().click();
  await write('Kepler');
  await notice('Could not save this term.');
  const tile = (term: string) => settings().getByRole('listitem').filter({ hasText: term });
  // The service has it all the same.
  await tile('Kepler').hover();
  await tile('Kepler').getByRole('button', { name: 'Delete' }).click();
  await question().getByRole('button', { name: 'Delete' }).click();
  await question().waitFor({ state: 'detached' });
  await tile('Okafor').hover();
  await tile('Okafor').getByRole('button', { name: 'Edit' }).click();
  await write('Smith, John');
  await notice('“Smith, John” is in the dictionary already.');
  await tile('Okafor').hover();
  await tile('Okafor').getByRole('button', { name: 'Delete' }).click();
  await question().getByRole('button', { name: 'Delete' }).click();
  await question().waitFor({ state: 'detached' });
  expect(await terms()).toEqual(['Smith, John', 'Zorinth']);
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('saves all terms where the user wants them, and takes them back', async () => {
  await chooseInMenu('Export CSV');
  const dialog = await saveDialog();
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
  await notice('Dictionary exported.');
  const [name = ''] = readdirSync(exports);
  expect(name).toMatch(/^Zelu-dictionary-\d{4}-\d\d-\d\d\.csv$/);
  expect(readFileSync(join(exports, name), 'utf8')).toBe('term\r\n"Smith, John"\r\nZorinth\r\n');

  writeFileSync(join(exports, name), `${readFileSync(join(exports, name))}${'Zorinth\r\n'.repeat(2000)}Priya Raman\r\n\r\n`);
  await settings().locator('input[type=file]').setInputFiles(join(exports, name));
  await notice('Imported 1 terms (2002 duplicates, 1 empty rows skipped).');
  await expect.poll(terms).toEqual(['Priya Raman', 'Smith, John', 'Zorinth']);
});

it('says so when the chosen folder vanishes, and leaves nothing behind', async () => {
  await chooseInMenu('Export CSV');
  const dialog = await saveDialog();
  rmSync(exports, { recursive: true });
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
  await notice('Could not export the dictionary.');
  expect(existsSync(exports)).toBe(false);
  expect(readdirSync(journey.home.directory).filter((name) => name.endsWith('.tmp'))).toEqual([]);
});

it('corrects a name everywhere in a file, and learns it', async () => {
  const correct = (originalText: string, correctedText: string, expectedActiveVersion?: number) =>
    page.evaluate(
      async ([resourceId, originalText, correctedText, expectedActiveVersion]) =>
        window.zelu?.dictionary.correctText({
          requestId: 'r',
          target: { kind: 'markdownResource', resourceId, contentState: 'active', expectedActiveVersion },
          fieldPath: '/content',
          originalText,
          correctedText,
          scope: 'all',
          occurrenceIndex: 0,
          contextBefore: '',
          contextAfter: '',
          saveToDictionary: true,
        }),
      [file, originalText, correctedText, expectedActiveVersion] as const,
    );
  const file = await page.evaluate(async () => {
    const content = new TextEncoder().encode('Kwame Mensa called. Mensa is in Accra, and so is the Mensah family.');
    const upload = { content, fileName: 'Calls.md', resType: 'md', resFrom: 'uploads', resFromId: '0' };
    const answer = await window.zelu?.resource.upload(upload);
    return answer?.ok ? answer.resourceId : '';
  });

  await journey.service.control('switch', { refuseCorrection: true });
  expect(await correct('Mensa', 'Mensah')).toMatchObject({ ok: false, reason: 'rejected' });
  expect(await correct('Mensa', 'Mensah', 1)).toEqual({
    ok: true,
    requestId: 'r',
    correctedCount: 2,
    dictionaryStatus: 'saved',
    currentActiveVersion: 2,
  });
  expect(await correct('Accra', 'Kumasi', 1)).toMatchObject({ ok: false, reason: 'conflict' });

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'Show me Calls.md');
  await page.getByText('Kwame Mensah called. Mensah is in Accra, and so is the Mensah family.').waitFor();
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await settings().getByRole('button', { name: 'Dictionary' }).click();
  await expect.poll(terms).toContain('Mensah');
});
