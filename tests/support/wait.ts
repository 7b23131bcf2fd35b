import { setTimeout as sleep } from 'node:timers/promises';

type Falsy = false | null | undefined | '' | 0;

/** Waits until the condition gives something, and answers it. */
export async function until<T>(condition: () => T | Promise<T>, what = 'the condition', timeout = 60_000): Promise<Exclude<T, Falsy>> {
  const end = Date.now() + timeout;
  let failure: unknown;
  while (Date.now() < end) {
    try {
      const value = await condition();
      if (value) return value as Exclude<T, Falsy>;
      failure = undefined;
    } catch (error) {
      failure = error;
    }
    // Asking more often would take the time of what is waited for.
    await sleep(50);
  }
  throw new Error(`Waited in vain for ${what}`, { cause: failure });
}
