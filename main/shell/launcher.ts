import { once } from 'node:events';
import { Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import type { StartedBrowser } from '../../platform/desktop/browser.ts';
import type { ProcessEnd } from '../../platform/desktop/chromium-process.ts';
import { environment } from '../../platform/environment.mjs';
import type { UnpackedUpdate } from '../../platform/updates/facility.ts';
import type { EarlyChromium } from '../early-browser.ts';
import { noteLaunch, type StartTimes } from './startup-timing.ts';

/** What this process and its launcher tell each other. The launcher starts it before it knows whether Zelu may open. */

/** What this process inherits of an early browser, after its input, its outputs and the channel to the launcher. */
const INHERITED_SOCKET = 4;
const INHERITED_PIPES = [5, 6, 7];
/** How long the launcher may take to say how Chromium has ended. */
const LAST_WORD_MS = 1000;

/** What the launcher knows of an update that it couldn't install. */
export type InstallFailure = Pick<NodeJS.ErrnoException, 'message' | 'code' | 'syscall'>;

type LauncherMessage =
  /** No other Zelu is running, so this one can start Chromium. */
  | { readonly type: 'prepare'; readonly chromium: string; readonly started?: EarlyChromium }
  /** The Chromium that this process has inherited has ended. */
  | ({ readonly type: 'chromium-ended' } & ProcessEnd)
  /** The build is up to date, so the window may open. */
  | {
      readonly type: 'open';
      readonly env: Readonly<Record<string, string>>;
      readonly times: StartTimes;
      readonly installFailure?: InstallFailure;
    }
  | { readonly type: 'service-ready' }
  | { readonly type: 'beta-ready'; readonly isRunning: boolean }
  /** The development build reloads its windows when the pages have changed. */
  | { readonly type: 'reload' };

/** Resolves with the launcher's next message of this type; never when there is no launcher. */
function next<T extends LauncherMessage['type']>(type: T): Promise<Extract<LauncherMessage, { type: T }>> {
  return new Promise((resolve) => {
    const hear = (message: LauncherMessage) => {
      if (message.type !== type) return;
      process.off('message', hear);
      resolve(message as Extract<LauncherMessage, { type: T }>);
    };
    process.on('message', hear);
  });
}

const opening = process.send && next('open');
/** Heard from the start on: it can come before this process knows that it inherits a Chromium. */
const chromiumEnded = next('chromium-ended');
/** Ctrl+C in the terminal reaches this process as well as its launcher. */
export const ENDING_SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/** Without a listener for the signals, this process would end without closing Chromium. */
const endAtOnce = () => process.exit();

/**
 * Waits until Chromium may start, and answers which one.
 * The launcher may still find that another Zelu is running. Until `endInOrder` was called, this process and Chromium then end at once.
 */
export async function mayPrepare(): Promise<{ chromium: string | undefined; started?: EarlyChromium }> {
  if (!process.send) return { chromium: environment.ZELU_CHROMIUM };
  process.once('disconnect', endAtOnce);
  for (const signal of ENDING_SIGNALS) process.once(signal, endAtOnce);
  // The launcher may have ended before the listener above was there.
  if (!process.connected) endAtOnce();
  return next('prepare');
}

/** Takes over the Chromium that the launcher has started for this process. */
export function inheritBrowser({ pid, scale }: EarlyChromium): StartedBrowser {
  const [output, input, errors] = INHERITED_PIPES.map((fd) => new Socket({ fd })) as [Socket, Socket, Socket];
  // A launcher that was killed can't tell how Chromium has ended.
  const lost = once(input, 'close').then(() => sleep(LAST_WORD_MS, { code: null, signal: 'SIGKILL' as const }, { ref: false }));
  return { chromium: { pid, output, input, errors, ended: Promise.race([chromiumEnded, lost]) }, scale, pageSocket: INHERITED_SOCKET };
}

let failure: InstallFailure | undefined;
/** Why this start hasn't brought the newer version that it was to bring. */
export const installFailure = (): InstallFailure | undefined => failure;

/** Waits until the window may open, and takes over what the launcher has found out. */
export async function mayOpen(): Promise<void> {
  if (!opening) return;
  const { env, times, installFailure } = await opening;
  failure = installFailure;
  Object.assign(process.env, env);
  noteLaunch(times);
}

/** From now on the caller handles signals and the launcher's end, and quits in order. */
export function endInOrder(): void {
  process.off('disconnect', endAtOnce);
  for (const signal of ENDING_SIGNALS) process.off(signal, endAtOnce);
}

const serviceReady = process.send && next('service-ready');

/** Resolves when the local service answers that plays these servers; at once without a launcher, which would have started it. */
export async function serversReady(environment: 'production' | 'beta' | 'custom'): Promise<void> {
  if (environment !== 'beta') return void (await serviceReady);
  const betaReady = process.send && next('beta-ready');
  process.send?.({ type: 'start-beta' });
  const answer = await betaReady;
  // Whatever listens in its place must not be told the secret.
  if (answer && !answer.isRunning) delete process.env.ZELU_SERVICE_SECRET;
}

export function onReload(reload: () => void): void {
  process.on('message', ({ type }: LauncherMessage) => type === 'reload' && reload());
}

function tellLauncher(message: object): Promise<void> {
  return new Promise((resolve, reject) => {
    if (!process.send) return reject(new Error('Zelu was started without its launcher'));
    process.send(message, undefined, undefined, (failure) => (failure ? reject(failure) : resolve()));
  });
}

/** Has the launcher put a newer version in the place of this one as soon as this process has ended; without any, it no longer does. */
export const installAtEnd = (update: UnpackedUpdate | undefined) => tellLauncher({ type: 'install-at-end', update });

/**
 * Has the launcher start Zelu again with these arguments as soon as this process has ended; without any, it no longer does.
 * Fails when there is no launcher.
 */
export const startAnewAfterEnd = (words?: readonly string[]) => tellLauncher({ type: 'start-anew', words });
