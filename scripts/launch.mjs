import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

/**
 * Starts the main process, which reads its first code and opens nothing before it is told to.
 * It ends with this process, also when this one is killed.
 */
export function loadApplication(buildDirectory, words) {
  return fork(join(buildDirectory, 'main.js'), words, { env: { ...process.env, ZELU_INSTANCE_SOCKET: undefined } });
}

/** An application that has not even answered by then hangs. */
const QUIT_ANSWER_MS = 10_000;

/** Ends the application in order, however long that takes; only one that hangs is killed. */
export function quitApplication(application) {
  application.kill('SIGTERM');
  const timer = setTimeout(() => application.kill('SIGKILL'), QUIT_ANSWER_MS).unref();
  for (const sign of ['message', 'exit']) application.once(sign, () => clearTimeout(timer));
}

/**
 * Lets the application open its window, and starts the local service beside it. Ends with the application, and answers
 * its exit code. `times` are the moments of the start so far.
 */
export async function runApplication(application, { chromium, service, times }) {
  const ended = application.connected ? once(application, 'exit') : [application.exitCode];
  const tell = (message) => application.connected && application.send(message);
  const open = () => {
    const { ZELU_INSTANCE_SOCKET } = process.env;
    // An address that the user has set stays.
    const env = { ...service.env, ...process.env, ZELU_CHROMIUM: chromium, ZELU_INSTANCE_SOCKET };
    tell({ type: 'open', env, times });
  };
  try {
    const isKnown = service.env !== undefined;
    if (isKnown) open();
    await Promise.race([ended, service.start()]);
    if (!isKnown) open();
    tell({ type: 'service-ready' });
    const [code] = await ended;
    return code ?? 1;
  } finally {
    // Without its service, it has no use.
    quitApplication(application);
    await ended;
    await service.stop();
  }
}
