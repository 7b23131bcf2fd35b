import type { Page } from 'playwright-core';

/** Keeps a picture of a page for whoever wants to look at it: in the folder that `ZELU_SHOTS` names. */
export async function shoot(page: Page, name: string): Promise<void> {
  const { ZELU_SHOTS: folder } = process.env;
  if (folder) await page.screenshot({ path: `${folder}/${name}.png` });
}
