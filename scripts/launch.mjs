import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { startService } from './service.mjs';
import { SetupError } from './setup.mjs';

/** How long a service that has died rests before it is started again, the first time and after each further failure. */
const RESTS_S = [0, 1, 2, 4, 8, 16, 30];
/** A service that has run for so long is well again. */
const RECOVERED_MS = 60_000;

/** The local service's data: `ZELU_SERVICE_DATA`, or a folder of each edition's own among the user's application data. */
const serviceData = (edition) =>
  process.env.ZELU_SERVICE_DATA ??
  join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), edition === 'dev' ? 'zelu-service-dev' : 'zelu-service');

const addressesAt = ({ api, agent }) => ({ api: `http://127.0.0.1:${api}/`, agent: `http://127.0.0.1:${agent}/` });

/** Where the service will answer: it takes the ports of its last start again. */
function knownAddresses(directory) {
  try {
    const ports = JSON.parse(readFileSync(join(directory, 'ports.json'), 'utf8'));
    return ports.api > 0 && ports.agent > 0 ? addressesAt(ports) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Starts the local service, and starts it again whenever it dies. Answers how the application finds it, as soon as that
 * is known, and in `ready` when it answers. Whoever names both servers needs none.
 */
export async function startLocalService(buildDirectory, edition) {
  const { ZELU_API_BASE_URL, ZELU_AGENT_API_BASE_URL } = process.env;
  if (ZELU_API_BASE_URL && ZELU_AGENT_API_BASE_URL) return { env: {}, ready: Promise.resolve(), async stop() {} };

  const directory = serviceData(edition);
  const secret = randomBytes(24).toString('hex');
  const stopping = new AbortController();
  let running = startService(buildDirectory, directory, secret);
  const ready = running.catch(({ message }) => {
    throw new SetupError(message);
  });
  ready.then(
    ({ api }) => {
      console.log(`The letters with your sign-in codes: ${api}control/mail?secret=${secret}`);
      return keepRunning();
    },
    () => {},
  ); // Whoever waits for it hears of the failure.

  async function keepRunning() {
    for (let failures = 0; ; failures++) {
      const service = await running.catch(({ message }) => void console.error(message));
      const begun = Date.now();
      const end = service && (await service.ended);
      if (Date.now() - begun > RECOVERED_MS) failures = 0;
      if (stopping.signal.aborted) return;
      const rest = RESTS_S[Math.min(failures, RESTS_S.length - 1)];
      console.error(
        `The local service ${end ? `has ended with ${end}` : 'did not start'}. It starts again ${rest ? `in ${rest} s` : 'now'}.`,
      );
      await sleep(rest * 1000, undefined, { signal: stopping.signal }).catch(() => {});
      if (stopping.signal.aborted) return;
      // Its secret stays, and so do its ports: the application knows no others.
      running = startService(buildDirectory, directory, secret);
    }
  }

  const { api, agent } = knownAddresses(directory) ?? (await ready);
  return {
    env: { ZELU_API_BASE_URL: api, ZELU_AGENT_API_BASE_URL: agent, ZELU_SERVICE_SECRET: secret },
    ready,
    async stop() {
      stopping.abort();
      await (await running.catch(() => {}))?.stop();
    },
  };
}

/**
 * Starts the main process, which reads its first code and then waits for `open`.
 * It ends with this process, also when this one is killed.
 */
export function loadApplication(buildDirectory, words) {
  return fork(join(buildDirectory, 'main.js'), words, { env: { ...process.env, ZELU_INSTANCE_SOCKET: undefined } });
}

/**
 * Lets the application open its window, and then its services as soon as the local service answers.
 * Ends with it, and answers its exit code. `times` are what the launcher has to add to the times of the start.
 */
export async function runApplication(application, { chromium, service, times }) {
  const ended = application.exitCode === null ? once(application, 'exit') : [application.exitCode];
  const { ZELU_INSTANCE_SOCKET } = process.env;
  // An address that the user has set stays.
  const env = { ...service.env, ...process.env, ZELU_CHROMIUM: chromium, ZELU_INSTANCE_SOCKET };
  application.send({ type: 'open', env, times });
  await Promise.race([ended, service.ready]).catch((failure) => {
    application.kill('SIGKILL');
    throw failure;
  });
  if (application.connected) application.send({ type: 'service-ready' });
  const [code] = await ended;
  return code ?? 1;
}
