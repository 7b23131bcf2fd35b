import { durationMs, type MotionCase } from '../../../common/motion.ts';

const TRANSITION_BACKSTOP_BUFFER_MS = 60;

/** How long to wait for the end of a transition at most: it may never be reported. */
export const transitionBackstopMs = (motion: MotionCase): number => durationMs(motion) + TRANSITION_BACKSTOP_BUFFER_MS;
