import type { ReleaseSnapshot, UpdateMenuState } from '../../common/release.ts';
import { later, push, request } from '../rows.ts';

export const updates = {
  release: {
    getSnapshot: request<() => ReleaseSnapshot>(),
    onChanged: later.push<ReleaseSnapshot>(),
    requestServerOverride: later.request(),
    setWebViewBaseUrlOverride: later.request(),
  },
  updates: {
    check: request<() => void>(),
    /** Downloads the newest version without asking. */
    download: request<() => void>(),
    /** Restarts Zelu into the version that has been downloaded. */
    install: request<() => void>(),
    getState: request<() => UpdateMenuState>(),
    onStateChanged: push<UpdateMenuState>(),
  },
};
