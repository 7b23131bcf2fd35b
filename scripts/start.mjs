import { once } from 'node:events';
import { mainOfOnlyInstance } from './instance.mjs';
import { startApplication, startLocalService } from './launch.mjs';
import { setUp } from './setup.mjs';

/** `npm start`: sets up what is missing, builds what has changed, and starts the local service and Zelu. */

await mainOfOnlyInstance('production', async () => {
  const { chromium } = setUp();
  const { build, buildDirectory, isBuilt } = await import('./build.mjs');
  if (!isBuilt()) await build();

  const service = await startLocalService(buildDirectory);
  const application = startApplication(buildDirectory, process.argv.slice(2), { ...service.env, ZELU_CHROMIUM: chromium });
  // A Ctrl+C reaches the application by itself; it quits in order, and so does this process.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => application.kill('SIGTERM'));
  const [code] = await once(application, 'exit');
  await service.stop();
  return code ?? 1;
});
