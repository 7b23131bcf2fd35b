import { useEffect } from 'react';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import type { ConnectorSnapshotPush } from '../../common/connectors.ts';
import { describeError } from '../../common/describe-error.ts';
import { isEqual } from '../../common/equal.ts';
import type { Mutate } from '../server/query.ts';
import { type ConnectorView, connectorBridge, connectorForView } from './connectors.ts';

/** The list of connectors as it changes, by one subscription for the whole page. */

type Listener = (push: ConnectorSnapshotPush) => void;

const listeners = new Set<Listener>();
/** Subscribing and its end reach the main process in their order. */
const requests = new SerialQueue();
let unlisten: Disposer | undefined;

function deliver(push: ConnectorSnapshotPush): void {
  for (const listener of listeners) listener(push);
}

export function subscribeConnectorSnapshots(listener: Listener): Disposer {
  const bridge = connectorBridge();
  listeners.add(listener);
  if (!unlisten) {
    unlisten = bridge.onSnapshot(deliver);
    requests
      .run(() => bridge.subscribe())
      .catch((failure) => deliver({ type: 'failed', message: describeError(failure, 'Connector subscription failed') }));
  }
  return () => {
    if (!listeners.delete(listener) || listeners.size > 0) return;
    unlisten?.();
    unlisten = undefined;
    requests.run(() => bridge.unsubscribe()).catch(() => {});
  };
}

/** Keeps the list of a page current. An app that hasn't changed stays the same record, so that only the others are drawn anew. */
export function useFollowedConnectors(enabled: boolean, change: Mutate<ConnectorView[]>): void {
  useEffect(() => {
    if (!enabled) return;
    return subscribeConnectorSnapshots((push) => {
      // Before the service has read the connectors from the server, its list is empty.
      if (push.type !== 'snapshot' || !push.value.fromServer) return;
      const connectors = push.value.connectors.map((entry) => connectorForView(entry));
      void change((shown) => keepUnchanged(connectors, shown), { revalidate: false });
    });
  }, [enabled, change]);
}

function keepUnchanged(connectors: ConnectorView[], shown: readonly ConnectorView[] = []): ConnectorView[] {
  const known = new Map(shown.map((connector) => [connector.name, connector]));
  return connectors.map((connector) => {
    const before = known.get(connector.name);
    return isEqual(before, connector) && before ? before : connector;
  });
}
