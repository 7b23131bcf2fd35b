import { once } from 'node:events';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { mainOfOnlyInstance } from './instance.mjs';
import { startApplication, startLocalService } from './launch.mjs';
import { setUp } from './setup.mjs';

/**
 * `npm run dev`: the development build, "Zelu Dev". A change of the pages reloads the windows,
 * any other change starts the application anew. `npm run dev kit` shows the kit page in place of Zelu's own,
 * `npm run dev data` the to-dos and routines of whoever is signed in.
 */

const [firstWord, ...otherWords] = process.argv.slice(2);
const isTestPage = ['kit', 'data'].includes(firstWord);
const pages = isTestPage ? `tests/pages/${firstWord}` : 'renderer';
const words = isTestPage ? otherWords : process.argv.slice(2);

const PAGE_FOLDERS = ['renderer', 'bridge', 'tests/pages'];
const OTHER_FOLDERS = ['common', 'main', 'platform', 'service'];

await mainOfOnlyInstance('dev', async () => {
  const { chromium } = setUp();
  const { build, buildDirectory, root } = await import('./build.mjs');
  await build({ packaged: false, pages });

  let changed = '';
  let notify = () => {};
  const change = (kind) => {
    if (changed !== 'other') changed = kind;
    setTimeout(notify, 100);
  };
  for (const folder of PAGE_FOLDERS) watch(join(root, folder), { recursive: true }, () => change('pages'));
  for (const folder of OTHER_FOLDERS) watch(join(root, folder), { recursive: true }, () => change('other'));
  process.on('SIGINT', () => {});

  for (;;) {
    const service = await startLocalService(buildDirectory);
    const application = startApplication(buildDirectory, words, { ...service.env, ZELU_CHROMIUM: chromium });
    const ended = once(application, 'exit').then(([code]) => ({ code }));
    let end;
    do {
      end = await Promise.race([ended, new Promise((resolve) => (notify = resolve))]);
      if (end) break;
      const kind = changed;
      changed = '';
      const built = await build({ packaged: false, pages }).then(
        () => true,
        (failure) => console.error(failure.message),
      );
      if (built && kind === 'pages') application.send({ type: 'reload' });
      if (built && kind === 'other') break;
    } while (!end);
    if (!end) application.kill('SIGTERM');
    await ended;
    await service.stop();
    if (end) return end.code ?? 1;
  }
});
