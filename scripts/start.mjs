import { holdBuild } from './builds.mjs';
import { Application } from './launch.mjs';
import { hasPackages, setUp } from './setup.mjs';

/**
 * `npm start`: sets up what is missing, builds what has changed, and starts the local service and Zelu.
 * The main process of the last build starts Chromium while all this is looked at. Nothing shows before it may.
 */

const words = process.argv.slice(2);
const times = { launcher: performance.timeOrigin };
const mark = (name) => (times[name] = Date.now());

let directory = holdBuild();
let application = directory && hasPackages() ? new Application(directory, words) : undefined;
// The main process comes up while this one reads the rest.
const { mainOfOnlyInstance } = await import('./instance.mjs');
const { createLocalService } = await import('./local-service.mjs');

await mainOfOnlyInstance('production', async () => {
  mark('lock');
  const { chromium } = setUp();
  application?.prepare(chromium);
  const { build, isBuilt } = await import('./build.mjs');
  if (!directory || !isBuilt()) {
    application?.discard();
    application = undefined;
    await build();
    directory = holdBuild();
  }
  if (!application) {
    application = new Application(directory, words);
    application.prepare(chromium);
  }
  mark('checks');

  // This process ends with the application.
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.quit());
  return application.run({ service: createLocalService(directory, 'production'), times });
});
// It still waits when another Zelu is running, or when something has failed.
application?.discard();
