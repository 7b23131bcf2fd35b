import { randomBytes } from 'node:crypto';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { environment } from '../platform/environment.mjs';
import { readKnownPorts, reservePorts } from '../service/known-ports.mjs';
import { startService } from './service.mjs';
import { SetupError } from './setup.mjs';

/** How long a service that has died rests before it is started again: at first not at all, then longer with each failure. */
const RESTS_S = [0, 1, 2, 4, 8, 16, 30];
/** Where it tells of releases. */
const UPDATE_FEED = 'updates/';
/** A service that has run for so long is well again. */
const RECOVERED_MS = 60_000;

/** One local service for as long as Zelu runs. Whenever it dies, it comes back with the same secret and ports. */
class LocalService {
  #buildDirectory;
  #dataDirectory;
  #secret;
  /** Its ports stay with the launcher while it is dead: whoever else got one would be told the secret. */
  #sockets = process.platform === 'win32' ? undefined : [];
  #stopping = new AbortController();
  /** The present process, once it answers. */
  #running;

  constructor(buildDirectory, dataDirectory, secret) {
    this.#buildDirectory = buildDirectory;
    this.#dataDirectory = dataDirectory;
    this.#secret = secret;
  }

  /** Resolves when it answers. */
  async start(name = '') {
    try {
      const { api } = await this.#run();
      console.log(`${name}Your sign-in codes, your feedback, and what Zelu reports: ${api}control/mail?secret=${this.#secret}`);
    } catch ({ message }) {
      throw new SetupError(message);
    }
    void this.#keepRunning();
  }

  /** Goes on with another build. Resolves when that answers, or has failed and will be tried again. */
  async moveTo(buildDirectory) {
    await this.#end();
    this.#buildDirectory = buildDirectory;
    this.#stopping = new AbortController();
    await this.#run().catch(() => {});
    void this.#keepRunning();
  }

  async stop() {
    await this.#end();
    for (const socket of this.#sockets?.splice(0) ?? []) socket.close();
  }

  async #end() {
    this.#stopping.abort();
    await (await this.#running?.catch(() => {}))?.stop();
  }

  #run() {
    const { signal } = this.#stopping;
    this.#running = startService(this.#buildDirectory, this.#dataDirectory, this.#secret, this.#sockets, signal);
    return this.#running;
  }

  async #keepRunning() {
    const { signal } = this.#stopping;
    for (let failures = 0; ; failures++) {
      const begun = Date.now();
      const end = await this.#running.then(
        ({ ended }) => ended.then((end) => `The local service has ended with ${end}.`),
        ({ message }) => message,
      );
      if (signal.aborted) return;
      if (Date.now() - begun > RECOVERED_MS) failures = 0;
      const rest = RESTS_S[Math.min(failures, RESTS_S.length - 1)];
      console.error(`${end} It starts again ${rest > 0 ? `in ${rest} s` : 'now'}.`);
      await sleep(rest * 1000, undefined, { signal }).catch(() => {});
      if (signal.aborted) return;
      this.#run().catch(() => {}); // The next round tells.
    }
  }
}

/** The servers that production and beta stand for on this computer: two services that share nothing but the program. */
class LocalServers {
  #secret = randomBytes(24).toString('hex');
  #buildDirectory;
  #dataDirectory;
  #offersUpdates;
  #production;
  #beta;
  #betaStart;

  constructor(buildDirectory, dataDirectory, offersUpdates) {
    this.#buildDirectory = buildDirectory;
    this.#dataDirectory = dataDirectory;
    this.#offersUpdates = offersUpdates;
    this.#production = new LocalService(buildDirectory, dataDirectory, this.#secret);
  }

  get #betaDirectory() {
    return `${this.#dataDirectory}-beta`;
  }

  /** How the application finds them. The ports are those of the last start; before the first one, nobody knows them. */
  get env() {
    const ports = readKnownPorts(join(this.#dataDirectory, 'ports.json'));
    if (!ports) return undefined;
    const production = addressesAt(ports);
    const beta = addressesAt(reservePorts(join(this.#betaDirectory, 'ports.json')));
    return {
      ZELU_BUILT_IN_SERVERS: JSON.stringify({ production, beta }),
      ZELU_SERVICE_SECRET: this.#secret,
      ...(this.#offersUpdates && { ZELU_UPDATE_FEED_URL: production.api + UPDATE_FEED }),
    };
  }

  /** Resolves when production answers. */
  start() {
    return this.#production.start();
  }

  /** Called by every application that uses beta. Until then, it costs nothing. */
  startBeta() {
    this.#beta ??= new LocalService(this.#buildDirectory, this.#betaDirectory, this.#secret);
    this.#betaStart ??= this.#beta.start('Beta: ').catch((failure) => {
      this.#betaStart = undefined;
      throw failure;
    });
    return this.#betaStart;
  }

  /** Goes on with another build. */
  async moveTo(buildDirectory) {
    this.#buildDirectory = buildDirectory;
    await Promise.all([this.#production.moveTo(buildDirectory), this.#beta?.moveTo(buildDirectory)]);
  }

  async stop() {
    await Promise.all([this.#production.stop(), this.#beta?.stop()]);
  }
}

function addressesAt({ api, agent }) {
  const address = (port, host = '127.0.0.1') => `http://${host}:${port}/`;
  // The service plays the web site too, which any browser of this computer finds under that name.
  return { api: address(api), agent: address(agent), web: address(api, 'www.zelu.localhost') };
}

/** Its data: `ZELU_SERVICE_DATA`, or a folder for each edition among the user's application data. */
export function dataDirectoryOf(edition) {
  const { ZELU_SERVICE_DATA } = environment;
  const { XDG_DATA_HOME } = process.env;
  const name = edition === 'dev' ? 'zelu-service-dev' : 'zelu-service';
  return ZELU_SERVICE_DATA ?? join(XDG_DATA_HOME || join(homedir(), '.local', 'share'), name);
}

/**
 * Whoever names both servers needs no service. One that `offersUpdates` has the application replace its own build,
 * which no development build may do.
 */
export function createLocalService(buildDirectory, edition, { offersUpdates = false } = {}) {
  const { ZELU_API_BASE_URL, ZELU_AGENT_API_BASE_URL } = environment;
  if (ZELU_API_BASE_URL && ZELU_AGENT_API_BASE_URL)
    return { env: {}, async start() {}, async startBeta() {}, async moveTo() {}, async stop() {} };
  return new LocalServers(buildDirectory, dataDirectoryOf(edition), offersUpdates);
}
