import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { TestHome } from './application.ts';
import { until } from './wait.ts';

/** Stores a text as a page does, and waits until it is on the disk, which takes Chromium some seconds. */
export async function storeInPage(page: Page, { userData }: TestHome, key: string, text: string): Promise<void> {
  await page.evaluate(([key, text]) => localStorage.setItem(key, text), [key, text] as const);
  const directory = join(userData, 'Chromium', 'Default', 'Local Storage', 'leveldb');
  const isThere = () => readdirSync(directory).some((file) => readFileSync(join(directory, file), 'latin1').includes(text));
  await until(isThere, `“${text}” on the disk`);
}
