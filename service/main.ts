import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { environment } from '../platform/environment.mjs';
import { removeTemporaryFiles } from '../platform/owner-only-file.ts';
import { ServiceContext } from './context.ts';
import { features } from './features.ts';
import { listenOnKnownPorts, PortFailure } from './ports.ts';
import { DATABASE_FILE } from './store.ts';

/**
 * The local service: the makers' servers in small, as a process of its own.
 * The launcher starts it, gets its addresses over the process channel, and ends it by closing that channel.
 */

const { ZELU_SERVICE_DATA: directory, ZELU_SERVICE_SECRET: secret, ZELU_SERVICE_ORIGIN: origin } = environment;
if (!directory || !secret || !origin) throw new Error('The service needs its data folder, its secret and the origin of the pages');

const launcher = process.ppid;
const LAUNCHER_CHECK_MS = 1000;

async function start(directory: string, secret: string, origin: string): Promise<void> {
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  removeTemporaryFiles(directory);
  const context = new ServiceContext({ directory, secret, origin });
  // The language model has its key by now, and no process that starts from here on is to inherit it.
  delete process.env.ZELU_MODEL_KEY;
  for (const feature of features) feature(context);
  context.searchIndexes.watch();

  const descriptors = process.argv.slice(2).map(Number);
  const ports = await listenOnKnownPorts(join(directory, 'ports.json'), context.api.http, context.agent.http, descriptors);

  const stop = () => {
    context.close();
    process.exit(0);
  };
  process.on('disconnect', stop);
  // A launcher that ends just now, before it has taken the sockets, is never reported as gone: then this process has another parent.
  if (process.connected === false) return stop();
  setInterval(() => (process.ppid !== launcher || process.connected === false) && stop(), LAUNCHER_CHECK_MS).unref();
  process.on('SIGTERM', stop);
  // A Ctrl+C in the terminal reaches this process too; the launcher ends it when the application has quit.
  process.on('SIGINT', () => {});
  process.send?.({ type: 'ready', ...ports });
}

/** One line that says what to do, where there is something that the user can do. */
function describe(failure: Error & { code?: unknown }, directory: string): string {
  if (failure instanceof PortFailure) return failure.message;
  const file = join(directory, DATABASE_FILE);
  switch (/^SQLITE_(CORRUPT|NOTADB|CANTOPEN|BUSY|FULL)|^ENOSPC/.exec(String(failure.code))?.[0]) {
    case 'SQLITE_CORRUPT':
    case 'SQLITE_NOTADB':
    case 'SQLITE_CANTOPEN':
      return `Zelu's database is damaged: ${file}. Put a copy in its place, or move it away to begin anew, then start Zelu again.`;
    case 'SQLITE_BUSY':
      return `Another program uses Zelu's database: ${file}. End that program, then start Zelu again.`;
    case 'SQLITE_FULL':
    case 'ENOSPC':
      return `There is no room left for Zelu's data in ${directory}. Make some, then start Zelu again.`;
    default:
      return String(failure.stack);
  }
}

start(directory, secret, origin).catch((failure: Error) => {
  const message = describe(failure, directory);
  process.send?.({ type: 'failed', message }, () => process.exit(1));
});
