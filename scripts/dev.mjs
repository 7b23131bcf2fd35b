import { setTimeout as sleep } from 'node:timers/promises';
import { createFolder } from './builds.mjs';
import { mainOfOnlyInstance } from './instance.mjs';
import { Application } from './launch.mjs';
import { createLocalService } from './local-service.mjs';
import { setUp } from './setup.mjs';

/**
 * `npm run dev`: the development build, "Zelu Dev". A change of the pages reloads the windows,
 * any other change starts the application anew. `npm run dev kit` shows the kit page in place of Zelu's own,
 * `npm run dev texts` all texts of a language beside the English ones,
 * `npm run dev data` the to-dos and routines of whoever is signed in, `npm run dev workspace` the workspace with small pages,
 * `npm run dev transcript` the live words of a listening with a transcript, `npm run dev composer` the composer in all its states.
 */

const [firstWord, ...otherWords] = process.argv.slice(2);
const isTestPage = ['kit', 'composer', 'data', 'texts', 'transcript', 'workspace'].includes(firstWord);
const pages = isTestPage ? `tests/pages/${firstWord}` : 'renderer';
const words = isTestPage ? otherWords : process.argv.slice(2);

/** A reload brings what has changed here; the rest is loaded when the application starts. */
const PAGE_FOLDERS = ['renderer', 'tests/pages'];
const OTHER_FOLDERS = ['bridge', 'common', 'main', 'platform', 'service'];
const LOOK_INTERVAL_MS = 300;

await mainOfOnlyInstance('dev', async () => {
  const { chromium } = await setUp();
  const { buildForDevelopment, stampOf } = await import('./build.mjs');
  // Node's own watching loses a file on Linux once an editor has replaced it.
  const look = () => ({ pages: stampOf(PAGE_FOLDERS), others: stampOf(OTHER_FOLDERS) });
  process.on('SIGINT', () => {});

  const directory = createFolder();
  let built = look();
  await buildForDevelopment(directory, pages);
  for (;;) {
    const started = built;
    const application = new Application(directory, words);
    application.prepare(chromium);
    const service = createLocalService(directory, 'dev');
    let hasEnded = false;
    const ended = application.run({ service, times: { launcher: Date.now() } }).finally(() => (hasEnded = true));
    let isRestarting = false;
    while (!hasEnded && !isRestarting) {
      await Promise.race([ended, sleep(LOOK_INTERVAL_MS)]);
      const present = look();
      if (present.pages === built.pages && present.others === built.others) continue;
      built = present;
      try {
        await buildForDevelopment(directory, pages);
      } catch ({ message }) {
        console.error(message);
        continue;
      }
      if (hasEnded) break;
      isRestarting = built.others !== started.others;
      if (!isRestarting) application.tell({ type: 'reload' });
    }
    if (isRestarting) application.quit();
    const code = await ended;
    if (!isRestarting) return code;
  }
});
