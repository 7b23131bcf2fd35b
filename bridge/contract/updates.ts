import type { ReleaseSnapshot } from '../../common/release.ts';
import { later, request } from '../rows.ts';

export const updates = {
  release: {
    getSnapshot: request<() => ReleaseSnapshot>(),
    onChanged: later.push<ReleaseSnapshot>(),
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
