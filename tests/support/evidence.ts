import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RunnerTestCase, RunnerTestSuite } from 'vitest';
import { attachToWindows } from './application.ts';
import type { Journey } from './journey.ts';

/** After a failure, leaves a picture of each window and all that was printed in a folder, which the failure then names. */
export async function keepEvidence({ name, result }: RunnerTestCase | RunnerTestSuite, { home, outputs }: Journey): Promise<void> {
  if (result?.state !== 'fail') return;
  const directory = mkdtempSync(join(tmpdir(), `zelu-failure-${name.replace(/\W+/g, '-').slice(0, 60)}-`));
  for (const [index, output] of outputs.entries()) writeFileSync(join(directory, `application-${index + 1}.log`), output);
  await takePictures(home.userData, directory).catch((failure) => writeFileSync(join(directory, 'no-windows.txt'), String(failure)));
  for (const error of result.errors ?? []) error.message += `\nScreenshots and logs: ${directory}`;
}

async function takePictures(userData: string, directory: string): Promise<void> {
  const browser = await attachToWindows(userData);
  const pages = browser.contexts().flatMap((context) => context.pages());
  await Promise.all(
    pages.map(async (page, index) => {
      const file = join(directory, `window-${index + 1}`);
      // Chromium draws nothing for a hidden window.
      await page
        .screenshot({ path: `${file}.png`, timeout: 5000 })
        .catch((failure) => writeFileSync(`${file}.txt`, `${page.url()}\n${failure}`));
    }),
  );
  await browser.close();
}
