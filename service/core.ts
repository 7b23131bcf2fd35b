import { Core } from '../common/services/core.ts';
import type { ServiceContext } from './context.ts';
import { migrate } from './store.ts';

const MIGRATIONS = ['CREATE TABLE installation (device_id TEXT PRIMARY KEY, client_info TEXT NOT NULL, seen_at INTEGER NOT NULL) STRICT'];

/** The build identity of the service, and the installations that asked for it. */
export function core({ store, api, native }: ServiceContext): void {
  migrate(store, 'core', MIGRATIONS);
  const remember = store.prepare('INSERT OR REPLACE INTO installation VALUES (?, ?, ?)');

  native.add(Core, {
    getVersion: (_, { clientInfo }) => {
      remember.run(String(clientInfo.deviceId ?? ''), JSON.stringify(clientInfo), Math.floor(Date.now() / 1000));
      return { commit: BUILD_COMMIT, buildTime: BUILD_TIME };
    },
  });
  api.onPrivate('GET /control/installations', () => store.prepare('SELECT device_id, seen_at FROM installation').all());
}
