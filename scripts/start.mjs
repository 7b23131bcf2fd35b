import { holdBuild } from './builds.mjs';
import { mainOfOnlyInstance } from './instance.mjs';
import { loadApplication, runApplication } from './launch.mjs';
import { createLocalService } from './local-service.mjs';
import { setUp } from './setup.mjs';

/**
 * `npm start`: sets up what is missing, builds what has changed, and starts the local service and Zelu.
 * The main process of the last build reads its code while all this is looked at. It opens nothing before it may.
 */

const words = process.argv.slice(2);
const times = { launcher: performance.timeOrigin };
const mark = (name) => (times[name] = Date.now());

let directory = holdBuild();
let application = directory && loadApplication(directory, words);

await mainOfOnlyInstance('production', async () => {
  mark('lock');
  const { chromium } = setUp();
  const { build, isBuilt } = await import('./build.mjs');
  if (!directory || !isBuilt()) {
    application?.kill('SIGKILL');
    await build();
    directory = holdBuild();
    application = loadApplication(directory, words);
  }
  mark('checks');

  // A Ctrl+C reaches the application by itself; it quits in order, and so does this process.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => application.kill('SIGTERM'));
  return runApplication(application, { chromium, service: createLocalService(directory, 'production'), times });
});
// It still waits when another Zelu is running, or when something has failed.
application?.kill('SIGKILL');
