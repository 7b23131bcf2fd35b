/*
 * Drives one browser page with a long transcript and checks where its text stands after the rows,
 * the column width or the window change. A test puts the scene in place through `change`, lets it
 * come to rest with `settle`, and, where the reader's place matters, remembers a paragraph with
 * `firstRead` or `topOf` to compare it afterwards. The scene is reset before each test, but the
 * page is shared, so viewport and column width carry over from one test to the next.
 */
import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import type { Scene } from '../../pages/transcript/main.tsx';
import { prepareJourneys } from '../../support/journey.ts';
import { placeAtRest } from '../../support/rest.ts';
import { TestWindows } from '../../support/test-windows.ts';

const journey = prepareJourneys({ isContinued: true });
let page: Page;

beforeAll(async () => {
  const windows = await TestWindows.prepare(journey, 'transcript', resolveServerRuntimeConfig(null));
  page = await windows.open();
  await page.locator('.column').waitFor();
});
beforeEach(async () => {
  // `isOffline` isn't among the values reset here, so a test that sets it has to switch it back
  // itself.
  await change({ open: true, first: 0, total: 0, transcript: {} });
});

/**
 * The changes are serialised on their way into the browser, so only plain data can be passed, no
 * functions.
 */
const change = (changes: Partial<Scene>) =>
  page.evaluate((each) => (window as unknown as { scene: { change(changes: object): void } }).scene.change(each), changes);

/**
 * The attribute serves twice: it finds the list, and its value tells how many rows are loaded.
 */
const list = () => page.locator('[data-rows]');
/**
 * The share is taken of the whole scroll height: 0.4 of 10,000 pixels asks for 4,000. The browser
 * limits what lies beyond the end.
 */
const scrollTo = (share: number) => list().evaluate((element, part) => element.scrollTo(0, element.scrollHeight * part), share);
/**
 * Zero at the very end. Rounded because `scrollTop` can be a fraction.
 */
const distanceFromEnd = () => list().evaluate((element) => Math.round(element.scrollHeight - element.clientHeight - element.scrollTop));

/** The number of the paragraph at the upper edge of the view. */
const firstRead = () =>
  list().evaluate((element) => {
    const { top } = element.getBoundingClientRect();
    const rows = [...element.querySelectorAll('li')].map((row) => ({ row, box: row.getBoundingClientRect() }));
    // Sorted by place on the screen, so the order of the elements in the document doesn't matter.
    // A row that reaches at most one pixel into the view doesn't count as read.
    const [first] = rows.filter(({ box }) => box.bottom > top + 1).sort((a, b) => a.box.top - b.box.top);
    // A row with "12: " in its text gives 12; without a matching row the result is NaN.
    return Number(first?.row.textContent?.match(/(\d+): /)?.[1]);
  });
/** Where that paragraph begins on the screen. */
const topOf = (number: number) =>
  list().evaluate((element, text) => {
    const row = [...element.querySelectorAll('li')].find(({ textContent }) => textContent?.includes(text));
    return Math.round(row?.getBoundingClientRect().top ?? Number.NaN);
  }, `${number}: `);

/** What is measured late would move the rows in the frames that follow, which are late, too, on a busy machine. */
async function settle(): Promise<void> {
  await page.waitForTimeout(300);
  await placeAtRest(list());
}

it('keeps the reader’s place among 3,000 paragraphs while the width changes', async () => {
  await change({ total: 3000 });
  await settle();
  const setWidth = (width: string) => page.evaluate((each) => document.body.style.setProperty('--column-width', each), width);
  expect(await distanceFromEnd()).toBe(0);
  await setWidth('400px');
  await settle();
  expect(await distanceFromEnd()).toBe(0);

  await scrollTo(0.4);
  await settle();
  const drag = async () => {
    // Thirty steps, from 400 to 632 pixels, each awaited so that the page gets them one after
    // another.
    for (let width = 400; width < 640; width += 8) await setWidth(`${width}px`);
  };
  // First many small changes, then a single jump from 632 to 450 pixels. The place is measured
  // anew for each, so an error in one can't hide in the other.
  for (const resize of [drag, () => setWidth('450px')]) {
    const read = await firstRead();
    const top = await topOf(read);
    await resize();
    await settle();
    expect(await topOf(read)).toBe(top);
  }
});

