import type { MeetingDecisionState } from '../../common/meetings.ts';
import type {
  FloatingWindowGlassOptions,
  FloatingWindowGrowth,
  FloatingWindowPart,
  FloatingWindowRect,
  FloatingWindowTarget,
} from '../../common/pill.ts';
import { later, push, request } from '../rows.ts';

export const pill = {
  /** The first half is for the pill's page, the rest for the main window's. */
  floatingWindow: {
    /** The window follows the pointer from now on, until the button is released. */
    startDrag: request<() => void>(),
    /** Where the pill can be seen and takes the mouse. One rectangle that reaches outside the window makes the whole region refused. */
    setHitRegion: request<(region: readonly FloatingWindowPart[]) => void>(),
    setGlassRect: later.request<(rect: FloatingWindowRect, options: FloatingWindowGlassOptions) => void>('rect', 'options'),
    getVisibility: request<() => boolean>(),
    /** True also when the pill is shown already; false as soon as it begins to hide. */
    onVisibilityChanged: push<boolean>(),
    /** The pill has come nearer to other edges of its display, or is being shown. */
    onGrowthChanged: push<FloatingWindowGrowth>(),
    focusMain: request<() => void>(),
    openQuickCaptureNote: request<() => void>(),
    openWorkspaceTarget: request<(target: FloatingWindowTarget) => void>(),
    requestListeningStart: request<() => void>(),
    /** Hides the pill until the user has been back in the main window. */
    dismiss: request<() => void>(),

    /** The target as the pill's page has sent it. */
    onWorkspaceTargetRequested: push<FloatingWindowTarget>(),
    onListeningStartRequested: push(),
    /** Whether a waiting start was taken: then the page that asks has to carry it out. */
    consumeListeningStart: request<() => boolean>(),
  },
  meeting: {
    getState: request<() => MeetingDecisionState>(),
    onStateChanged: push<MeetingDecisionState>(),
    /** The user is not asked about this meeting any more. */
    dismiss: request<() => void>(),
    /** Listening goes on although the meeting has ended. */
    keepListening: request<() => void>(),
  },
};
