import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { join } from 'node:path';

/** The pages' origin, which alone may ask the service without the secret. */
const PAGE_ORIGIN = 'http://app.zelu.localhost';

/**
 * Starts the local service and waits until it answers. It keeps its data and ports in `directory`,
 * gives its secret only to who starts it, and ends with the process that did.
 */
export async function startService(buildDirectory, directory, secret = randomBytes(24).toString('hex')) {
  const child = fork(join(buildDirectory, 'service.js'), {
    env: { ...process.env, ZELU_SERVICE_DATA: directory, ZELU_SERVICE_SECRET: secret, ZELU_SERVICE_ORIGIN: PAGE_ORIGIN },
  });
  const ended = once(child, 'exit').then(([code, signal]) => signal ?? `code ${code}`);
  const [answer] = await Promise.race([once(child, 'message'), ended.then(() => [])]);
  if (answer?.type !== 'ready') throw new Error(answer?.message ?? 'The local service ended at once.');
  return {
    process: child,
    secret,
    ended,
    api: `http://127.0.0.1:${answer.api}/`,
    agent: `http://127.0.0.1:${answer.agent}/`,
    async stop() {
      if (child.connected) child.disconnect();
      await ended;
    },
  };
}
