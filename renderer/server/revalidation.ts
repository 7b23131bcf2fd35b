import type { Disposer } from '../../common/disposers.ts';

/**
 * Reads queries again when a server event says that their data has changed. An event names what it touched by keys,
 * such as "todo:list"; each query tells by its options which keys concern it.
 */

export interface RevalidationOptions {
  /** Whether the data of this query may have changed. */
  readonly onInvalidation?: (keys: ReadonlySet<string>, context: QueryContext) => boolean;
  /** Reads again when the connection to the events is back, since some may have been missed. */
  readonly onReconnect?: boolean;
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

const registrations = new Set<Registration>();
const pacing = new Map<string, { lastReadAt: number; timer?: ReturnType<typeof setTimeout> }>();

export function registerRevalidation(registration: Registration): Disposer {
  registrations.add(registration);
  return () => void registrations.delete(registration);
}

/** Settles when the reads that began at once have settled, and rejects when one of them fails. */
export function notifyZeluQueryInvalidations(keys: ReadonlySet<string>): Promise<unknown> {
  return revalidateWhere(({ options, context }) => options()?.onInvalidation?.(keys, context) === true);
}

export function notifyZeluQueryReconnected(): Promise<unknown> {
  return revalidateWhere(({ options }) => options()?.onReconnect === true);
}

function revalidateWhere(wants: (registration: Registration) => boolean): Promise<unknown> {
  const ids = new Set([...registrations].filter(wants).map(({ id }) => id));
  return Promise.all([...ids].map(scheduleRevalidation));
}

function scheduleRevalidation(id: string): Promise<unknown> | undefined {
  const pace = pacing.get(id) ?? { lastReadAt: 0 };
  pacing.set(id, pace);
  if (pace.timer !== undefined) return undefined;
  const rest = pace.lastReadAt + REVALIDATION_COALESCE_MS - Date.now();
  const revalidate = () => {
    pace.timer = undefined;
    pace.lastReadAt = Date.now();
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

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Reads until the data shows what was written, three times at most. Answers whether it does. */
export async function revalidateUntilApplied<T>(revalidate: () => Promise<T | undefined>, applied: (data: T) => boolean): Promise<boolean> {
  for (const delay of appliedRevalidationDelaysMs) {
    if (delay > 0) await sleep(delay);
    const data = await revalidate().catch(() => undefined);
    if (data !== undefined && applied(data)) return true;
  }
  return false;
}

/** Recognises a write by any change of the data's fingerprint. Where there was no data before, the first answer counts. */
export function appliedWhenChanged<T>(fingerprint: (data: T) => string, dataBefore: T | undefined): (data: T) => boolean {
  const before = dataBefore === undefined ? '' : fingerprint(dataBefore);
  return (data) => before === '' || fingerprint(data) !== before;
}
