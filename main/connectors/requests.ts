import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { ConnectorsSnapshot } from '../../common/services/connector.ts';
import { checked } from '../bridge/answers.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/**
 * The pages' requests for the apps that can be connected, each one call of the connector service. A refusal is part of the
 * service's answer.
 */

const Name = v.pipe(v.string(), v.maxLength(200), v.trim(), v.nonEmpty());
const invalidName = new Error('Invalid connector name');
const WithKey = v.object({ apiKey: v.pipe(v.string(), v.maxLength(16_384)), name: v.unknown() });
const invalidKey = new Error('Invalid connector API key');

/** The name of a page's only stream: all connectors come in one list. */
const CATALOG = 'catalog';

/** Answers how the pages' subscriptions are closed. */
export function registerConnectorIpc(requests: RequestRegistry, { connector }: Pick<ZeluClient, 'connector'>): Disposer {
  requests.handle('connector.refresh', () => connector.refreshConnectors({}));
  requests.handle('connector.listBundles', () => connector.listConnectorBundles({}));
  requests.handle(
    'connector.get',
    checked(Name, invalidName, (name) => connector.getConnector({ name })),
  );
  requests.handle(
    'connector.getBundle',
    checked(Name, invalidName, (name) => connector.getConnectorBundle({ name })),
  );
  requests.handle(
    'connector.fetchCard',
    checked(Name, invalidName, (toolkit) => connector.fetchConnectorCard({ toolkit })),
  );
  requests.handle(
    'connector.startOAuth',
    checked(Name, invalidName, (name) => connector.startConnectorOAuth({ name })),
  );
  requests.handle(
    'connector.startNative',
    checked(Name, invalidName, (name) => connector.startNativeAuthorization({ name })),
  );
  requests.handle(
    'connector.connect',
    checked(WithKey, invalidKey, ({ name, apiKey }, page) =>
      checked(Name, invalidName, (name) => connector.connectConnector({ name, apiKey }))(name, page),
    ),
  );
  requests.handle(
    'connector.disconnect',
    checked(Name, invalidName, (name) => connector.disconnectConnector({ name })),
  );

  const snapshots = new PageStreams<ConnectorsSnapshot>('connector.onSnapshot', 'connector-subscribe', {
    toPush: (value) => ({ type: 'snapshot', value }),
  });
  requests.handle('connector.subscribe', (_, page) => {
    snapshots.end(page);
    const answer = snapshots.subscribe(page, CATALOG, (callback) =>
      // When the service ends the stream, the page keeps the last list and isn't told.
      connector.subscribeConnectors({}, (event) => (event.type === 'completed' ? snapshots.end(page) : callback(event))),
    );
    if (!answer.ok) throw new Error(answer.message);
  });
  requests.handle('connector.unsubscribe', (_, page) => snapshots.end(page));
  return () => snapshots.dispose();
}
