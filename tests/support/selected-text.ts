import type { Locator, Page } from 'playwright-core';
import { until } from './wait.ts';

/** Selects a text with the mouse, where it stands the so-manieth time. */
export async function selectText(page: Page, holder: Locator, text: string, occurrence = 0): Promise<void> {
  const { left, right, top } = await holder.evaluate(
    (element, { text, occurrence }) => {
      const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      let left = occurrence;
      while (nodes.nextNode()) {
        const node = nodes.currentNode as Text;
        for (let at = node.data.indexOf(text); at !== -1; at = node.data.indexOf(text, at + text.length)) {
          if (left-- > 0) continue;
          const range = document.createRange();
          range.setStart(node, at);
          range.setEnd(node, at + text.length);
          node.parentElement?.scrollIntoView({ block: 'nearest' });
          const box = range.getBoundingClientRect();
          return { left: box.left, right: box.right, top: (box.top + box.bottom) / 2 };
        }
      }
      throw new Error(`There is no “${text}”`);
    },
    { text, occurrence },
  );
  await page.mouse.move(left + 1, top);
  await page.mouse.down();
  await page.mouse.move(right, top, { steps: 3 });
  await page.mouse.up();
}

/** Selects a word as users do, and types the right one in the menu that it has. */
export async function correctWord(page: Page, word: string, corrected: string, meanwhile = async () => {}): Promise<void> {
  const place = await page.evaluate((word) => {
    const fields = [...document.querySelectorAll('[data-correction-field]')].filter((field) => field.checkVisibility());
    const range = document.createRange();
    const find = (field: Element) => {
      const nodes = document.createTreeWalker(field, NodeFilter.SHOW_TEXT);
      while (nodes.nextNode()) {
        const start = new RegExp(`\\b${word}\\b`).exec(nodes.currentNode.textContent ?? '')?.index;
        if (start === undefined) continue;
        range.setStart(nodes.currentNode, start);
        range.setEnd(nodes.currentNode, start + word.length);
        range.startContainer.parentElement?.scrollIntoView({ block: 'nearest' });
        return true;
      }
      return false;
    };
    fields.some(find);
    const { left, top, width, height } = range.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  }, word);
  await page.mouse.dblclick(place.x, place.y);
  await page.mouse.click(place.x, place.y, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const field = page.getByRole('textbox', { name: 'Corrected text' });
  await until(async () => (await field.inputValue()) === word, 'the word to correct');
  await page.keyboard.press('End');
  await page.keyboard.type(corrected.slice(word.length));
  await meanwhile();
  await page.keyboard.press('Enter');
  await field.waitFor({ state: 'detached' });
}
