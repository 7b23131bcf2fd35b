import type { Locator, Page } from 'playwright-core';

/** Drops files from the file system as the desktop does. `above` misses the element by so many pixels. */
export async function dropFiles(page: Page, target: Locator, files: readonly string[], { above = 0 } = {}): Promise<void> {
  const box = await target.boundingBox();
  if (!box) throw new Error('Nobody sees where the files are to be dropped');
  const place = { x: box.x + box.width / 2, y: above > 0 ? box.y - above : box.y + box.height / 2 };
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [...files], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) await session.send('Input.dispatchDragEvent', { type, ...place, data });
  await session.detach();
}
