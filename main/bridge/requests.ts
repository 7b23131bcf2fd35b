import type { Channel, RowOf } from '../../bridge/contract.ts';
import type { Mark, Push, Request } from '../../bridge/rows.ts';
import type { PageDocument } from '../../platform/desktop/shell.ts';

type Answer<R> = R extends Request<Mark, infer F> ? ReturnType<F> | Promise<Awaited<ReturnType<F>>> : unknown;

/**
 * Where the main process registers the handlers of its pages' requests and notices. It knows the rows of the contract
 * that are offered to pages: for a new handler, take the mark of its row away and state the answer there.
 * Payloads come from pages, so each handler checks its own. What a handler throws rejects the page's call.
 */
export interface RequestRegistry {
  handle<C extends Channel<'request' | 'notice'>>(channel: C, handler: (payload: unknown, sender: PageDocument) => Answer<RowOf<C>>): void;
}

/** Where the main process pushes to the pages of all windows. */
export interface PageBroadcast {
  broadcast<C extends Channel<'push'>>(channel: C, value?: RowOf<C> extends Push<Mark, infer V> ? V : never): void;
}
