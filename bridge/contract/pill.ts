import type { MeetingDecisionState } from '../../common/meetings.ts';
import type { FloatingWindowGlassOptions, FloatingWindowPart, FloatingWindowRect, FloatingWindowTarget } from '../../common/pill.ts';
import { later } from '../rows.ts';

export const pill = {
  /** The first half is for the pill's page, the rest for the main window's. */
  floatingWindow: {
    /** The window follows the pointer from now on, until the button is released. */
    startDrag: later.request<() => void>(),
    /** Where the pill can be seen and takes the mouse. One rectangle that reaches outside the window makes the whole region refused. */
    setHitRegion: later.request<(region: readonly FloatingWindowPart[]) => void>(),
    setGlassRect: later.request<(rect: FloatingWindowRect, options: FloatingWindowGlassOptions) => void>('rect', 'options'),
    getVisibility: later.request<() => boolean>(),
    /** True also when the pill is shown already; false as soon as it begins to hide. */
    onVisibilityChanged: later.push<boolean>(),
    focusMain: later.request<() => void>(),
    openQuickCaptureNote: later.request<() => void>(),
    openWorkspaceTarget: later.request<(target: FloatingWindowTarget) => void>(),
    requestListeningStart: later.request<() => void>(),
    /** Hides the pill until the user has been back in the main window. */
    dismiss: later.request<() => void>(),

    /** The target as the pill's page has sent it. */
    onWorkspaceTargetRequested: later.push<FloatingWindowTarget>(),
    onListeningStartRequested: later.push(),
    /** Whether a waiting start was taken: then the page that asks has to carry it out. */
    consumeListeningStart: later.request<() => boolean>(),
  },
  meeting: {
    getState: later.request<() => MeetingDecisionState>(),
    onStateChanged: later.push<MeetingDecisionState>(),
    /** The user is not asked about this meeting any more. */
    dismiss: later.request<() => void>(),
    /** Listening goes on although the meeting has ended. */
    keepListening: later.request<() => void>(),
  },
};
