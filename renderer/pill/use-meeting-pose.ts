import { useEffect, useState } from 'react';
import type { DetectedMeeting } from '../../common/meetings.ts';
import { durationMs } from '../../common/motion.ts';
import { usePushedValue } from '../pushed-values.ts';

/** Whether the pill asks "Are you in a meeting?". */

const MEETING_POSE_HOLD_MS = 80;

/** The meeting about which the user is to be asked, or null. */
export function useFloatingMeeting(): DetectedMeeting | null {
  const meetings = window.zelu?.meeting;
  const state = usePushedValue({ subscribe: meetings?.onStateChanged, getSnapshot: meetings?.getState, errorOrigin: 'floating-meeting' });
  return state?.meeting ?? null;
}

export interface MeetingPoseOptions {
  readonly meeting: DetectedMeeting | null;
  /** Null until it is known whether Zelu listens. */
  readonly isListening: boolean | null;
  /** The pill can be seen. */
  readonly visible: boolean;
}

export interface MeetingPose {
  /** The pill has the shape of the question. It keeps that shape for a moment after the answer, so that it can fade out in it. */
  readonly holds: boolean;
  /** The question waits for an answer. */
  readonly asks: boolean;
  /** The meeting that the question is or was about. */
  readonly meeting: DetectedMeeting | null;
}

interface Seen {
  readonly asks: boolean;
  readonly isListening: boolean;
  readonly isHeld: boolean;
  readonly meeting: DetectedMeeting | null;
}

export function useMeetingPose({ meeting, isListening, visible }: MeetingPoseOptions): MeetingPose {
  const asks = meeting !== null && isListening === false;
  const [seen, setSeen] = useState<Seen>({ asks: false, isListening: false, isHeld: false, meeting: null });
  const next = follow(seen, { asks, isListening: isListening === true, meeting });
  // Set while drawing: an effect would come one frame late, and the pill would jump.
  if (next !== seen) setSeen(next);

  const { isHeld } = next;
  useEffect(() => {
    if (!isHeld) return;
    const hold = visible ? MEETING_POSE_HOLD_MS : durationMs('floatingWindow') + MEETING_POSE_HOLD_MS;
    const timer = setTimeout(() => setSeen((seen) => ({ ...seen, isHeld: false })), hold);
    return () => clearTimeout(timer);
  }, [isHeld, visible]);
  return { holds: asks || isHeld, asks, meeting: next.meeting };
}

/** A question that ends holds the pose, unless listening is what has ended it. */
function follow(seen: Seen, now: Omit<Seen, 'isHeld'>): Seen {
  const meeting = now.asks ? now.meeting : seen.meeting;
  const hasChanged = seen.asks !== now.asks || seen.isListening !== now.isListening;
  if (!hasChanged && meeting === seen.meeting) return seen;
  const isHeld = hasChanged ? seen.asks && !now.asks && !now.isListening : seen.isHeld;
  return { asks: now.asks, isListening: now.isListening, isHeld, meeting };
}
