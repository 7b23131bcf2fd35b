import { type Channel, contract, type RowOf } from '../../bridge/contract.ts';
import type { Mark, Push, Request, Row } from '../../bridge/rows.ts';
import type { BridgeFailure } from '../../common/bridge-result.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { DesktopShell } from '../../platform/desktop/shell.ts';

type RequestChannel = Channel<'request' | 'notice'>;
export type Answer<R> = R extends Request<Mark, infer F> ? ReturnType<F> | Promise<Awaited<ReturnType<F>>> : unknown;

/** The requests whose pages are prepared for a failure as the answer. */
export type FallibleChannel = {
  [C in Channel<'request'>]: BridgeFailure extends Awaited<Answer<RowOf<C>>> ? C : never;
}[Channel<'request'>];

/**
 * Where the main process registers the handlers of its pages' requests and notices. It knows the rows of the contract
 * that are offered to pages: for a new handler, take the mark of its row away and state the answer there.
 * Payloads come from pages, so each handler checks its own, and what it throws rejects the page's call. Most requests
 * are to answer failures instead, and go through `answerRequest`.
 */
export interface RequestRegistry {
  handle<C extends RequestChannel>(channel: C, handler: (payload: unknown, sender: PageDocument) => Answer<RowOf<C>>): void;
}

/** Where the main process pushes to the pages of all windows. */
export interface PageBroadcast {
  broadcast<C extends Channel<'push'>>(channel: C, value?: RowOf<C> extends Push<Mark, infer V> ? V : never): void;
}

type Handler = (payload: unknown, sender: PageDocument) => unknown;

/** The handler of one channel, or the requests that wait for it. */
interface Slot {
  handler?: Handler;
  readonly awaited: Promise<Handler>;
  readonly provide: (handler: Handler) => void;
  readonly refuse: (failure: Error) => void;
}

function emptySlot(): Slot {
  let settle: Pick<Slot, 'provide' | 'refuse'> | undefined;
  const awaited = new Promise<Handler>((provide, refuse) => {
    settle = { provide, refuse };
  });
  awaited.catch(() => {});
  return { awaited, ...(settle as Pick<Slot, 'provide' | 'refuse'>) };
}

/**
 * The registry behind all windows. Pages may ask from their first script on, while the main process is still starting:
 * a request that comes before its handler waits for it until start-up has ended.
 */
export class PageRequests implements RequestRegistry {
  readonly #slots = new Map<string, Slot>();

  constructor(desktop: Pick<DesktopShell, 'handle'>) {
    for (const channel of offeredRequests()) {
      const slot = emptySlot();
      this.#slots.set(channel, slot);
      desktop.handle(channel, (payload: unknown, sender) =>
        slot.handler ? slot.handler(payload, sender) : slot.awaited.then((handler) => handler(payload, sender)),
      );
    }
  }

  handle<C extends RequestChannel>(channel: C, handler: (payload: unknown, sender: PageDocument) => Answer<RowOf<C>>): void {
    const slot = this.#slots.get(channel);
    if (!slot) throw new Error(`Pages know nothing of "${channel}"`);
    if (slot.handler) throw new Error(`"${channel}" has a handler already`);
    slot.handler = handler;
    slot.provide(handler);
  }

  /** Start-up has ended, or failed: refuses what no handler has come for, and answers those channels. */
  endStartUp(): string[] {
    const unanswered = [...this.#slots].filter(([, { handler }]) => !handler);
    for (const [channel, { refuse }] of unanswered) refuse(new Error(`Nothing answers "${channel}"`));
    return unanswered.map(([channel]) => channel);
  }
}

function offeredRequests(): string[] {
  return Object.entries(contract).flatMap(([namespace, rows]) =>
    Object.entries<Row>(rows).flatMap(([name, { kind, mark }]) => (kind !== 'push' && mark !== 'later' ? `${namespace}.${name}` : [])),
  );
}
