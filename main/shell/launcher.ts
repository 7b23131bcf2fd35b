import { noteLaunch, type StartTimes } from './startup-timing.ts';

/** What this process and its launcher tell each other. The launcher starts it before it knows whether Zelu may open. */

type LauncherMessage =
  | { readonly type: 'open'; readonly env: Readonly<Record<string, string>>; readonly times: StartTimes }
  | { readonly type: 'service-ready' }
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

/** Waits for the launcher's leave, and takes over what it has found out. When it ends before, so does this process. */
export async function mayOpen(): Promise<void> {
  if (!process.send) return;
  const end = () => process.exit();
  process.once('disconnect', end);
  const { env, times } = await next('open');
  process.off('disconnect', end);
  Object.assign(process.env, env);
  noteLaunch(times);
}

/** Resolves when the local service answers, or the servers are not the launcher's matter. */
export const serviceReady: Promise<unknown> = process.send ? next('service-ready') : Promise.resolve();

export function onReload(reload: () => void): void {
  process.on('message', ({ type }: LauncherMessage) => type === 'reload' && reload());
}

/**
 * Has the launcher start Zelu again with these arguments as soon as this process has ended; without any, it no longer does.
 * Fails when there is no launcher.
 */
export function startAnewAfterEnd(words?: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    if (!process.send) return reject(new Error('Zelu was started without its launcher'));
    process.send({ type: 'start-anew', words }, undefined, undefined, (failure) => (failure ? reject(failure) : resolve()));
  });
}
