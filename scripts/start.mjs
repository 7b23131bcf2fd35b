import { holdBuild } from './builds.mjs';
import { mainOfOnlyInstance } from './instance.mjs';
import { loadApplication, runApplication, startLocalService } from './launch.mjs';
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
  const service = await startLocalService(directory, 'production');
  try {
    return await runApplication(application, { chromium, service, times });
  } finally {
    await service.stop();
  }
});
// It is still there when another Zelu runs already, or when something has failed.
application?.kill('SIGKILL');
