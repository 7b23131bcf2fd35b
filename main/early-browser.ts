import { once } from 'node:events';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { endOf, killChromium, type ProcessEnd, profileOf, spawnChromium } from '../platform/desktop/chromium-process.ts';
import { isHeld, prepareProfile } from '../platform/desktop/profile.ts';
import { lastScale } from '../platform/desktop/screen-scale.ts';
import { findChromium } from '../platform/programs.mjs';
import { newChromiumLog } from './diagnostics/log-files.ts';
import { browserSwitches } from './shell/launch-settings.ts';
import { existingUserData } from './shell/user-data.ts';

/**
 * The launcher's own part in opening the first window: it starts Chromium for a main process that is still to come,
 * because that one takes as long to come up as the launcher itself. Chromium shows nothing until it is asked to.
 */

/** What the main process must know of the Chromium that it inherits. */
export interface EarlyChromium {
  readonly pid: number;
  readonly scale: number;
  readonly logFile: string;
}

export interface EarlyBrowser {
  readonly chromium: EarlyChromium;
  /** What the main process inherits, in this order: the socket of the pages, the two pipes of DevTools, and Chromium's standard error. */
  readonly handles: readonly object[];
  readonly ended: Promise<ProcessEnd>;
  /** One that ends at once can't be inherited. */
  readonly isThere: boolean;
  /** Closes this process's copies of the handles, once the main process has its own. */
  release(): void;
  /** Ends it, whoever has the handles. */
  kill(): void;
}

/** Starts Chromium if an earlier start has left its data and no running Zelu uses them. Otherwise the main process starts it later. */
export async function startEarlyBrowser(): Promise<EarlyBrowser | undefined> {
  const executable = findChromium();
  if (!executable) return undefined;
  const userDataDirectory = existingUserData();
  const scale = userDataDirectory && lastScale(userDataDirectory);
  if (!userDataDirectory || !scale || isHeld(profileOf(userDataDirectory))) return undefined;
  // This fails where nothing can be written. An open socket would keep the launcher from ending then.
  forOwnerOnly(() => prepareProfile(profileOf(userDataDirectory)));
  const pages = createServer().listen(0, '127.0.0.1');
  await once(pages, 'listening');
  const { port: pagePort } = pages.address() as AddressInfo;
  const logFile = newChromiumLog(userDataDirectory);
  const start = { executable, directory: userDataDirectory, pagePort, scale, switches: browserSwitches(), logFile };
  const child = forOwnerOnly(() => spawnChromium(start));
  const { pid } = child;
  const ended = endOf(child);
  ended.catch(() => {});
  if (pid === undefined) {
    pages.close();
    return undefined;
  }
  const [, , errors, output, input] = child.stdio as [null, null, Socket, Socket, Socket];
  child.unref();
  const pipes = [output, input, errors];
  const release = () => {
    pages.close();
    for (const pipe of pipes) pipe.destroy();
  };
  return {
    chromium: { pid, scale, logFile },
    // As a server, this process would take connections itself. The bare socket only holds the port.
    handles: [(pages as Server & { readonly _handle: object })._handle, ...pipes],
    ended,
    get isThere() {
      return pipes.every(({ destroyed }) => !destroyed);
    },
    release,
    kill() {
      release();
      killChromium(pid);
    },
  };
}

/** Keeps other users of the computer from the files that this makes. */
function forOwnerOnly<T>(make: () => T): T {
  const umask = process.umask(0o077);
  try {
    return make();
  } finally {
    process.umask(umask);
  }
}
