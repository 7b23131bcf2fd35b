import { mkdirSync, readFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { TOKEN_REFUSED } from '../common/gateway.ts';
import { createLogger } from '../common/logger.ts';
import { isUnauthorizedError } from '../common/server/errors.ts';
import { ServiceHost } from '../common/service-host.ts';
import { writeOwnerOnlyFileAtomicSync } from '../platform/owner-only-file.ts';
import { openIdentity } from './accounts/identity.ts';
import { Broker } from './broker.ts';
import { Control } from './control.ts';
import { features } from './features.ts';
import { type Caller, Gateway } from './gateway.ts';
import { ApiServer } from './http.ts';
import { openStore } from './store.ts';

/**
 * The local service: the makers' servers in small, as a process of its own.
 * The launcher starts it, gets its addresses over the process channel, and ends it by closing that channel.
 */

const logger = createLogger('service');
const onFailure = (failure: unknown) => logger.error('A request failed:', failure);

const { ZELU_SERVICE_DATA: directory, ZELU_SERVICE_SECRET: secret, ZELU_SERVICE_ORIGIN: origin } = process.env;
if (!directory || !secret || !origin) throw new Error('The service needs its data folder, its secret and the origin of the pages');

interface Ports {
  api: number;
  agent: number;
}

/** The ports of the last start. Sessions and drafts belong to an address, so the service takes the same ones again. */
function readPorts(file: string): Ports {
  try {
    const { api, agent } = JSON.parse(readFileSync(file, 'utf8')) as Partial<Ports>;
    return { api: Number(api) || 0, agent: Number(agent) || 0 };
  } catch {
    return { api: 0, agent: 0 };
  }
}

function listen(server: ApiServer, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.http.once('error', (failure: NodeJS.ErrnoException) => reject(failure.code === 'EADDRINUSE' ? new PortTaken(port) : failure));
    server.http.listen(port, '127.0.0.1', () => resolve((server.http.address() as AddressInfo).port));
  });
}

class PortTaken extends Error {
  constructor(port: number) {
    super(`Another program uses port ${port}, which Zelu's local service needs. End that program, then start Zelu again.`);
  }
}

async function start(directory: string, secret: string, origin: string): Promise<void> {
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  const store = openStore(directory);
  const control = new Control();
  const options = { secret, origin, onFailure, onRequest: control.refuse, onAnswered: control.log };
  const api = new ApiServer(options);
  const agent = new ApiServer(options);
  control.serve(api);
  const native = new ServiceHost<Caller>(onFailure, (failure) => (isUnauthorizedError(failure) ? TOKEN_REFUSED : undefined));
  const identity = openIdentity(store);
  const accountOf = (accessToken: string) => identity.sessions.check(accessToken).account;
  const context = { store, broker: new Broker(store, onFailure), identity, control, api, agent, native, accountOf };
  for (const feature of features) feature(context);
  const gateway = new Gateway(agent, native);
  api.onPrivate('POST /control/line', ({ body }) => gateway.setCondition(body));

  const portsFile = join(directory, 'ports.json');
  const known = readPorts(portsFile);
  const ports = { api: await listen(api, known.api), agent: await listen(agent, known.agent) };
  writeOwnerOnlyFileAtomicSync(portsFile, JSON.stringify(ports));

  const stop = () => {
    gateway.close();
    store.close();
    process.exit(0);
  };
  process.on('disconnect', stop);
  process.on('SIGTERM', stop);
  // A Ctrl+C in the terminal reaches this process too; the launcher ends it when the application has quit.
  process.on('SIGINT', () => {});
  process.send?.({ type: 'ready', ...ports });
}

start(directory, secret, origin).catch((failure: unknown) => {
  const message = failure instanceof PortTaken ? failure.message : String((failure as Error).stack);
  process.send?.({ type: 'failed', message }, () => process.exit(1));
});
