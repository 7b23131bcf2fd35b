import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext } from 'playwright-core';
import { buildPages } from '../../scripts/build.mjs';
import type { TestHome } from './application.ts';

/** Puts the kit page in the place of Zelu's own, in every window of a running application. */
export async function showKit(context: BrowserContext, home: TestHome): Promise<void> {
  const folder = join(home.directory, 'kit');
  if (!existsSync(folder)) await buildPages('tests/pages/kit', folder);
  await context.route('http://app.zelu.localhost/**', (route) => {
    const { pathname } = new URL(route.request().url());
    const file = join(folder, pathname === '/' ? 'index.html' : pathname);
    return existsSync(file) ? route.fulfill({ path: file }) : route.continue();
  });
  await Promise.all(context.pages().map((page) => page.reload()));
}
