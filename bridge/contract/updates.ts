import type { ReleaseActionResult, ReleaseSnapshot, ServerOverride, UpdateMenuState } from '../../common/release.ts';
import { push, request } from '../rows.ts';

export const updates = {
  release: {
    getSnapshot: request<() => ReleaseSnapshot>(),
    onChanged: push<ReleaseSnapshot>(),
    /** Null stands for the usual servers. */
    requestServerOverride: request<(override: ServerOverride) => ReleaseActionResult>(),
    setWebViewBaseUrlOverride: request<(address: string | null) => ReleaseActionResult>(),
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
