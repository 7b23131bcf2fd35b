import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluApi } from '../../../bridge/api.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { storeText } from '../../support/stored-files.ts';

/** A user whose file is edited, taken back, saved and printed. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;
let downloads: string;
let file: string;
let large: string;

beforeAll(async () => {
  downloads = join(journey.home.directory, 'Downloads');
  mkdirSync(downloads);
  process.env.HOME = journey.home.directory;
  [page, other] = await openTwoWindows(journey);
  for (const each of [page, other]) await each.getByRole('button', { name: 'Account menu' }).waitFor();
});

/** Asks for something that a page can do with files. */
const ask = (method: keyof ZeluApi['resource'], request: object): Promise<unknown> =>
  page.evaluate(
    ([method, request]) => {
      const files = window.zelu?.resource as unknown as Record<string, (request: object) => Promise<unknown>>;
      return files[method]?.(request);
    },
    [method, request] as const,
  );

const upload = (fileName: string, text: string) => storeText(page, fileName, text);

const save = async () => {
  const dialog = await shellWindow(page, 'the save dialog');
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
};

it('edits a file in a draft, tells the other window, and answers from the new text', async () => {
  file = await upload('Harbour.md', 'The ferry to Brindle leaves at seven.');
  await other.evaluate(() => {
    const told: string[] = [];
    Object.assign(window, { told });
    window.zelu?.events.onEditor(({ kind }) => told.push(kind?.$case ?? ''));
  });
  expect(await ask('editStart', { resourceId: file })).toMatchObject({ value: { baseVersion: 1 } });
  await ask('updateContent', { resourceId: file, content: 'The ferry to Brindle leaves at nine.' });
  expect(await ask('editCommit', { resourceId: file })).toMatchObject({ value: { newVersion: 2, activeVersion: 2, composedFromTurns: 1 } });
  const told = () => other.evaluate(() => (window as unknown as { told: string[] }).told);
  await expect.poll(told).toEqual(['draftStarted', 'draftChanged', 'versionCreated', 'versionActivated']);
  await sendMessage(page, 'When does the ferry to Brindle leave?');
  await page.getByText('leaves at nine').first().waitFor();

  expect(await ask('activateVersion', { resourceId: file, version: 1 })).toMatchObject({ value: { previousActive: 2, latestVersion: 2 } });
  expect(await ask('versions', { resourceId: file })).toMatchObject({
    value: { activeVersion: 1, versions: [{ cause: 'user_edit' }, { cause: 'initial' }] },
  });
  const text = await page.evaluate(async (resourceId) => {
    const answer = await window.zelu?.resource.readBytes({ resourceId });
    return answer?.ok ? new TextDecoder().decode(answer.value.data) : answer?.message;
  }, file);
  expect(text).toBe('The ferry to Brindle leaves at seven.');
});

it('saves a file as it is', async () => {
  const saved = ask('download', { resourceId: file });
  await save();
  expect(await saved).toEqual({ ok: true, path: join(downloads, 'Harbour.md') });
  expect(readFileSync(join(downloads, 'Harbour.md'), 'utf8')).toBe('The ferry to Brindle leaves at seven.');
});

it('prints Markdown with its links and its own pictures', async () => {
  const picture = await sharp({ create: { width: 300, height: 200, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();
  const text = `# Ferries\n\n[Timetable](https://example.com/ferries) ![A map](https://example.com/map.png)\n\n![](data:image/png;base64,${picture.toString('base64')})`;
  const resourceId = await upload('Ferries.md', text);
  const saved = ask('exportPdf', { resourceId });
  await save();
  expect(await saved).toEqual({ ok: true, path: join(downloads, 'Ferries.pdf') });
  const pdf = readFileSync(join(downloads, 'Ferries.pdf'), 'latin1');
  expect(pdf).toMatch(/^%PDF/);
  expect(pdf).toContain('/URI (https://example.com/ferries)');
  expect(pdf.match(/\/Subtype \/Image/g)).toHaveLength(1);
});

it('leaves nothing in the folder when the service goes during a download', async () => {
  const before = readdirSync(downloads);
  large = await upload('Large.txt', 'long '.repeat(100_000));
  await journey.service.control('switch', { holdDownload: true });
  const saved = ask('download', { resourceId: large });
  await save();
  await expect.poll(() => readdirSync(downloads)).toHaveLength(before.length + 1);
  await journey.service.stop();
  expect(await saved).toEqual({ ok: false, reason: 'download-failed', message: 'the resource could not be reached' });
  expect(readdirSync(downloads)).toEqual(before);
});

it('leaves nothing in the folder when Zelu quits during a download', async () => {
  const before = readdirSync(downloads);
  await journey.restartService();
  await journey.service.control('switch', { holdDownload: true });
  ask('download', { resourceId: large }).catch(() => {});
  await save();
  await expect.poll(() => readdirSync(downloads)).toHaveLength(before.length + 1);
  await journey.application.stop();
  expect(readdirSync(downloads)).toEqual(before);
});
