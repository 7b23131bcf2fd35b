import { later } from '../rows.ts';

export const connectors = {
  connector: {
    refresh: later.request(),
    listBundles: later.request(),
    get: later.request(),
    getBundle: later.request(),
    fetchCard: later.request(),
    startOAuth: later.request(),
    startNative: later.request(),
    connect: later.request('name', 'apiKey'),
    disconnect: later.request(),
    subscribe: later.request(),
    unsubscribe: later.request(),
    onSnapshot: later.push(),
  },
};
