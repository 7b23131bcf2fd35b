import type { ConnectorsSnapshot } from './services/connector.ts';

/** What a page hears of the apps that can be connected. After "failed" nothing follows. */
export type ConnectorSnapshotPush =
  { readonly type: 'snapshot'; readonly value: ConnectorsSnapshot } | { readonly type: 'failed'; readonly message: string };