it('takes along whoever reads the newest words, and nobody else', async () => {
  await change({ total: 200 });
  await settle();
  await change({ total: 203 });
  await expect.poll(distanceFromEnd).toBe(0);

  // Away from the end, new rows must leave the view where it is.
  await scrollTo(0.5);
  await settle();
  const read = await firstRead();
  const top = await topOf(read);
  await change({ total: 206 });
  await settle();
  expect(await topOf(read)).toBe(top);
  await page.getByRole('button', { name: 'Scroll to the latest' }).click();
  await expect.poll(distanceFromEnd).toBe(0);
  await expect.poll(() => page.getByRole('button', { name: 'Scroll to the latest' }).count()).toBe(0);
});

it('takes them along also where the window becomes smaller', async () => {
  await change({ total: 200 });
  await settle();
  await page.setViewportSize({ width: 700, height: 400 });
  await settle();
  expect(await distanceFromEnd()).toBe(0);
  await page.setViewportSize({ width: 1000, height: 900 });
  await settle();
  expect(await distanceFromEnd()).toBe(0);
  await scrollTo(0.5);
  await settle();
  const read = await firstRead();
  await page.setViewportSize({ width: 1000, height: 600 });
  await settle();
  // Only the height has changed, so the lines break as before, and the same paragraph has to be at
  // the upper edge.
  expect(await firstRead()).toBe(read);
});

it('loads older paragraphs above those that are read', async () => {
  // Rows 300 to 400 are there, which makes 100, and 300 older ones are left to load.
  await change({ first: 300, total: 400 });
  await settle();
  await list().evaluate((element) => element.scrollTo(0, 400));
  await settle();
  expect(await list().getAttribute('data-rows')).toBe('100');
  // Near the top, older ones may come before one could look, and right after scrolling, the rows there aren't drawn yet.
  const read = await firstRead();
  const top = await topOf(read);
  await list().evaluate((element) => element.scrollBy(0, -250));
  await expect.poll(() => list().getAttribute('data-rows')).toBe('200');
  await settle();
  // Scrolling up by 250 pixels moves the text down by as much: a paragraph at 40 has to be at 290.
  // The 100 rows put in above it must add nothing to that.
  expect(await topOf(read)).toBe(top + 250);
  // Asked again after settling: one approach to the top loads one batch, not a chain of them.
  expect(await list().getAttribute('data-rows')).toBe('200');
});

it('tries again to load older paragraphs for whoever waits at the top', async () => {
  await change({ first: 300, total: 400, isOffline: true });
  await settle();
  await scrollTo(0);
  await settle();
  await change({ isOffline: false });
  // Being online again doesn't load at once. The rows have to come later without any further
  // scrolling.
  expect(await list().getAttribute('data-rows')).toBe('100');
  await expect.poll(() => list().getAttribute('data-rows')).not.toBe('100');
});

it('closes with a press beside it or with Escape, and hands its focus to the button that opens it', async () => {
  await change({ total: 20 });
  const toggle = page.getByRole('button', { name: 'Transcript' });
  const isOpen = () => toggle.getAttribute('aria-expanded');
  // A press inside the list must not close it.
  await list().click();
  expect(await isOpen()).toBe('true');
  await page.mouse.click(5, 5);
  await expect.poll(isOpen).toBe('false');
  await expect.poll(() => list().count()).toBe(0);
  await toggle.click();
  // Takes the focus away from the button, which was just clicked. Otherwise the last check could
  // pass without the focus having been handed back.
  await list().focus();
  await page.keyboard.press('Escape');
  await expect.poll(isOpen).toBe('false');
  await expect.poll(() => toggle.evaluate((button) => button === document.activeElement)).toBe(true);
});
