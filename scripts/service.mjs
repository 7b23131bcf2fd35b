import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { join } from 'node:path';
import { modelKey } from './model-key.mjs';

/** The pages' origin, which alone may ask the service without the secret. */
const PAGE_ORIGIN = 'http://app.zelu.localhost';

/** A service that has not ended by then hangs, and must not keep its launcher from ending. */
const CLOSING_TIMEOUT_MS = 5000;
/** Where a process finds what it inherits beside input, outputs and the channel to its parent. */
const FIRST_INHERITED = 4;

/**
 * Starts the local service and waits until it answers. It keeps its data and ports in `directory`,
 * gives its secret only to who starts it, and ends with the process that did. `sockets` receives those on which it listens.
 * Handed over again, they are the next service's, and between the two no other program gets the ports.
 * The signal ends it even before it answers.
 */
export async function startService(
  buildDirectory,
  directory,
  secret = randomBytes(24).toString('hex'),
  sockets = undefined,
  signal = undefined,
) {
  const inherited = sockets ?? [];
  const child = fork(
    join(buildDirectory, 'service.js'),
    inherited.map((_, index) => String(FIRST_INHERITED + index)),
    {
      stdio: ['inherit', 'inherit', 'inherit', 'ipc', ...inherited],
      env: {
        ...process.env,
        ...(modelKey && { ZELU_MODEL_KEY: modelKey }),
        ...{ ZELU_SERVICE_DATA: directory, ZELU_SERVICE_SECRET: secret, ZELU_SERVICE_ORIGIN: PAGE_ORIGIN },
      },
    },
  );
  const ended = once(child, 'exit').then(([code, signal]) => signal ?? `code ${code}`);
  const stop = async () => {
    if (child.connected) child.disconnect();
    const timer = setTimeout(() => child.kill('SIGKILL'), CLOSING_TIMEOUT_MS);
    await ended;
    clearTimeout(timer);
  };
  signal?.addEventListener('abort', stop, { once: true });
  const opened = [];
  const started = new Promise((resolve) => {
    child.on('message', (message, socket) => (socket ? opened.push(socket) : resolve(message)));
  });
  const answer = await Promise.race([started, ended.then(() => undefined)]);
  const isReady = answer?.type === 'ready';
  if (isReady && sockets) sockets.push(...opened);
  else for (const socket of opened) socket.close();
  if (!isReady) throw new Error(answer?.message ?? 'The local service ended at once.');
  return {
    process: child,
    secret,
    ended,
    api: `http://127.0.0.1:${answer.api}/`,
    agent: `http://127.0.0.1:${answer.agent}/`,
    stop,
  };
}
