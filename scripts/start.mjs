/**
 * `npm start`: sets up what is missing, builds what has changed, and starts the local service and Zelu.
 * Chromium and the main process of the last build come up while all this is looked at. Nothing shows before it may.
 */

import './model-key.mjs';

const words = process.argv.slice(2);
const times = { launcher: performance.timeOrigin };
const mark = (name) => (times[name] = Date.now());

/** Starts what takes longest, before anything else is read. What fails here fails again in the main process, which says why. */
const browser = await import('../build/early-browser.js').then((early) => early.startEarlyBrowser()).catch(() => {});
mark('Chromium');

const [{ holdBuild }, { Application }, { hasPackages, setUp }] = await Promise.all([
  import('./builds.mjs'),
  import('./launch.mjs'),
  import('./setup.mjs'),
]);
let directory = holdBuild();
const mayStart = directory !== undefined && hasPackages();
const inherited = mayStart && browser?.isThere ? browser : undefined;
if (!inherited) browser?.kill();
let application = mayStart ? new Application(directory, words, inherited) : undefined;
const discard = () => {
  application?.discard();
  application = undefined;
};
// The main process comes up while this one reads the rest.
const { mainOfOnlyInstance } = await import('./instance.mjs');
const { createLocalService } = await import('./local-service.mjs');

await mainOfOnlyInstance(
  'production',
  async () => {
    mark('lock');
    // The Zelu that had it until now may have installed a newer version.
    const newest = holdBuild();
    if (newest !== directory) discard();
    directory = newest;
    const { chromium } = await setUp();
    application?.prepare(chromium);
    const { build, isBuilt } = await import('./build.mjs');
    if (!directory || !isBuilt()) {
      discard();
      await build();
      directory = holdBuild();
    }
    if (!application) {
      application = new Application(directory, words);
      application.prepare(chromium);
    }
    mark('checks');

    // From here on it ends in order, with its Chromium, and this process after it.
    const running = application;
    application = undefined;
    for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => running.quit());
    return running.run({ service: createLocalService(directory, 'production', { offersUpdates: true }), times });
  },
  discard,
);
// What still waits here has not run, because something has failed.
discard();
