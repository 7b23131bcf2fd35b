import { later } from '../rows.ts';

export const pill = {
  floatingWindow: {
    startDrag: later.request<() => void>(),
    setHitRegion: later.request(),
    setGlassRect: later.request('rect', 'options'),
    getVisibility: later.request(),
    onVisibilityChanged: later.push(),
    focusMain: later.request<() => void>(),
    openQuickCaptureNote: later.request<() => void>(),
    openWorkspaceTarget: later.request(),
    onWorkspaceTargetRequested: later.push(),
    requestListeningStart: later.request<() => void>(),
    onListeningStartRequested: later.push(),
    /** Whether a waiting start was taken. */
    consumeListeningStart: later.request<() => boolean>(),
    dismiss: later.request<() => void>(),
  },
  meeting: {
    getState: later.request(),
    onStateChanged: later.push(),
    dismiss: later.request<() => void>(),
    keepListening: later.request<() => void>(),
  },
};
