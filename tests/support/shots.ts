import type { Page } from 'playwright-core';

const { ZELU_SHOTS: folder } = process.env;

/** Keeps a picture of a page for whoever wants to look at it: in the folder that `ZELU_SHOTS` names. */
export async function shoot(page: Page, name: string): Promise<void> {
  if (folder) await page.screenshot({ path: `${folder}/${name}.png` });
}

/** Keeps pictures of it in a large window and in the smallest, with the colours of day and night. */
export async function shootAll(page: Page, name: string): Promise<void> {
  if (!folder) return;
  const size = page.viewportSize();
  for (const [width, height] of [
    [1440, 900],
    [680, 600],
  ] as const) {
    await page.setViewportSize({ width, height });
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      // What moves or fades has come to rest.
      await page.waitForTimeout(500);
      await shoot(page, `${name}-${width}-${colorScheme}`);
    }
  }
  await page.emulateMedia({ colorScheme: null });
  if (size) await page.setViewportSize(size);
}
