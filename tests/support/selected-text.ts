import type { Locator, Page } from 'playwright-core';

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
