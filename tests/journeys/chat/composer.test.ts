import { mkdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { copyFiles } from '../../support/copied-files.ts';
import { dropFiles } from '../../support/drag.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** Writing a message with everything that can be added to it. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
});

beforeEach(async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  await field().waitFor();
});

const field = () => page.getByRole('textbox', { name: /(Ask|Chat with) Zelu/ });
const box = () => page.locator(':is([data-shape=pill], [data-shape=sheet]):visible');
const tiles = () => box().locator('[data-chat-motion-key]');
const tileNames = () => tiles().evaluateAll((all) => all.map((tile) => tile.querySelector<HTMLElement>('[data-tooltip]')?.dataset.tooltip));
const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const picture = (name: string) => ({ name, mimeType: 'image/png', buffer: Buffer.from(PIXEL, 'base64') });

function createFile(name: string, bytes: number): string {
  const path = join(journey.home.userData, name);
  writeFileSync(path, '');
  truncateSync(path, bytes);
  return path;
}

/** Copies a piece of a page as the user does. */
async function copyPage(html: string): Promise<void> {
  await page.evaluate((content) => {
    const piece = document.createElement('div');
    piece.style.userSelect = 'text';
    piece.innerHTML = content;
    document.body.append(piece);
    getSelection()?.selectAllChildren(piece);
    document.execCommand('copy');
    piece.remove();
  }, html);
}

/** What the page would paste now: this once, nothing else hears of it. */
async function offeredTypes(): Promise<readonly string[]> {
  await page.evaluate(() => {
    const look = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      Object.assign(window, { offered: [...(event.clipboardData?.types ?? [])] });
    };
    Object.assign(window, { offered: undefined });
    addEventListener('paste', look, { capture: true, once: true });
  });
  await field().press('Control+v');
  return page.waitForFunction(() => (window as { offered?: string[] }).offered).then((types) => types.jsonValue() as Promise<string[]>);
}

it('takes a photo by button, a dropped text and a pasted picture with its caption, and sends them', async () => {
  await box().locator('input[type=file]').setInputFiles(picture('Photo.png'));
  await dropFiles(page, box(), [createFile('Notes.txt', 10)]);
  await copyPage(`<img src="data:image/png;base64,${PIXEL}">The room in Lisbon`);
  await field().press('Control+v');
  await expect.poll(tileNames).toEqual(['Photo.png', 'Notes.txt', 'pasted-image-1.png']);
  expect(await field().inputValue()).toBe('The room in Lisbon');

  const slides = await tiles().evaluateAll(async ([first, second]) => {
    const left = () => second?.getBoundingClientRect().left ?? 0;
    const before = left();
    first?.querySelector<HTMLElement>('[aria-label^="Remove attachment"]')?.click();
    await new Promise(requestAnimationFrame);
    const onItsWay = left();
    await Promise.all(second?.getAnimations().map(({ finished }) => finished) ?? []);
    return [before - onItsWay, before - left()] as const;
  });
  expect(slides[1]).toBeGreaterThan(40);
  expect(slides[0]).toBeLessThan(slides[1] / 2);

  await page.locator('[aria-label="Send"]:enabled').click();
  const message = page.locator('[data-chat-turn=user]');
  await expect.poll(() => message.innerText()).toContain('The room in Lisbon');
  expect(await message.locator('[data-tooltip]').evaluateAll((all) => all.map((each) => each.getAttribute('data-tooltip')))).toEqual(
    expect.arrayContaining(['Notes.txt', 'pasted-image-1.png']),
  );
  await expect.poll(() => tiles().count()).toBe(0);
});

it('offers the skills behind "/", and lets go of the chosen one with Backspace', async () => {
  await field().press('/');
  const menu = page.getByRole('listbox', { name: 'Skills' });
  const highlighted = menu.getByRole('option', { selected: true });
  await menu.getByRole('option', { name: 'To-dos' }).hover();
  await expect.poll(() => highlighted.innerText()).toContain('To-dos');
  await field().press('Enter');
  await menu.waitFor({ state: 'detached' });
  const chip = box().getByRole('button', { name: 'Close To-dos' });
  await chip.waitFor();
  expect([await field().inputValue(), await box().getAttribute('data-shape')]).toEqual(['', 'sheet']);
  await field().press('Backspace');
  await chip.waitFor({ state: 'detached' });
  await expect.poll(() => box().getAttribute('data-shape')).toBe('pill');
});

