import type { ReleaseActionResult, ReleaseSnapshot, ServerOverride } from '../../common/release.ts';
import { later, push, request } from '../rows.ts';

export const updates = {
  release: {
    getSnapshot: request<() => ReleaseSnapshot>(),
    onChanged: push<ReleaseSnapshot>(),
    /** Null stands for the usual servers. */
    requestServerOverride: request<(override: ServerOverride) => ReleaseActionResult>(),
    setWebViewBaseUrlOverride: request<(address: string | null) => ReleaseActionResult>(),
  },
  updates: {
    check: later.request<() => void>(),
    download: later.request<() => void>(),
    install: later.request<() => void>(),
    getState: later.request(),
    onStateChanged: later.push(),
  },
};
