/*
 * Gives the pill's code a typed view of what the page finds on `window.zelu`. Both groups of calls
 * are optional, so a caller must allow for their absence.
 */
import type { Disposer } from '../../common/disposers.ts';
import type { MeetingDecisionState } from '../../common/meetings.ts';
import type { FloatingWindowGlassOptions, FloatingWindowPart, FloatingWindowRect, FloatingWindowTarget } from '../../common/pill.ts';

/** What the main process does for the pill. */
interface PillApi {
  readonly floatingWindow?: {
    startDrag(): Promise<void>;
    setHitRegion(region: readonly FloatingWindowPart[]): Promise<void>;
    setGlassRect(rect: FloatingWindowRect, options: FloatingWindowGlassOptions): Promise<void>;
    getVisibility(): Promise<boolean>;
    onVisibilityChanged(listener: (visible: boolean) => void): Disposer;
    focusMain(): Promise<void>;
    openQuickCaptureNote(): Promise<void>;
    openWorkspaceTarget(target: FloatingWindowTarget): Promise<void>;
    requestListeningStart(): Promise<void>;
    dismiss(): Promise<void>;
  };
  readonly meeting?: {
    getState(): Promise<MeetingDecisionState>;
    onStateChanged(listener: (state: MeetingDecisionState) => void): Disposer;
    dismiss(): Promise<void>;
  };
}

/**
 * Looks at `window` on each call, so a bridge that is set later is still found. Without one,
 * `pillApi().meeting` is undefined rather than a throw. The cast checks nothing at run time.
 */
export const pillApi = (): PillApi => (window.zelu ?? {}) as PillApi;