it('becomes a sheet with the second line, grows, scrolls, and is a pill again, each once', async () => {
  await box().evaluate((element) => {
    const shapes: (string | undefined)[] = [];
    new MutationObserver(() => shapes.push(element.dataset.shape)).observe(element, { attributeFilter: ['data-shape'] });
    Object.assign(window, { shapes });
  });
  const shapes = () => page.evaluate(() => (window as unknown as { shapes: string[] }).shapes);
  const height = () => box().evaluate((element) => element.getBoundingClientRect().height);
  expect(await height()).toBe(52);
  await field().pressSequentially('The train for the three who come from Porto on Friday is still missing in the budget for the workshop.');
  await expect.poll(height).toBe(74);
  expect(await shapes()).toEqual(['sheet']);
  await page.keyboard.insertText(' And so on.'.repeat(100));
  await expect.poll(height).toBe(220);
  const isAtEnd = await field().evaluate((element) => element.scrollTop + element.clientHeight >= element.scrollHeight - 1);
  expect(isAtEnd).toBe(true);
  await field().press('Control+a');
  await field().press('Delete');
  await expect.poll(height).toBe(52);
  expect(await shapes()).toEqual(['sheet', 'pill']);
});

it('takes the small one of two files, and names the limit that the other exceeds', async () => {
  await dropFiles(page, box(), [createFile('Film.mov', 60 * 1024 * 1024), createFile('Small.txt', 10)]);
  // It goes by itself.
  const notice = page.getByText('Files can be up to 50 MB.');
  await notice.waitFor();
  expect(await notice.count()).toBe(1);
  await expect.poll(tileNames).toEqual(['Small.txt']);
  await box().getByRole('button', { name: 'Remove attachment' }).click();
});

it('takes nine files, and names those that it left out', async () => {
  const names = Array.from({ length: 11 }, (_, index) => `Part ${index + 1}.png`);
  await box().locator('input[type=file]').setInputFiles(names.map(picture));
  await expect.poll(() => tiles().count()).toBe(9);
  await page.getByText('Part 10.png, Part 11.png').waitFor();
  // Now it is full, and the window refuses more, as it does a finger's width above it: Chromium would open them.
  const opened = await box().evaluate((element) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['x'], 'x.txt'));
    const { left, top, width } = element.getBoundingClientRect();
    return [element, document.elementFromPoint(left + width / 2, top - 12)].filter((target) =>
      target?.dispatchEvent(new DragEvent('dragover', { dataTransfer, bubbles: true, cancelable: true })),
    );
  });
  expect(opened).toEqual([]);
  expect(await box().getAttribute('data-drag')).toBeNull();

  // A tile that has to move again on its way goes on from there.
  const jump = await tiles().evaluateAll(async (all) => {
    const removeAndMeasure = async (index: number) => {
      const left = () => all.at(-1)?.getBoundingClientRect().left ?? 0;
      const before = left();
      all[index]?.querySelector<HTMLElement>('[aria-label^="Remove attachment"]')?.click();
      await Promise.resolve();
      return Math.abs(before - left());
    };
    await removeAndMeasure(0);
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return removeAndMeasure(1);
  });
  expect(jump).toBeLessThan(5);
});

it('keeps the newest message in sight while the composer grows below it', async () => {
  await field().fill('Good morning');
  await pressSend(field());
  await page.locator('[data-chat-turn=answer]').waitFor();
  await page.getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 800, height: 420 });
  const gap = () =>
    box().evaluate((element) => {
      const last = [...document.querySelectorAll('[data-chat-turn]')].at(-1);
      return Math.round(element.getBoundingClientRect().top - (last?.getBoundingClientRect().bottom ?? 0));
    });
  await expect.poll(gap).toBe(24);
  // Until nothing else moves, such as the sidebar on its way out
  await page.evaluate(() => Promise.all(document.getAnimations().map(({ finished }) => finished)));
  await field().fill('One\nTwo\nThree\nFour\nFive\nSix\nSeven');
  await expect.poll(() => box().evaluate((element) => element.getBoundingClientRect().height)).toBe(184);
  await expect.poll(gap).toBe(24);
  // In a small window, the sidebar is out of reach.
  await page.setViewportSize({ width: 1280, height: 840 });
});

it('reads a picture out of copied rich text, however large it is', async () => {
  const bytes = 3_000_000;
  await copyPage(`<b>Before</b><img src="data:image/png;base64,${Buffer.alloc(bytes, PIXEL, 'base64').toString('base64')}">`);
  const read = () =>
    page.evaluate(async () =>
      (await window.zelu?.clipboard.readRichTextClipboardImages())?.map(({ name, type, data }) => [name, type, data.length]),
    );
  expect(await read()).toEqual([['image-1.png', 'image/png', bytes]]);
});

it('takes files that were copied in a file manager, and says once that a folder is none', async () => {
  const folder = join(journey.home.userData, 'A folder');
  mkdirSync(folder);
  const { copyAgain, end } = await copyFiles(journey.desktop, [createFile('Plan.txt', 10), folder, createFile('Ä photo.jpg', 10)]);
  journey.endsWith(end);
  const hasHeard = async () => {
    if (!(await offeredTypes()).includes('text/html')) return true;
    copyAgain();
    return false;
  };
  await until(hasHeard, 'the page to hear that its own copy is no longer the newest');
  await field().press('Control+v');
  await expect.poll(tileNames).toEqual(['Plan.txt', 'Ä photo.jpg']);
  await expect.poll(() => page.locator('[data-zelu-toast]').count()).toBe(1);
  expect(await field().inputValue()).toBe('');
});
