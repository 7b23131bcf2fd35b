import { fork } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { startService } from './service.mjs';
import { SetupError } from './setup.mjs';

/** The local service's data: `ZELU_SERVICE_DATA`, or a folder of its own among the user's application data. */
const serviceData = process.env.ZELU_SERVICE_DATA ?? join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'zelu-service');

/** Starts the local service and tells how the application finds it. Whoever names both servers needs none. */
export async function startLocalService(buildDirectory) {
  const { ZELU_API_BASE_URL, ZELU_AGENT_API_BASE_URL } = process.env;
  if (ZELU_API_BASE_URL && ZELU_AGENT_API_BASE_URL) return { env: {}, async stop() {} };
  const { api, agent, secret, stop } = await startService(buildDirectory, serviceData).catch(({ message }) => {
    throw new SetupError(message);
  });
  console.log(`The letters with your sign-in codes: ${api}control/mail?secret=${secret}`);
  return { stop, env: { ZELU_API_BASE_URL: api, ZELU_AGENT_API_BASE_URL: agent, ZELU_SERVICE_SECRET: secret } };
}

/** Starts the main process. It ends with this one, also when this one is killed. */
export function startApplication(buildDirectory, applicationArguments, env) {
  // An address that the user has set stays.
  return fork(join(buildDirectory, 'main.js'), applicationArguments, { env: { ...env, ...process.env, ZELU_CHROMIUM: env.ZELU_CHROMIUM } });
}
