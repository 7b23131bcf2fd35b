import type { ConnectorSnapshotPush } from '../../common/connectors.ts';
import { describeError } from '../../common/describe-error.ts';
import type { Disposer } from '../../common/disposers.ts';
import { SerialQueue } from '../../common/serial-queue.ts';
import { connectorBridge } from './connectors.ts';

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
