import type { Disposer } from '../../common/concurrency/disposers.ts';
import { sleep, withTimeLimit } from '../../common/time.ts';
import { queryCache } from './query-cache.ts';

/**
 * Reads queries again when a server event says that their data has changed. An event names what it touched by keys,
 * such as "todo:list"; each query tells by its options which keys concern it.
 */

export interface RevalidationOptions {
  /** Whether the data of this query may have changed. */
  readonly onInvalidation?: (keys: ReadonlySet<string>, context: QueryContext) => boolean;
  /** Reads again when the connection to the events is back, since some may have been missed. */
  readonly onReconnect?: boolean | (() => boolean);
}

export interface QueryContext {
  readonly operationKey: string;
  readonly args: readonly unknown[];
}

interface Registration {
  /** Queries with the same id share their data, and so one read. */
  readonly id: string;
  readonly context: QueryContext;
  readonly options: () => RevalidationOptions | undefined;
  readonly revalidate: () => Promise<unknown>;
}

/** One key is read at most this often because of events: at once, and once more for all that follow. */
const REVALIDATION_COALESCE_MS = 2000;

interface Pace {
  lastReadAt: number;
  /** The read that is planned. */
  timer?: ReturnType<typeof setTimeout>;
}

const registrations = new Set<Registration>();
const pacing = new Map<string, Pace>();

export function registerRevalidation(registration: Registration): Disposer {
  registrations.add(registration);
  return () => void registrations.delete(registration);
}

/** Settles when the reads that began at once have settled, and rejects when one of them fails. */
export function notifyZeluQueryInvalidations(keys: ReadonlySet<string>): Promise<unknown> {
  return revalidateWhere(({ options, context }) => options()?.onInvalidation?.(keys, context) === true);
}

export function notifyZeluQueryReconnected(): Promise<unknown> {
  return revalidateWhere(({ options }) => {
    const { onReconnect = false } = options() ?? {};
    return typeof onReconnect === 'function' ? onReconnect() : onReconnect;
  });
}

function revalidateWhere(wants: (registration: Registration) => boolean): Promise<unknown> {
  queryCache.noteChange();
  const ids = new Set<string>();
  for (const registration of registrations) {
    // In a burst of events most queries have their read planned already, and needn't be asked.
    if (pacing.get(registration.id)?.timer === undefined && wants(registration)) ids.add(registration.id);
  }
  return Promise.all([...ids].flatMap((id) => scheduleRevalidation(id) ?? []));
}

/** Reads the query now, or plans its next read. */
function scheduleRevalidation(id: string): Promise<unknown> | undefined {
  const pace: Pace = pacing.get(id) ?? { lastReadAt: -REVALIDATION_COALESCE_MS };
  pacing.set(id, pace);
  const rest = pace.lastReadAt + REVALIDATION_COALESCE_MS - performance.now();
  const revalidate = () => {
    pace.timer = undefined;
    pace.lastReadAt = performance.now();
    return revalidateNow(id);
  };
  if (rest <= 0) return revalidate();
  pace.timer = setTimeout(() => revalidate()?.catch(() => {}), rest);
  return undefined;
}

function revalidateNow(id: string): Promise<unknown> | undefined {
  for (const registration of registrations) if (registration.id === id) return registration.revalidate();
  pacing.delete(id);
  return undefined;
}

/** Waits before the reads that look for a change. */
const appliedRevalidationDelaysMs = [0, 750, 2500];
/** One that takes longer counts as failed: somebody waits for it, often in a dialog. */
const APPLIED_READ_LIMIT_MS = 10_000;

/** Reads until the data shows what was written, three times at most. Answers whether it does. */
export async function revalidateUntilApplied<T>(revalidate: () => Promise<T | undefined>, applied: (data: T) => boolean): Promise<boolean> {
  for (const delay of appliedRevalidationDelaysMs) {
    if (delay > 0) await sleep(delay);
    const read = withTimeLimit(revalidate(), APPLIED_READ_LIMIT_MS, () => new Error('The read takes too long'));
    const data = await read.catch(() => undefined);
    if (data !== undefined && applied(data)) return true;
  }
  return false;
}

/** Recognises a write by any change of the data's fingerprint. Where there was no data before, the first answer counts. */
export function appliedWhenChanged<T>(fingerprint: (data: T) => string, dataBefore: T | undefined): (data: T) => boolean {
  const before = dataBefore === undefined ? '' : fingerprint(dataBefore);
  return (data) => before === '' || fingerprint(data) !== before;
}
