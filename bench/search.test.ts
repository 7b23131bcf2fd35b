import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { openStore } from '../service/store.ts';
import { storeSession } from '../tests/support/account.ts';
import { copyFiles } from '../tests/support/copied-files.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { longestTaskWhile, median, report, timeOfFixedWork } from './support.ts';

/** The search with many files, the answers that are kept for the next start, and large copied files. */

const FILES = 10_000;

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/** Files with a paragraph of text each, as if they had been uploaded. */
function storeFiles(): void {
  const store = openStore(journey.home.serviceData);
  const file = store.prepare(
    `INSERT INTO resource (id, account, name, type, size, source, source_id, tag, created_at, updated_at)
     VALUES (?, (SELECT min(id) FROM account), ?, 'md', 100, 'uploads', '0', '', ?, ?)`,
  );
  const passage = store.prepare('INSERT INTO resource_passage (account, resource, text) VALUES ((SELECT min(id) FROM account), ?, ?)');
  store.transaction(() => {
    for (let each = 0; each < FILES; each++) {
      const id = `bench${String(each).padStart(5, '0')}`;
      file.run(id, `Minutes ${each}.md`, each, each);
      passage.run(id, `In meeting ${each} we spoke about the budget of Lisbon and ${each % 7} other things. `.repeat(4));
    }
  })();
  store.close();
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.stop();
  storeFiles();
  await journey.restartService();
  page = await journey.start().page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
});

it('types into the search', async () => {
  const type = async () => {
    await page.keyboard.press('Control+k');
    await page.keyboard.type('minutes budget lisbon', { delay: 60 });
    await page.waitForTimeout(600);
    await page.keyboard.press('Escape');
  };
  const tasks: number[] = [];
  for (let round = 0; round < 5; round++) tasks.push(await longestTaskWhile(page, type));
  report({
    name: `typing into the search with ${FILES} files, longest task`,
    value: median(tasks),
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
});

it('goes on answering while nine large files are pasted', async () => {
  const paths = Array.from({ length: 9 }, (_, index) => join(journey.home.userData, `Film ${index}.mov`));
  for (const path of paths) {
    writeFileSync(path, '');
    truncateSync(path, 50 * 1024 * 1024);
  }
  journey.endsWith((await copyFiles(journey.desktop, paths)).end);
  const longest = await page.evaluate(async () => {
    let isRead = false;
    const reading = window.zelu?.clipboard.readCopiedFiles().then(() => (isRead = true));
    let longest = 0;
    while (!isRead) {
      const start = performance.now();
      await window.zelu?.keepAwake.getEnabled();
      longest = Math.max(longest, performance.now() - start);
    }
    await reading;
    return longest;
  });
  report({ name: 'a request while nine files of 50 MiB are pasted, longest answer', value: longest, unit: 'ms', most: 100 });
});

it('saves as many answers as are kept', async () => {
  await page.evaluate(async () => {
    const scope = String((await window.zelu?.auth.getState())?.userinfo?.id);
    const row = { title: 'Minutes of a meeting', summary: 'x'.repeat(180) };
    const entries = Array.from({ length: 10 }, (_, index) => [`["zelu-query","bench.${index}",[]]`, Array(850).fill(row)]);
    localStorage.setItem('zelu-query-cache.v1', JSON.stringify({ scope, version: window.zelu?.app.version, entries }));
    // The page's own last save would take its place.
    Storage.prototype.setItem = () => {};
  });
  await page.reload();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await page.waitForTimeout(3000);
  const save = () =>
    page.evaluate(() => {
      Object.defineProperty(document, 'hidden', { value: true, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
      return localStorage.getItem('zelu-query-cache.v1')?.length;
    });
  report({ name: 'saving a full store of answers, longest task', value: await longestTaskWhile(page, save), unit: 'ms', most: 50 });
});
