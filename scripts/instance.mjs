import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, closeSync, mkdirSync, openSync } from 'node:fs';
import { connect } from 'node:net';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { environment } from '../platform/environment.mjs';
import { hasPackages, main, SetupError, setUp } from './setup.mjs';

/**
 * One Zelu for each edition, or for each directory that "--user-data-dir" names. The launcher holds the lock from before
 * it builds anything until the application has ended. Another launcher hands its arguments over to the running application.
 */

const DIRECTORY_SWITCH = '--user-data-dir=';
/** The longest time from a first start's lock to its open ears: it may have to build. */
const PATIENCE_MS = 60_000;
/** An application that has taken the connection and says nothing for so long hangs. */
const ANSWER_TIMEOUT_MS = 10_000;
const NO_ANSWER = 'Zelu is running already, but does not answer.';
/** The longest socket path that every system takes. */
const SOCKET_PATH_LENGTH = 100;

/** SQLite's lock ends with its process, however that ends, and admits one of two starts at the same moment. */
let lock;

async function takeLock(file) {
  const { default: Database } = await import('better-sqlite3');
  mkdirSync(dirname(file), { recursive: true });
  // Whoever can read the file can lock it, and keep its owner out.
  closeSync(openSync(file, 'a', 0o600));
  chmodSync(file, 0o600);
  let database;
  try {
    database = new Database(file, { timeout: 0 });
    // Otherwise, it writes a file that a full disk has no room for.
    database.pragma('journal_mode = MEMORY');
    database.exec('BEGIN EXCLUSIVE');
  } catch (failure) {
    database?.close();
    if (failure.code === 'SQLITE_BUSY') return false;
    if (failure.code !== 'ERR_DLOPEN_FAILED') throw failure;
    throw new SetupError('The npm packages were installed for another version of Node. Install them for this one with: npm ci');
  }
  lock = database;
  return true;
}

/** Tells the running application what it was started with again. False when it doesn't listen yet, or no longer. */
async function handOver(socketPath, words) {
  const socket = connect(socketPath);
  try {
    await once(socket, 'connect');
    socket.setTimeout(ANSWER_TIMEOUT_MS, () => socket.destroy(new SetupError(NO_ANSWER)));
    socket.end(JSON.stringify(words));
    return (await text(socket)) === 'taken';
  } catch (failure) {
    if (failure instanceof SetupError) throw failure;
    return false;
  } finally {
    socket.destroy();
  }
}

/** The socket lies beside the lock, or, where that path is too long, under a name of its own in the system's folder. */
function socketPathOf(name) {
  if (process.platform !== 'win32' && name.length + 7 <= SOCKET_PATH_LENGTH) return `${name}.socket`;
  const hash = createHash('sha256').update(name).digest('hex').slice(0, 16);
  return process.platform === 'win32' ? `\\\\.\\pipe\\zelu-${hash}` : join(process.env.XDG_RUNTIME_DIR ?? tmpdir(), `zelu-${hash}.socket`);
}

/**
 * Runs a launcher as the only one of its edition, and `wait` before it waits for another one, if there is any.
 * The application that it starts hears of later starts by the socket in its environment.
 */
export function mainOfOnlyInstance(edition, command, wait = () => {}) {
  return main(async () => {
    const { ZELU_SMOKE_DISABLE_SINGLE_INSTANCE_LOCK, ZELU_E2E_VERIFY } = environment;
    const { XDG_DATA_HOME } = process.env;
    delete process.env.ZELU_INSTANCE_SOCKET;
    if (ZELU_SMOKE_DISABLE_SINGLE_INSTANCE_LOCK === '1' || ZELU_E2E_VERIFY === '1') return command();
    // The lock needs a package. Where none is installed yet, nothing can be running.
    if (!hasPackages()) await setUp();

    const words = process.argv.slice(2);
    const directory = words.find((word) => word.startsWith(DIRECTORY_SWITCH))?.slice(DIRECTORY_SWITCH.length);
    const name = directory ? resolve(directory) : join(XDG_DATA_HOME || join(homedir(), '.local', 'share'), `zelu-${edition}`);
    const socketPath = socketPathOf(name);
    for (const end = Date.now() + PATIENCE_MS; !(await takeLock(`${name}.lock`)); await sleep(50)) {
      wait();
      if (await handOver(socketPath, words)) return 0;
      if (Date.now() > end) throw new SetupError(NO_ANSWER);
    }
    process.env.ZELU_INSTANCE_SOCKET = socketPath;
    try {
      return await command();
    } finally {
      lock.close();
    }
  });
}
