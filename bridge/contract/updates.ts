import { later } from '../rows.ts';

export const updates = {
  release: {
    getSnapshot: later.request(),
    onChanged: later.push(),
    requestServerOverride: later.request(),
    setWebViewBaseUrlOverride: later.request(),
  },
  updates: {
    check: later.request<() => void>(),
    download: later.request<() => void>(),
    install: later.request<() => void>(),
    getState: later.request(),
    onStateChanged: later.push(),
  },
};
