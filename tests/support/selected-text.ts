import type { Locator, Page } from 'playwright-core';
import { placeAtRest } from './rest.ts';
import { until } from './wait.ts';

interface Place {
  readonly left: number;
  readonly right: number;
  /** The middle of its height. */
  readonly y: number;
}

/** Where a pattern is found in an element the so-manieth time. Brings it into view. */
const find = (holder: Locator, pattern: string, occurrence: number): Promise<Place> =>
  holder.evaluate(
    (element, { pattern, occurrence }) => {
      const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      let left = occurrence;
      while (nodes.nextNode()) {
        const node = nodes.currentNode as Text;
        for (const { index, 0: text } of node.data.matchAll(new RegExp(pattern, 'g'))) {
          if (left-- > 0) continue;
          const range = document.createRange();
          range.setStart(node, index);
          range.setEnd(node, index + text.length);
          node.parentElement?.scrollIntoView({ block: 'nearest' });
          const box = range.getBoundingClientRect();
          return { left: box.left, right: box.right, y: (box.top + box.bottom) / 2 };
        }
      }
      throw new Error(`There is no “${pattern}”`);
    },
    { pattern, occurrence },
  );

/** The same, once nothing moves it any more. */
async function placeOf(holder: Locator, pattern: string, occurrence = 0): Promise<Place> {
  await find(holder, pattern, occurrence);
  await placeAtRest(holder);
  return find(holder, pattern, occurrence);
}

const selected = (page: Page) => page.evaluate(() => String(getSelection()));

/** Selects a text with the mouse, where it stands the so-manieth time. */
export async function selectText(page: Page, holder: Locator, text: string, occurrence = 0): Promise<void> {
  const pattern = text.replace(/[^\w\s]/g, '\\$&');
  await until(async () => {
    const { left, right, y } = await placeOf(holder, pattern, occurrence);
    await page.mouse.move(left + 1, y);
    await page.mouse.down();
    await page.mouse.move(right, y, { steps: 3 });
    // With the release, something else may get the focus.
    const isSelected = (await selected(page)) === text;
    await page.mouse.up();
    return isSelected;
  }, `“${text}” to be selected`);
}

/** Selects a word as users do, and types the right one in the menu that it has. */
export async function correctWord(page: Page, word: string, corrected: string, meanwhile = async () => {}): Promise<void> {
  const pattern = `\\b${word}\\b`;
  const holder = page.locator('[data-correction-field]:visible', { hasText: new RegExp(pattern) }).first();
  const middle = ({ left, right, y }: Place) => [(left + right) / 2, y] as const;
  const place = () => placeOf(holder, pattern);
  // What is loaded above it may move it at any moment.
  await until(async () => {
    await page.mouse.dblclick(...middle(await place()));
    return (await selected(page)) === word;
  }, `“${word}” to be selected`);
  await page.mouse.click(...middle(await place()), { button: 'right' });
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const field = page.getByRole('textbox', { name: 'Corrected text' });
  await until(async () => (await field.inputValue()) === word, 'the word to correct');
  await page.keyboard.press('End');
  await page.keyboard.type(corrected.slice(word.length));
  await meanwhile();
  await page.keyboard.press('Enter');
  await field.waitFor({ state: 'detached' });
}
