import type { Locator } from 'playwright-core';

/** Sends what stands in the field of a composer. As long as an answer, its chat or a file is on its way, the key does nothing. */
export async function pressSend(field: Locator): Promise<void> {
  await field.locator('xpath=following-sibling::*').locator('[aria-label="Send"]:enabled').waitFor();
  await field.press('Enter');
}
