import { useEffect, useEffectEvent, useRef } from 'react';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';
import styles from './marks.module.css';

/** The word mark's first letter. */
export function ZeluInitial() {
  return (
    <svg width="12" height="14" viewBox="2.6 12 13.4 16" fill="currentColor" aria-hidden>
      <path d="M3 12H16V15.4L8.6 24H16V28H2.6V24.6L10 16H3Z" />
    </svg>
  );
}

const RING_SIZE = 38;
const RING_WIDTH = 2;
const MEETING_PROMPT_COUNTDOWN_MS = 15_000;

export interface CountdownRingProps {
  running: boolean;
  /** The whole time has run out. */
  onEnd: () => void;
}

/** Runs out around the start button. Each new one gives the whole time. */
export function CountdownRing({ running, onEnd }: CountdownRingProps) {
  const ring = useRef<SVGCircleElement>(null);
  const animation = useRef<Animation>(undefined);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    // Not in the style sheet, where reduced motion ends every animation at once. The end of this one dismisses the question.
    const frames = { strokeDashoffset: [0, 1] };
    const countdown = ring.current?.animate(frames, {
      duration: MEETING_PROMPT_COUNTDOWN_MS,
      fill: 'forwards',
      easing: prefersReducedMotion() ? 'steps(5)' : 'linear',
    });
    if (!countdown) return;
    animation.current = countdown;
    countdown.onfinish = () => end();
    return () => countdown.cancel();
  }, []);
  useEffect(() => {
    if (running) animation.current?.play();
    else animation.current?.pause();
  }, [running]);

  const radius = (RING_SIZE - RING_WIDTH) / 2;
  return (
    <svg className={styles.countdown} width={RING_SIZE} height={RING_SIZE} fill="none" stroke="currentColor" aria-hidden>
      <circle ref={ring} cx="50%" cy="50%" r={radius} strokeWidth={RING_WIDTH} strokeLinecap="round" pathLength={1} strokeDasharray={1} />
    </svg>
  );
}
